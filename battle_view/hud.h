#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

class BattleCharacter;
enum class AllianceType;

// The bar over a unit: health in the colour of its side, shield, skill points, grade, and icons of support cards.
class HUD : public Component {
 public:
  Ref<SceneObject> Target;  // the object that the bar follows
  // The health bars for the player's, the enemy's and the partner's units. Each has a different colour.
  Ref<Picture> HP_Image, Enemy_HP_Image, Alliance_HP_Image;
  Ref<Picture> CurrentHPImage;        // the health bar that is shown: one of the three above
  Ref<Picture> HP_ShieldImage;        // a bar whose length is the sum of health and shield
  Ref<Picture> HP_DamageImage;        // a bar that shrinks slowly after a hit, to show the lost health
  Ref<Picture> SP_Image;              // skill points
  List<Ref<SceneObject>> Grade;       // marks for the grades 1, 2, ...; only the mark of the unit's grade is shown
  List<Ref<Picture>> SupportEffects;  // places for the icons of support cards
  List<std::string> SupportEffectIconList;  // paths of the icons that are shown
  Ref<Picture> rule;                        // a hidden tick mark; the tick marks in `ruleList` are copies of it
  List<Ref<Picture>> ruleList;              // the tick marks on the health bar
  int RuleIndex = 400;                      // amount of health between two tick marks
  int MaxHP = 0, CurHP = 0;
  int MaxShieldHP = 0;                  // the highest value of the shield since it was last 0
  Ref<Label> CharacterIDText, HP_Text;  // shown only in the balance simulator
  Vector3 TargetPrevPosition;
  float HUD_UpdateTime = 0;  // seconds since the bar was last moved to the unit

  static Ref<HUD> Of(const Ref<BattleCharacter>& unit);  // empty if the unit has no bar

  int SupportEffectCount() const { return static_cast<int>(SupportEffectIconList.size()); }

  void OnShown() override;
  void OnFixedStep() override;

  void HP_Type(AllianceType alliance_type);  // shows the health bar for units of this side, without a shield
  void SetStar(int star_count);              // shows the HUD, with the mark of this grade
  void SetHP(int hp, int max_hp, int shield_hp);
  void SetSP(float fraction);      // 1: the unit has all skill points that it needs for its skill
  void Setrule(float max_health);  // places the tick marks on the health bar
  void AddSupportEffectIcon(const std::string& icon_path);
  void ShowCharacterHUD();
  void ShowCharacterIDText(bool is_visible, int character_id);
  void ShowCharacterHPText(bool is_visible);

 private:
  void MoveAbove(const Vector3& target);
};
