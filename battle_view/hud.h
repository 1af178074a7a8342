#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

class BattleCharacter;
enum class AllianceType;

// The bar over a unit: health in the colour of its side, shield, skill points, grade and what supports it.
class HUD : public Component {
 public:
  Ref<SceneObject> Target;  // what it follows
  Ref<Picture> HP_Image, Enemy_HP_Image, Alliance_HP_Image;
  Ref<Picture> CurrentHPImage;                            // that of its side
  Ref<Picture> HP_ShieldImage, HP_DamageImage, SP_Image;  // health with shield; what was lost lately
  List<Ref<SceneObject>> Grade;                           // a mark for each, from 1
  List<Ref<Picture>> SupportEffects;                      // places for icons
  List<std::string> SupportEffectIconList;                // those that are shown
  Ref<Picture> rule;                                      // a tick of health
  List<Ref<Picture>> ruleList;                            // its copies
  int RuleIndex = 400;                                    // health from tick to tick
  int MaxHP = 0, MaxShieldHP = 0, CurHP = 0;              // the greatest shield, while there is one
  Ref<Label> CharacterIDText, HP_Text;                    // for who tries out fights
  Vector3 TargetPrevPosition;
  float HUD_UpdateTime = 0;  // seconds for which its unit has stood still

  static Ref<HUD> Of(const Ref<BattleCharacter>& unit);  // none where no bars are shown

  int SupportEffectCount() const { return static_cast<int>(SupportEffectIconList.size()); }

  void OnShown() override;
  void OnFixedStep() override;

  void HP_Type(AllianceType eAllianceType);
  void SetStar(int StartCount);
  void SetHP(int iHP, int iMaxHP, int iShieldHP);
  void SetSP(float FillSpAmount);  // 0 ... 1
  void Setrule(float maxHP);
  void AddSupportEffectIcon(const std::string& IconPath);
  void ShowCharacterHUD();
  void ShowCharacterIDText(bool Visible, int iCharacterID);
  void ShowCharacterHPText(bool Visible);

 private:
  void Follow(const Vector3& at);
};
