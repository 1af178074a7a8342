#include "shop/card_pack_popup.h"

#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "engine/format.h"
#include "engine/parse_number.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "protocol/rules.h"
#include "shop/card_pack_packets.h"
#include "shop/mobile_ads_manager.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/item_tables.h"
#include "ui/countdown.h"
#include "ui/double_click.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(CardPackPopup, CardPackContentsPopup) {
  FIELDS(CardPackName, Sector2, OpenBtn, OpenTime, DirectBtn, GoodsCount, ShowADButton, ShowADLockImage, ShowADText,
      TimeObj, TimeText, DecText, ReceiveBtn, Sector_4, SeasonPassBuy, Reserve, ReserveOn)
  CALLS(OnClickOpen, OnClickReceive, OnClickDirectOpen, OnClickReserveOpen, OnClickBuyNolloPass, OnClickShowAD)
}

using NetworkVeltrane::C2S_User_CardPack_Open;
using State = LobbyCardPackSlot::CaraPackState;

Ref<CardPackPopup> CardPackPopup::ShowCardPackPopup(Ref<LobbyCardPackSlot> slot) {
  return OpenWindow<CardPackPopup>("CardPackPopup", slot);
}
Ref<CardPackPopup> CardPackPopup::GetPopup() { return GetWindow<CardPackPopup>("CardPackPopup"); }

void CardPackPopup::SetPopup(Ref<LobbyCardPackSlot> slot) {
  if (curSlot) curSlot->PopUpWatiTime = curSlot->PopUpNeedGoodsCount = nullptr;
  curSlot = slot;
  Sector2->SetActive(ShowPack(slot->info->Id, slot->info->Class));
  const auto item = TBL::ITEMDATA_TABLE::FindById(slot->info->Id);
  if (item) CardPackName->text = TBL::Text(item->Name);
  UpdateCardPack();
  // Unblocks DirectBtn. UpdateCardPack has blocked this button if OpenBtn was still visible from the previous pack.
  direct_button_blocked_at_ = -1;
}

std::string CardPackPopup::CardPackOpenTime(int sec) {
  return sec > 0 ? Countdown::TimeSTR(TimeSpan::FromSeconds(sec)) : TBL::Text("CardPack_AtOnce");
}

// ---- the buttons that fit the pack's state ----

static bool IsAnotherInState(const LobbyCardPackSlot& slot, State state) {
  return std::ranges::any_of(UI().LobbyUIPanelHolder->LobbyCardPackSlotList,
      [&](const auto& other) { return &*other != &slot && other->CurState == state; });
}

void CardPackPopup::UpdateCardPack() {
  const State state = curSlot->CurState;
  if (state == State::None) return;
  const bool is_unlocking = state == State::WaitTime;
  const bool is_another_reserved = IsAnotherInState(*curSlot, State::Reserve);
  // While another pack is being unlocked, OpenBtn must be hidden: if the player pressed it, the server would open this
  // pack at once, and take jewels for it. A reserved pack counts as being unlocked, since the server may already have
  // begun to unlock it.
  const bool is_another_unlocking = is_another_reserved || IsAnotherInState(*curSlot, State::WaitTime);
  const bool must_wait = state == State::Reserve || (state == State::NeedOpen && is_another_unlocking);
  const bool has_data = bool(curSlot->cardPackData);  // false if the client's tables don't contain this pack
  // If DirectBtn replaces a visible OpenBtn, it ignores presses for a second, since they may be meant for OpenBtn.
  if ((is_unlocking || must_wait) && OpenBtn->object().active())
    direct_button_blocked_at_ = static_cast<float>(engine::Clock::now);
  OpenBtn->SetObjectActive(state == State::NeedOpen && !must_wait);
  ReceiveBtn->SetObjectActive(state == State::CompleteOpen);
  TimeObj->SetActive(is_unlocking);
  Sector_4->SetActive(must_wait && !is_another_reserved);  // only one pack can be reserved
  DecText->SetObjectActive(must_wait && !has_data);
  DirectBtn->SetObjectActive(is_unlocking || (must_wait && has_data));

  const double seconds_left = is_unlocking ? curSlot->Remaining().TotalSeconds() : curSlot->UnpackingTime();
  if (has_data) OpenTime->text = CardPackOpenTime(curSlot->UnpackingTime());
  GoodsCount->text = engine::ToText(LobbyCardPackSlot::OpenNowPrice(seconds_left));
  if (is_unlocking) {
    TimeText->text = Countdown::TimeSTR(curSlot->Remaining());
    // From now on, the slot updates TimeText and GoodsCount each second.
    curSlot->PopUpWatiTime = TimeText;
    curSlot->PopUpNeedGoodsCount = GoodsCount;
  }
  UpdateAdvertButton(DirectBtn->object().active() ? seconds_left : 0);

  const bool has_season_pass = User().m_bSeasonPass, is_reserved = curSlot->info->LReserveTime != 0;
  SeasonPassBuy->SetActive(!has_season_pass && !is_reserved);
  Reserve->SetActive(has_season_pass && !is_reserved);
  ReserveOn->SetActive(is_reserved);
}

