#include "progression/mastery_popups.h"

#include "account/user_info_manager.h"
#include "engine/format.h"
#include "lobby/collection_packets.h"
#include "net/network_manager.h"
#include "progression/mastery.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/progress_tables.h"
#include "ui/window_opener.h"

COMPONENT(MasteryLevelUpPopup, UIPopupBase) {
  FIELDS(IconImage, Name, Dec, NowLevelObj, NextLevelObj, NowLevel, NextLevel, NowLevelDec, NextLevelDec, NextLevelCost,
      Point, useBtn)
  CALLS(OnClickLevelUP, OnClickClose)
}
COMPONENT(MasteryResetPopup, UIPopupBase) {
  FIELDS(GoodsImage, GoodsBtnText)
  CALLS(OnClickReset, OnClickClose)
}

using engine::Format;

// ---- level up ----

Ref<MasteryLevelUpPopup> MasteryLevelUpPopup::ShowMasteryLevelUpPopup(Ref<MasteryIcon> icon) {
  return OpenWindow<MasteryLevelUpPopup>("MasteryLevelUpPopup", icon);
}

Ref<MasteryLevelUpPopup> MasteryLevelUpPopup::GetPopup() {
  return GetWindow<MasteryLevelUpPopup>("MasteryLevelUpPopup");
}

void MasteryLevelUpPopup::OnCreated() {
  UIPopupBase::OnCreated();
  Network().AllRequestsEnded.Add({this, [this] { useBtn->interactable = true; }});
  User().AmountsChanged.Add({this, [this] { Refresh(); }});
}

void MasteryLevelUpPopup::Refresh() {
  if (shown() && !IsClosing()) SetPopup(curIcon);
}

void MasteryLevelUpPopup::SetPopup(Ref<MasteryIcon> icon) {
  curIcon = icon;
  const TBL::MASTERYDATA& mastery = *icon->data;
  const int level = icon->masteryInfoData->level;
  const auto row_of = [&](int row_level) {
    return TBL::MASTERYDETAILDATA_TABLE::FindById(TBL::MasteryKey(mastery.ID, row_level));
  };
  const auto current = level > 0 ? row_of(level) : nullptr;
  const auto next = level < mastery.MasteryMaxLevel ? row_of(level + 1) : nullptr;

  IconImage->sprite = (level > 0 ? icon->ON_BG : icon->OFF_BG)->sprite;
  Name->text = TBL::Text(mastery.MasteryName);
  Dec->text = TBL::Text(mastery.MasteryDesc_1);
  NowLevelObj->SetActive(bool(current));
  NextLevelObj->SetActive(bool(next));
  if (current) ShowCurrentLevel(level, *current);
  if (next) ShowNextLevel(level + 1, *next, !current);

  const bool is_level_up_pending = !Network().CanBeginRequest<NetworkVeltrane::C2S_User_Mastery_LevelUP>();
  useBtn->interactable = !is_level_up_pending;
  const int points = User().CurMasteryPoint();
  useBtn->SetObjectActive(next && points >= next->MasteryPoint);
  Point->text = Format(points ? "{0} <color=#B4EF00>{1}</color>" : "{0}  <color=#FF0000>{1}</color>",
      TBL::Text("Mastery_SoulEnergy"), points);
}

static std::string EffectText(const TBL::MASTERYDATA& mastery, float value) {
  return TBL::MasteryEffectOf(mastery.MasteryType, value).Text();
}

void MasteryLevelUpPopup::ShowCurrentLevel(int level, const TBL::MASTERYDETAILDATA& row) {
  const TBL::MASTERYDATA& mastery = *curIcon->data;
  NowLevel->text = Format("{0} : {1}", TBL::Text("Mastery_Level"), level);
  const std::string effect = Format("<color=#FFC600>{0}</color>", EffectText(mastery, row.ApplyValue));
  NowLevelDec->text = Format(TBL::Text(mastery.MasteryInfo), effect);
}

// If the player already has a level of this mastery, the new level's number and the increase of the effect are green.
void MasteryLevelUpPopup::ShowNextLevel(int level, const TBL::MASTERYDETAILDATA& row, bool is_first_level) {
  const TBL::MASTERYDATA& mastery = *curIcon->data;
  const char* level_format = is_first_level ? "{0} : {1}" : "{0} : <color=#B4EF00>{1}</color>";
  NextLevel->text = Format(level_format, TBL::Text("Mastery_NextLevel"), level);
  const char* effect_format =
      is_first_level ? "<color=#FFC600>{0}</color>" : "<color=#FFC600>{0}</color> <color=#B4EF00>(+{1})</color>";
  const std::string effect =
      Format(effect_format, EffectText(mastery, row.ApplyValue), EffectText(mastery, row.ApplyAddValue));
  NextLevelDec->text = Format(TBL::Text(mastery.MasteryInfo), effect);
  NextLevelCost->text = Format(TBL::Text("Mastery_Cost"), row.MasteryPoint);
}

void MasteryLevelUpPopup::OnClickLevelUP() {
  NetworkVeltrane::SendMasterLevelUp(User().CurMasteryIndex, curIcon->data->ID);
  useBtn->interactable = false;
  OnClickClose();
}

// ---- reset ----

Ref<MasteryResetPopup> MasteryResetPopup::ShowMasteryResetPopup(int currency_id, int price) {
  return OpenWindow<MasteryResetPopup>("MasteryResetPopup", currency_id, price);
}

void MasteryResetPopup::SetPopup(int currency_id, int price) {
  cost = price;
  currency = cost > 0 ? TBL::ITEMDATA_TABLE::FindById(currency_id) : nullptr;
  GoodsImage->SetObjectActive(bool(currency));
  GoodsBtnText->text = currency ? Format("{0} {1}", cost, TBL::Text("Button_Use")) : TBL::Text("Button_Ok");
  if (currency) GoodsImage->sprite = currency->ImagePath;
}

void MasteryResetPopup::OnClickReset() {
  if (currency && !User().NeedCostItemCount(currency->ItemType, cost)) {
    // The player can't pay, so a popup offers to go to the shop.
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
        currency->ItemType, /*mentions_shortage=*/false, {this, [this] { OnClickClose(); }});
    return;
  }
  NetworkVeltrane::SendMasteryRefresh();
  OnClickClose();
}
