#pragma once
#include "engine/particles.h"
#include "engine/widgets.h"
#include "ui/page_ui.h"

// Appears after a card was levelled up. Shows the card's new level, and then its improved values, one after the other.
// The previous page stays open behind this page.
class CardLevelUpUI : public PageUI {
 public:
  Ref<SceneObject> card;
  Ref<SceneObject> Btn;  // parent of the buttons, which appear last
  Ref<SceneObject> Effect;
  Ref<Particles> CardEffect;  // plays first; everything else appears afterwards
  Ref<Label> CardName, CardLevelText, LevelText;
  Ref<Picture> CardBG, CardImage, CharacterRatingIcon;
  Ref<Label> CardCount;
  Ref<Picture> CardCountGauge;
  Ref<SceneObject> LevelUPObj;  // arrow that appears if the player has enough copies for the next level
  Ref<Button> LevelUpBtn, CloseBtn;
  Ref<Label> CardLevelUpCost;
  Ref<Picture> CostIcon;
  Ref<SceneObject> Info_HP, Info_ATTACK, Info_DEFFENCE, Info_ATTACKSPEED;
  Ref<Label> Info_HP_Value, Info_ATTACK_Value, Info_DEFFENCE_Value, Info_ATTACKSPEED_Value;
  List<Ref<SceneObject>> ETC;  // rows for the card's other improved values
  List<Ref<Label>> ETC_Name, ETC_Value;
  List<Ref<Picture>> ETC_Image;

  int CurCardIndex = 0;
  // What the player has gained by all level-ups that this page has shown: experience, player levels and mastery points.
  // These gains are added to the account when the page closes.
  int AddEXP = 0, AddLevel = 0, AddMasteryPoint = 0;

  void SetCard(int card_id, int add_exp, int add_level, int add_mastery_point);
  void OnClickCardUpgrade();
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;

  void OnShown() override;
  void OnDestroyed() override;

 private:
  void ShowAfter(float seconds, const Ref<SceneObject>& part);
  // Makes the improved values appear one after the other, beginning after `delay` seconds. Returns the number of
  // seconds from now until the last value appears.
  float ShowImprovements(float delay);
  void ShowProgress();
  void ShowLevelUpButton();
};
