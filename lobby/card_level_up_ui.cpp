#include "lobby/card_level_up_ui.h"

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "engine/amount.h"
#include "lobby/collection_packets.h"
#include "lobby/new_card_info_popup.h"
#include "net/network_manager.h"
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
static constexpr float StepTime = 0.3f;  // seconds between two parts that appear

void CardLevelUpUI::OnShown() {
  PageUI::OnShown();
  CurCardIndex = AddEXP = AddLevel = AddMasteryPoint = 0;
}

// Adds the gains if a battle begins before the page is closed.
void CardLevelUpUI::OnDestroyed() { User().AddLevels(AddEXP, AddLevel, AddMasteryPoint); }

void CardLevelUpUI::ShowAfter(float seconds, const Ref<SceneObject>& part) {
  part->SetActive(false);
  CoroutineEx::StartWaitThenCallback(*this, seconds, {part, [part] { part->SetActive(true); }});
}

void CardLevelUpUI::SetCard(int cardIndex, int addEXP, int addLevel, int addMasteryPoint) {
  // Added up first, so that the player gets the gains even if the card can't be shown.
  CurCardIndex = cardIndex;
  AddEXP = ClampedSum(AddEXP, addEXP);
  AddLevel = ClampedSum(AddLevel, addLevel);
  AddMasteryPoint = ClampedSum(AddMasteryPoint, addMasteryPoint);
  User().UnshownMasteryPoints = ClampedSum(User().UnshownMasteryPoints, addMasteryPoint);
  Sounds().PlaySound(LevelUpSound);
  StopRoutines();  // ends the animation for the previous level
  Effect->SetActive(false);
  Effect->SetActive(true);
  const float effect_time = CardEffect->duration;
  ShowAfter(effect_time, card);

  float end = effect_time;
  if (const auto own = User().GetCardDataInfo(cardIndex)) {
    CardName->text = own->CardName;
    CardBG->sprite = own->RatingBG_Path();
    CardImage->sprite = TBL::CardPicture(cardIndex, TBL::CardLook::LevelUp);
    CharacterRatingIcon->sprite = own->RatingIcon_Path();
    CardLevelText->text = engine::Format(TBL::Text("CardLevelUp_Level", "레벨 {0}"), own->Level);
    LevelText->text = engine::Format("LV {0}", own->Level);
    end = ListGains(effect_time);
    ShowProgress();
  }
  ShowAfter(end + StepTime, Btn);
}

float CardLevelUpUI::ListGains(float time) {
  for (const auto& row : {Info_HP, Info_ATTACK, Info_DEFFENCE, Info_ATTACKSPEED}) row->SetActive(false);
  for (const auto& row : ETC) row->SetActive(false);
  const int level = User().GetCardDataInfo(CurCardIndex)->Level;
  const auto now = TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(CurCardIndex, 1, level));
  const auto before = TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(CurCardIndex, 1, level - 1));
  if (!now || !before) return time;

  const auto list = [&](const Ref<SceneObject>& row, const Ref<Label>& value, auto old, auto gain) {
    if (gain <= 0) return;
    value->text = engine::Format("{0} +{1}", old, gain);
    ShowAfter(time += StepTime, row);
  };
  list(Info_HP, Info_HP_Value, before->MaxHP, now->MaxHP - before->MaxHP);
  list(Info_ATTACK, Info_ATTACK_Value, before->AttackDamage, now->AttackDamage - before->AttackDamage);
  list(Info_DEFFENCE, Info_DEFFENCE_Value, before->Armor, now->Armor - before->Armor);
  list(Info_ATTACKSPEED, Info_ATTACKSPEED_Value, before->AttackSpeed, now->AttackSpeed - before->AttackSpeed);

  for (size_t row = 0; row < std::min(before->List.size(), ETC.size()); ++row) {
    const auto bonus = TBL::PLUSSTATSDATA_TABLE::FindById(before->List[row]);
    if (!bonus || bonus->ApplyNext == "0") continue;
    ETC_Name[row]->text = TBL::Text(bonus->CardSkillName);
    ETC_Value[row]->text = engine::Format("{0} +{1}", bonus->ApplyText, bonus->ApplyNext);
    ETC_Image[row]->sprite = bonus->IconPath;
    ShowAfter(time += StepTime, ETC[row]);
  }
  return time;
}

void CardLevelUpUI::ShowProgress() {
  const CardDataInfo& own = *User().GetCardDataInfo(CurCardIndex);
  const bool last = own.NowCardCount < 0;
  CardCount->text = last ? "MAX" : engine::Format("{0} / {1}", own.NowCardCount, own.NextCardLevelCount);
  CardCountGauge->fill = last ? 1 : own.Progress();
  LevelUPObj->SetActive(!last && own.NowCardCount >= own.NextCardLevelCount);

  LevelUpBtn->SetObjectActive(false);
  if (own.Level >= VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel")) return;
  const auto step = TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(own.CardRating, own.Level));
  const auto price = step ? TBL::ITEMDATA_TABLE::FindById(step->ItemID) : nullptr;
  if (!price || !User().NeedCostItemCount(price->ItemType, step->UpgradeCost) || own.CardCount < step->UpgradeCount)
    return;
  LevelUpBtn->SetObjectActive(true);
  CardLevelUpCost->text = StringUtil::Goods(step->UpgradeCost);
  CostIcon->sprite = price->ImagePath;
}

void CardLevelUpUI::OnClickCardUpgrade() {
  if (Network().PassGate<NetworkVeltrane::C2S_User_Card_Upgrade>()) NetworkVeltrane::SendCardUpgrade(CurCardIndex);
}

// Both the button and the Escape key call this; only the first call has an effect.
void CardLevelUpUI::OnClickLobby() {
  if (!object().active()) return;
  if (const auto popup = UI().cardInfoPopup.As<NewCardInfoPopup>()) popup->SetVideoPause(false);
  PageUI::OnClickClose();
  Uncover();
  UI().CardLevelUpAction(std::exchange(AddEXP, 0), std::exchange(AddLevel, 0), std::exchange(AddMasteryPoint, 0));
}

void CardLevelUpUI::OnClickClose(Action<>) { OnClickLobby(); }
