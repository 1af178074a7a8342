#include "lobby/card_level_up_ui.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "engine/clamped_int.h"
#include "lobby/collection_packets.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/panel_holder.h"
#include "protocol/collection_generated.h"
#include "tables/character_tables.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

COMPONENT(CardLevelUpUI, PageUI) {
  FIELDS(card, Btn, Effect, CardEffect, CardName, CardLevelText, LevelText, CardBG, CardImage, CharacterRatingIcon,
      CardCount, CardCountGauge, LevelUPObj, LevelUpBtn, CloseBtn, CardLevelUpCost, CostIcon)
  FIELDS(Info_HP, Info_ATTACK, Info_DEFFENCE, Info_ATTACKSPEED, Info_HP_Value, Info_ATTACK_Value, Info_DEFFENCE_Value,
      Info_ATTACKSPEED_Value, ETC, ETC_Name, ETC_Value, ETC_Image)
  CALLS(OnClickCardUpgrade, OnClickLobby)
}

static constexpr int LevelUpSound = 100025;
static constexpr float StepTime = 0.3f;  // seconds between the appearance of two parts of the page

void CardLevelUpUI::OnShown() {
  PageUI::OnShown();
  CurCardIndex = AddEXP = AddLevel = AddMasteryPoint = 0;
}

// Adds the player's gains to the account if the page is destroyed without having been closed, for example because a
// battle begins. If OnClickClose has closed the page, the gains are already 0.
void CardLevelUpUI::OnDestroyed() { PanelHolder::AddExpAndLevels(AddEXP, AddLevel, AddMasteryPoint); }

void CardLevelUpUI::ShowAfter(float seconds, const Ref<SceneObject>& part) {
  part->SetActive(false);
  CoroutineEx::StartWaitThenCallback(*this, seconds, {part, [part] { part->SetActive(true); }});
}

void CardLevelUpUI::SetCard(int card_id, int add_exp, int add_level, int add_mastery_point) {
  // The gains are stored first, so that the player gets them even if the card can't be shown.
  CurCardIndex = card_id;
  AddEXP = ClampedSum(AddEXP, add_exp);
  AddLevel = ClampedSum(AddLevel, add_level);
  AddMasteryPoint = ClampedSum(AddMasteryPoint, add_mastery_point);
  User().UnshownMasteryPoints = ClampedSum(User().UnshownMasteryPoints, add_mastery_point);
  Sounds().PlaySound(LevelUpSound);
  StopRoutines();  // ends the animation of the previous level-up
  Effect->SetActive(false);
  Effect->SetActive(true);  // starts the effect again
  const float effect_time = CardEffect->duration;
  ShowAfter(effect_time, card);

  float end_time = effect_time;
  if (const auto card_data = User().GetCardDataInfo(card_id)) {
    CardName->text = card_data->CardName;
    CardBG->sprite = card_data->RatingBG_Path();
    CardImage->sprite = TBL::CardPicture(card_id, TBL::CardPictureKind::LevelUp);
    CharacterRatingIcon->sprite = card_data->RatingIcon_Path();
    CardLevelText->text = engine::Format(TBL::Text("CardLevelUp_Level"), card_data->Level);
    LevelText->text = engine::Format("LV {0}", card_data->Level);
    end_time = ShowImprovements(effect_time);
    ShowProgress();
    ShowLevelUpButton();
  }
  ShowAfter(end_time + StepTime, Btn);
}

float CardLevelUpUI::ShowImprovements(float delay) {
  float time = delay;
  for (const auto& row : {Info_HP, Info_ATTACK, Info_DEFFENCE, Info_ATTACKSPEED}) row->SetActive(false);
  for (const auto& row : ETC) row->SetActive(false);
  const int level = User().GetCardDataInfo(CurCardIndex)->Level;
  const auto new_stats = TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(CurCardIndex, /*grade=*/1, level));
  const auto old_stats = TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(CurCardIndex, /*grade=*/1, level - 1));
  if (!new_stats || !old_stats) return time;

  const auto show = [&](const Ref<SceneObject>& row, const Ref<Label>& label, auto old_value, auto increase) {
    if (increase <= 0) return;
    label->text = engine::Format("{0} +{1}", old_value, increase);
    time += StepTime;
    ShowAfter(time, row);
  };
  show(Info_HP, Info_HP_Value, old_stats->MaxHP, new_stats->MaxHP - old_stats->MaxHP);
  show(Info_ATTACK, Info_ATTACK_Value, old_stats->AttackDamage, new_stats->AttackDamage - old_stats->AttackDamage);
  show(Info_DEFFENCE, Info_DEFFENCE_Value, old_stats->Armor, new_stats->Armor - old_stats->Armor);
  show(Info_ATTACKSPEED, Info_ATTACKSPEED_Value, old_stats->AttackSpeed,
      new_stats->AttackSpeed - old_stats->AttackSpeed);

  for (size_t row = 0; row < std::min(old_stats->List.size(), ETC.size()); ++row) {
    const auto bonus = TBL::PLUSSTATSDATA_TABLE::FindById(old_stats->List[row]);
    if (!bonus || bonus->ApplyNext == "0") continue;  // the new level doesn't improve this bonus
    ETC_Name[row]->text = TBL::Text(bonus->CardSkillName);
    ETC_Value[row]->text = engine::Format("{0} +{1}", bonus->ApplyText, bonus->ApplyNext);
    ETC_Image[row]->sprite = bonus->IconPath;
    time += StepTime;
    ShowAfter(time, ETC[row]);
  }
  return time;
}

void CardLevelUpUI::ShowProgress() {
  const CardDataInfo& card_data = *User().GetCardDataInfo(CurCardIndex);
  const bool is_max_level = card_data.NowCardCount < 0;
  CardCount->text =
      is_max_level ? "MAX" : engine::Format("{0} / {1}", card_data.NowCardCount, card_data.NextCardLevelCount);
  CardCountGauge->fill = is_max_level ? 1 : card_data.Progress();
  LevelUPObj->SetActive(!is_max_level && card_data.NowCardCount >= card_data.NextCardLevelCount);
}

// Shows the button only if the card is below the highest level, and the player has enough money and copies of the card.
void CardLevelUpUI::ShowLevelUpButton() {
  const CardDataInfo& card_data = *User().GetCardDataInfo(CurCardIndex);
  LevelUpBtn->SetObjectActive(false);
  if (card_data.Level >= VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel")) return;
  const auto upgrade = TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(card_data.CardRating, card_data.Level));
  const auto currency = upgrade ? TBL::ITEMDATA_TABLE::FindById(upgrade->ItemID) : nullptr;
  // CardCount and UpgradeCount are both totals, which include the copies that earlier upgrades have used.
  if (!currency || !User().NeedCostItemCount(currency->ItemType, upgrade->UpgradeCost) ||
      card_data.CardCount < upgrade->UpgradeCount)
    return;
  LevelUpBtn->SetObjectActive(true);
  CardLevelUpCost->text = StringUtil::Goods(upgrade->UpgradeCost);
  CostIcon->sprite = currency->ImagePath;
}

void CardLevelUpUI::OnClickCardUpgrade() { NetworkVeltrane::SendCardUpgrade(CurCardIndex); }

// Called by CloseBtn and by the Escape key. Does nothing if the page is already closed.
void CardLevelUpUI::OnClickClose(Action<>) {
  if (!object().active()) return;
  if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>()) popup->SetVideoPause(false);
  PageUI::OnClickClose();
  CloseOverlay();
  UI().CardLevelUpAction(std::exchange(AddEXP, 0), std::exchange(AddLevel, 0), std::exchange(AddMasteryPoint, 0));
}
