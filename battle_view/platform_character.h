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

  void AddAnimationEventInfo(const std::string& AnimationClipName, const std::string& TempFuncName, float TempTime,
      const std::string& TempStringParam, int TempIntParam, float TempFloatParam);
  void ClearAnimationEventInfo() { AnimationEventInfos.clear(); }
};

// A player's avatar, which stands on a soul stone. SoulStoneObject starts the avatar's animations, and the events of
// these animations start effects.
class PlatformCharacter : public Component {
 public:
  int AvatarID = 0;
  Ref<Animator> PlatformCharacterAnimator;
  List<AvatarSkillHitEffectInfo> SkillHitEffectInfos;
  List<AvatarEffectDummyInfo> EffectDummyList;
  AvatarEventInfo PlatformCharacterEventInfo;
  Ref<SoulStoneObject> SoulGiveDestObject;  // the partner's soul stone, to which SoulValue points will fly
  int SoulValue = 0;
  std::string SoulGiveEffectName;
  int FromUserUAID = -1;
  Action<> SkillHitEventCallback, SkillHitEffectEventCallback;
  Ref<SceneObject> SoulChargeEffect, FullSoulChargeEffect;
  bool IsEnemyPlatformCharacter = false;

  void ChangePlatformCharacterAnimation(PlatformCharacterAnimation animation);
  void PlayAvatarCharacterSkill(Action<> SkillHitEventAction, Action<> SkillHitEffectEventAction);
  void SetSoulGiveInfo(int FromUAID, int SoulGiveValue, Ref<SoulStoneObject> DestSoulStoneObject,
      const std::string& SoulGiveEffectPrefabName);
  Ref<SceneObject> GetAvatarEffectDummyTransform(AvatarEffectDummy type) const;
  void PlayPlatformCharacterAnimation(const std::string& ParamName);
  List<Animator::Parameter> GetPlatformCharacterAnimationControllerParams() const;
  void AddAnimationEventInfo(const std::string& AnimationClipName, const std::string& TempFuncName, float TempTime,
      const std::string& TempStringParam, int TempIntParam, float TempFloatParam);
  void LoadAnimationEventInfo() {}
  void ExportAnimationEventInfo() {}
  void ImportAnimationEventInfo() {}
  void PreloadAvatarEffects();
  void ShowAvatarSoulChargeEffect(bool MyAvatar);
  void ShowAvatarFullSoulChargeEffect(bool Show);

  // ---- called by events of the animations ----
  void OnFinishSkill();
  void OnSkillHitEffect();
  void OnPlaySound(int SoundID);
  // text: name of the effect; number: its place, an AvatarEffectDummy; value 1: the effect moves with this place.
  void OnAvatarEffect(const engine::CallArgument& event);
  void OnSoulPointGive();

 private:
  void ReceiveSoulPoint(int gift);
};

// Marks the template of a platform.
class PlatformObject : public Component {};
