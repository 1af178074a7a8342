#pragma once
#include "battle_view/platform_character.h"
#include "ui/icon.h"

class BattleFigure;

namespace TBL {
struct AVATARINFODATA;
}

enum class SoulStone { Mine, Enemy };  // Enemy: the stone of the opponent, the co-op partner or a maze's boss
enum class SoulStoneAnimation { None, Idle, Charge, Skill };

// Adds copies of the first gem, until there is a gem for each soul charge that a player can have.
void CompleteSoulGems(List<Ref<SceneObject>>& gems);

// One of the two soul stones, which stand at the ends of the field. Its platform carries its owner's avatar, or a boss.
// Its gems show how many soul charges its owner has. Players buy soul charges during a battle. After some rounds (see
// BattleRoundType::Hard), the winner's avatar uses them for an attack on the loser.
class SoulStoneObject : public Component {
 public:
  SoulStone SoulStoneType{};
  Ref<Animator> SoulStoneAnimator;
  List<Ref<SceneObject>> SoulGems;
  int CurrentChargeCount = 0;
  Action<> SkillEventCallback;
  bool PlayChargeAnimation = false;  // the stone's Charge animation is playing
  bool IsPlatformCharacter = true;   // false if a boss stands on the platform
  Ref<SceneObject> PlatformObject;
  Ref<SceneObject> PlatformCharacter;                   // the avatar or boss on the platform
  Ref<::PlatformCharacter> PlatformCharacterComponent;  // the avatar; empty for a boss
  Vector3 PlatformCharacterPosition;
  Ref<BattleFigure> PlatformBattleCharacterComponent;  // the boss; empty for an avatar
  bool IsEnemyInfo = false;                            // whether SoulStoneType is Enemy

  Ref<SceneObject> getAvatarObj() const { return PlatformObject; }  // returns the platform, not the avatar
  void InitializePlatformCharacter(const std::string& platform_object_name,
      const Shared<const TBL::AVATARINFODATA>& avatar_data, bool is_enemy_info);
  void InitializePlatformMonster(
      const std::string& platform_object_name, const std::string& platform_character_object_name);

  void RefreshSoulCharge(int count);  // shows this number of charges without an animation
  // Sets CurrentChargeCount, and shows this number of charges. Plays the Charge animation before a new gem appears.
  void UpdateSoulStoneCharge(int charge_count);
  void PlaySoulStonSkill(int charges_left, Action<> skill_hit_callback, Action<> skill_hit_effect_callback);
  List<AvatarSkillHitEffectInfo> GetPlatformCharacterSkillHitEffectInfos() const;
  bool IsCurrentPlayChargeAnimation() const { return PlayChargeAnimation; }
  void ChangeAnimation(SoulStoneAnimation animation);

  void PlayPlatformCharacterHit() { PlayHit(PlatformCharacterAnimation::Hit); }
  void PlayPlatformCharacterHitDown() { PlayHit(PlatformCharacterAnimation::HitDown); }
  void PlayPlatformCharacterRoundResult(bool is_win, bool is_hard_round);
  void PlayPlatformCharacterBattleResult(bool) {}  // avatars only react to the results of rounds
  void PlayPlatformCharacterSoulGive(int from_uaid, int soul_value, Ref<SoulStoneObject> end_soul_stone_object,
      const std::string& soul_give_effect_prefab_name);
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
  void SetToolTip(const std::string& text, Vector3 pos, SpriteAlignment tooltip_pivot) override;
  void Deactive() override;
};
