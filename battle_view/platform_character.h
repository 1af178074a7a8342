#pragma once
#include "engine/animator.h"
#include "engine/engine.h"

class SoulStoneObject;

enum class PlatformCharacterAnimation { None, Idle, Skill, Hit, HitDown, NormalWin, NormalLose, SoulGive, SoulTake };
// Places on an avatar where effects appear.
enum class AvatarEffectDummy { None = -1, FX_Hit, FX_Bottom, FX_WP_001, FX_WP_002 };

struct AvatarEffectDummyInfo {
  AvatarEffectDummy EffectDummyType = AvatarEffectDummy::None;
  Ref<SceneObject> EffectDummyTransform;
};

// An effect that appears on the opponent's avatar when an avatar's skill hits it.
struct AvatarSkillHitEffectInfo {
  AvatarEffectDummy HitEffectDummyType = AvatarEffectDummy::None;
  std::string HitEffectPrefabName;
};

// Describes a function call that an avatar's animation should make at a certain time. Not used at present: the
// descriptions are stored, but nothing makes the calls.
struct EventInfo {
  std::string FuncName;
  float Time = 0;
  std::string StringParam;
  int IntParam = 0;
  float FloatParam = 0;
};
struct AvatarEventInfo {
  int AvatarID = 0;
  StringMap<List<EventInfo>> AnimationEventInfos;  // by clip name

  void AddAnimationEventInfo(const std::string& clip_name, const std::string& function_name, float time,
      const std::string& text, int number, float value);
  void ClearAnimationEventInfo() { AnimationEventInfos.clear(); }
};

// A player's avatar. It stands at one end of the field, on the platform of the player's soul stone. SoulStoneObject
// creates the avatar and starts its animations.
class PlatformCharacter : public Component {
 public:
  int AvatarID = 0;
  Ref<Animator> PlatformCharacterAnimator;
  List<AvatarSkillHitEffectInfo> SkillHitEffectInfos;
  List<AvatarEffectDummyInfo> EffectDummyList;
  AvatarEventInfo PlatformCharacterEventInfo;

  // The next four members describe a gift of soul points to the co-op partner.
  Ref<SoulStoneObject> SoulGiveDestObject;  // the gift flies to the avatar on this soul stone's platform
  int SoulValue = 0;                        // number of soul points
  std::string SoulGiveEffectName;
  int FromUserUAID = -1;  // UAID (account id) of the player who gives the points

  Action<> SkillHitEffectEventCallback;  // shows the effects of the skill's hit; called by OnSkillHitEffect
  Action<> SkillHitEventCallback;        // deals the skill's damage; called by OnFinishSkill
  // Effects for soul charges, which players buy for a later attack of their avatar. SoulChargeEffect appears at each
  // purchase, and FullSoulChargeEffect while the player has the maximum number of charges.
  Ref<SceneObject> SoulChargeEffect, FullSoulChargeEffect;
  bool IsEnemyPlatformCharacter = false;

  void ChangePlatformCharacterAnimation(PlatformCharacterAnimation animation);
  void PlayAvatarCharacterSkill(Action<> skill_hit_callback, Action<> skill_hit_effect_callback);
  void SetSoulGiveInfo(int from_uaid, int soul_give_value, Ref<SoulStoneObject> destination_soul_stone_object,
      const std::string& soul_give_effect_prefab_name);
  Ref<SceneObject> GetAvatarEffectDummyTransform(AvatarEffectDummy type) const;
  void PlayPlatformCharacterAnimation(const std::string& param_name);
  List<Animator::Parameter> GetPlatformCharacterAnimationControllerParams() const;
  void AddAnimationEventInfo(const std::string& clip_name, const std::string& function_name, float time,
      const std::string& text, int number, float value);
  // The next three functions are not used.
  void LoadAnimationEventInfo() {}
  void ExportAnimationEventInfo() {}
  void ImportAnimationEventInfo() {}
  void PreloadAvatarEffects();
  void ShowAvatarSoulChargeEffect(bool is_mine);
  void ShowAvatarFullSoulChargeEffect(bool is_shown);

  // ---- called by events of the animations ----
  void OnSkillHitEffect();
  void OnFinishSkill();
  void OnPlaySound(int sound_id);
  // Shows an effect on the avatar. event.text: the effect's name. event.number: its place, an AvatarEffectDummy.
  // event.value: 1 if the effect follows the avatar's movements.
  void OnAvatarEffect(const engine::CallArgument& event);
  void OnSoulPointGive();  // sends the gift of soul points to the partner

 private:
  void DeliverSoulPoints(int gift);
};

// Not used at present.
class PlatformObject : public Component {};