void CardPackPopup::UpdateAdvertButton(double seconds_left) {
  const bool is_enabled = User().IsEnableCardPackOpenByAD();
  // Ignores fractions of a second: the button is shown if 1 to MaxSecondsLeftForAdvert whole seconds are left.
  ShowADButton->SetObjectActive(seconds_left >= 1 && seconds_left < MaxSecondsLeftForAdvert + 1);
  ShowADButton->interactable = is_enabled;
  ShowADLockImage->SetObjectActive(!is_enabled);
  ShowADText->text = engine::Format("{0}\n{1}/{2}", TBL::Text("Button_Advertisement"),
      User().GetCardPackOpenByADRemainCount(), UserInfoManager::GetCardPackOpenByADMaxCount());
}

// ---- what the buttons do ----

// Asks the server to begin to unlock the pack. If the pack is already being unlocked, the same request opens it at
// once, for jewels. OnClickDirectOpen relies on this.
void CardPackPopup::OnClickOpen() { NetworkVeltrane::SendOpenCardPack(curSlot->info->SlotId, /*without_advert=*/1); }

void CardPackPopup::OnClickReserveOpen() { NetworkVeltrane::SendReserveOpenCardPack(curSlot->info->SlotId); }

void CardPackPopup::OnClickDirectOpen() {
  // Ignores double presses, and presses that were meant for OpenBtn.
  if (IsDoubleClick(direct_button_blocked_at_)) return;
  const auto price = engine::ParseNumber<int>(*GoodsCount->text);  // the slot keeps this price up to date
  if (!price) return;
  if (User().NeedCostItemCount(UserItemType::Cash, *price)) {
    OnClickOpen();
    return;
  }
  SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
      UserItemType::Cash, /*mentions_shortage=*/false, {this, [this] { OnClick_Close(); }});
}

void CardPackPopup::OnClickBuyNolloPass() {
  if (!User().m_bSeasonPass)
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(
        UserItemType::SeasonPassTicket, /*mentions_shortage=*/true, nullptr);
}

void CardPackPopup::OnClickShowAD() {
  MobileAdsManager& adverts = MobileAdsManager::Instance();
  if (!Network().CanBeginRequest<C2S_User_CardPack_Open>()) return;  // the previous request is still unanswered
  if (!User().IsEnableCardPackOpenByAD() || !adverts.IsEnableWatchAds(/*show_error_message=*/true)) return;
  adverts.WatchAd(ADRequestType::CardPackOpen, {&Network(), [slot = curSlot->info->SlotId](int) {
    NetworkVeltrane::SendOpenCardPack(slot, /*without_advert=*/0);
  }});
}
