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

// An effect that appears on the opponent's avatar when this avatar's skill hits.
struct AvatarSkillHitEffectInfo {
  AvatarEffectDummy HitEffectDummyType = AvatarEffectDummy::None;
  std::string HitEffectPrefabName;
};

// An event that a content author adds to an avatar's animation.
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

// A player's avatar, which stands on a soul stone at one end of the field. SoulStoneObject starts the avatar's
// animations, and the events of these animations start effects.
class PlatformCharacter : public Component {
 public:
  int AvatarID = 0;
  Ref<Animator> PlatformCharacterAnimator;
  List<AvatarSkillHitEffectInfo> SkillHitEffectInfos;
  List<AvatarEffectDummyInfo> EffectDummyList;
  AvatarEventInfo PlatformCharacterEventInfo;
  Ref<SoulStoneObject> SoulGiveDestObject;  // the partner's soul stone, to which a gift of soul points will fly
  int SoulValue = 0;                        // soul points of this gift
  std::string SoulGiveEffectName;
  int FromUserUAID = -1;                                        // UAID (account id) of the player who gives the points
  Action<> SkillHitEventCallback, SkillHitEffectEventCallback;  // called by OnFinishSkill and by OnSkillHitEffect
  Ref<SceneObject> SoulChargeEffect, FullSoulChargeEffect;
  bool IsEnemyPlatformCharacter = false;

  void ChangePlatformCharacterAnimation(PlatformCharacterAnimation animation);
  void PlayAvatarCharacterSkill(Action<> SkillHitEventAction, Action<> SkillHitEffectEventAction);
  void SetSoulGiveInfo(int FromUAID, int SoulGiveValue, Ref<SoulStoneObject> DestSoulStoneObject,
      const std::string& SoulGiveEffectPrefabName);
  Ref<SceneObject> GetAvatarEffectDummyTransform(AvatarEffectDummy type) const;
  void PlayPlatformCharacterAnimation(const std::string& ParamName);
  List<Animator::Parameter> GetPlatformCharacterAnimationControllerParams() const;
  void AddAnimationEventInfo(const std::string& clip_name, const std::string& function_name, float time,
      const std::string& text, int number, float value);
  void LoadAnimationEventInfo() {}
  void ExportAnimationEventInfo() {}
  void ImportAnimationEventInfo() {}
  void PreloadAvatarEffects();
  void ShowAvatarSoulChargeEffect(bool is_mine);
  void ShowAvatarFullSoulChargeEffect(bool is_shown);

  // ---- called by events of the animations ----
  void OnFinishSkill();
  void OnSkillHitEffect();
  void OnPlaySound(int SoundID);
  // Shows an effect. text: the effect's name; number: its place, an AvatarEffectDummy; value: 1 if the effect moves
  // with this place.
  void OnAvatarEffect(const engine::CallArgument& event);
  void OnSoulPointGive();

 private:
  void DeliverSoulPoints(int gift);
};

// Marks the template of a platform, on which an avatar stands.
class PlatformObject : public Component {};
