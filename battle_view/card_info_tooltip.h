#pragma once
#include <map>

#include "tables/card_tables.h"
#include "ui/stat_info.h"
#include "ui/tooltip.h"

// The tooltip that describes a card during a battle.
class CardInfoTooltip : public Component {
 public:
  int CardID = 0, CardGrade = 0, CardLevel = 0;
  List<TooltipCardSupportInfo> SupportList;
  bool IsEnemyCard = false;
  float Position_Y = 0;  // the panel appears above this y, in canvas coordinates
  Action<> CloseAction;  // called once, when the tooltip closes
  std::map<E_APPLYSTATTYPE, StatValueAddInfo> DicCharacterStatSupportAddInfoList;  // bonuses from the support cards
  float PositionOffset = 0;  // distance from Position_Y to the panel

  Ref<Picture> BackGround;  // a press on the background closes the tooltip
  // Only the panel for the card's type is shown. SupportCardObject is for all cards except characters and monsters.
  Ref<SceneObject> CharacterCardObject, SupportCardObject, MonsterCardObject;

  Ref<Picture> CharacterCard_CardInfo_BG, CharacterCard_RankImageBG, CharacterCard_RankImage;
  Ref<Picture> CharacterCard_CardClassType;
  Ref<Label> CharacterCard_CardNameText, CharacterCard_DescText, CharacterCard_SkillDamage_INT;
  Ref<Label> CharacterCard_SkillDamage_PER;
  Ref<SceneObject> CharacterCard_StarsObject, CharacterCard_StatListObject, CharacterCard_SupportInfoObject;
  List<Ref<Picture>> CharacterCard_SupportBGList, CharacterCard_SupportIconList;
  List<Ref<Label>> CharacterCard_SupportNameList;
  List<Ref<SceneObject>> CharacterCard_SupportStarList;

  Ref<Picture> SupportCard_CardInfo_BG, SupportCard_RankImageBG, SupportCard_RankImage, SupportCard_CardClassType;
  Ref<Label> SupportCard_CardNameText, SupportCard_DescText;
  Ref<SceneObject> SupportCard_StarsObject;

  Ref<Picture> MonsterCard_CardInfo_BG, MonsterCard_CardClassType;
  Ref<Label> MonsterCard_CardNameText, MonsterCard_DescText;
  Ref<SceneObject> MonsterCard_StarsObject;

  void SetCardInfoTooltipInfo(int card_id, int card_grade, int card_level, const List<TooltipCardSupportInfo>& supports,
      bool is_enemy, float position_y, Action<> close_callback);
  void SetVisible(bool is_visible);
  void OnClickBackground() { SetVisible(false); }
  void RefreshCardInfoTooltip();
  void RefreshTooltipObject(E_CARDTYPE card_type);
  void RefreshCharacterStatSupportAddInfo();
  std::string GetCharacterStatSupportAddInfo(E_APPLYSTATTYPE type) const;

  void OnStart() override;

 private:
  void ShowMonster(const TBL::CARDDATA& card);
  void ShowOtherCard(const TBL::CARDDATA& card);
  void ShowCharacter(const TBL::CARDDATA& card);
  void ShowStats(const TBL::STATSDATA& stats);
  void ShowAttachedSupports();
  void PlacePanel(SceneObject& panel, const Ref<Picture>& background);
};
