#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

class BattleCharacter;
enum class AllianceType;

// The bar over a unit: health in the colour of its side, shield, skill points, grade, and icons of support cards.
class HUD : public Component {
 public:
  Ref<SceneObject> Target;  // the object that the bar follows
  Ref<Picture> HP_Image, Enemy_HP_Image, Alliance_HP_Image;
  Ref<Picture> CurrentHPImage;                            // the bar in the colour of the unit's side
  Ref<Picture> HP_ShieldImage, HP_DamageImage, SP_Image;  // health plus shield; recently lost health; skill points
  List<Ref<SceneObject>> Grade;             // one mark for each grade, from 1; only that of the unit's grade is shown
  List<Ref<Picture>> SupportEffects;        // places for the icons of support cards
  List<std::string> SupportEffectIconList;  // paths of the icons that are shown
  Ref<Picture> rule;                        // hidden original of the ticks on the bar
  List<Ref<Picture>> ruleList;              // copies of `rule`
  int RuleIndex = 400;                      // health between two ticks
  int MaxHP = 0, CurHP = 0;
  int MaxShieldHP = 0;                  // the greatest value that the current shield has had
  Ref<Label> CharacterIDText, HP_Text;  // shown only in the simulator
  Vector3 TargetPrevPosition;
  float HUD_UpdateTime = 0;  // seconds since the bar was last placed

  static Ref<HUD> Of(const Ref<BattleCharacter>& unit);  // empty if the unit has no bar

  int SupportEffectCount() const { return static_cast<int>(SupportEffectIconList.size()); }

  void OnShown() override;
  void OnFixedStep() override;

  void HP_Type(AllianceType eAllianceType);
  void SetStar(int star_count);
  void SetHP(int iHP, int iMaxHP, int iShieldHP);
  void SetSP(float fraction);      // fraction of the skill points that the unit needs for its skill
  void Setrule(float max_health);  // places the ticks on the bar
  void AddSupportEffectIcon(const std::string& IconPath);
  void ShowCharacterHUD();
  void ShowCharacterIDText(bool Visible, int iCharacterID);
  void ShowCharacterHPText(bool Visible);

 private:
  void MoveAbove(const Vector3& target);
};
