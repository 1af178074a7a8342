#pragma once
#include "battle_view/platform_character.h"
#include "ui/icon.h"

class BattleFigure;

namespace TBL {
struct AVATARINFODATA;
}

enum class SoulStone { Mine, Enemy };
enum class SoulStoneAnimation { None, Idle, Charge, Skill };

// Adds copies of the first gem until there is one for each possible soul charge. Templates only contain the first gem.
void CompleteSoulGems(List<Ref<SceneObject>>& gems);

// The soul stone at one end of the field. The player's avatar stands on the stone or, in a maze, the boss. The stone's
// gems show the player's soul charges, with which the avatar attacks the opponent after a victory.
class SoulStoneObject : public Component {
 public:
  SoulStone SoulStoneType{};
  Ref<Animator> SoulStoneAnimator;
  List<Ref<SceneObject>> SoulGems;
  int CurrentChargeCount = 0;
  Action<> SkillEventCallback;
  bool PlayChargeAnimation = false;
  bool IsPlatformCharacter = true;  // false if a boss stands on the stone
  Ref<SceneObject> PlatformObject, PlatformCharacter;
  Ref<::PlatformCharacter> PlatformCharacterComponent;
  Vector3 PlatformCharacterPosition;
  Ref<BattleFigure> PlatformBattleCharacterComponent;  // the boss
  bool IsEnemyInfo = false;

  Ref<SceneObject> getAvatarObj() const { return PlatformObject; }
  void InitializePlatformCharacter(const std::string& PlatformObjectName,
      const Shared<const TBL::AVATARINFODATA>& AvatarInfoDataTB, bool IsEnemyInfo);
  void InitializePlatformMonster(const std::string& PlatformObjectName, const std::string& PlatformCharacterObjectName);

  void RefreshSoulCharge(int Count);
  void UpdateSoulStoneCharge(int ChargeCount);
  void PlaySoulStonSkill(int charges_left, Action<> SkillHitCallback, Action<> SkillHitEffectCallback);
  List<AvatarSkillHitEffectInfo> GetPlatformCharacterSkillHitEffectInfos() const;
  bool IsCurrentPlayChargeAnimation() const { return PlayChargeAnimation; }
  void ChangeAnimation(SoulStoneAnimation animation);

  void PlayPlatformCharacterHit() { PlayHit(PlatformCharacterAnimation::Hit); }
  void PlayPlatformCharacterHitDown() { PlayHit(PlatformCharacterAnimation::HitDown); }
  void PlayPlatformCharacterRoundResult(bool IsWin, bool IsBattleRound);
  void PlayPlatformCharacterBattleResult(bool) {}
  void PlayPlatformCharacterSoulGive(int FromUAID, int SoulValue, Ref<SoulStoneObject> EndSoulStoneObject,
      const std::string& SoulGiveEffectPrefabName);
  void PlayPlatformCharacterSoulTake() { PlayAvatarAnimation(PlatformCharacterAnimation::SoulTake); }
  void ShowPlatformCharacterEffect(const std::string& name, AvatarEffectDummy place);
  Ref<SceneObject> GetAvatarEffectDummyTransform(AvatarEffectDummy place) const;
  void SetInvisiblePlatformCharacter();  // hides the avatar or boss, with an effect

  // ---- called by events of the stone's animations ----
  void OnFinishCharge();
  void OnFinishSkill();

  void OnStart() override;

 private:
  void PlaceBoss();
  void MakePlatform(const std::string& name);
  void PutOnPlatform(Ref<SceneObject> figure, bool is_enemy);
  void PlayAvatarAnimation(PlatformCharacterAnimation animation);
  void PlayHit(PlatformCharacterAnimation animation);
};

// Opens the explanation of the soul stones.
class SoulStoneInfoIcon : public Icon {
 public:
  Ref<Picture> btnImage;

  void OnClick() override;
};

class SoulStoneInfoTooltip : public Tooltip {
 public:
  Ref<Rectangle> rectTransform, BG;
  Ref<SoulStoneInfoIcon> icon;

  using Tooltip::SetToolTip;
  void SetToolTip(const std::string& Text, Vector3 pos, SpriteAlignment _tooltipPivot) override;
  void Deactive() override;
};
