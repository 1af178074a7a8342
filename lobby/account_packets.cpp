// Messages that can change the account at any time.
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_pack_info.h"
#include "account/game_option_info.h"
#include "account/reward_card_info.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "engine/amount.h"
#include "engine/format.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "protocol/account_generated.h"
#include "shop/shop_manager.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

namespace {

void ChangeClass(int change) {
  if (change == 0) return;
  const int now = User().m_iClass = ClampedSum(User().m_iClass, change);
  ShopManager::Instance().DisplayShopUI();  // the bags on offer depend on the class
  AnalyticsEventManager::Instance().SetGrowthProperty(now);
  AnalyticsEventManager::Instance().SendAE_ClassLevelUp(now);
  if (now == 5 || now == 10)
    AppsFlyerManager::Instance().SendAFEvent(AFEvent::CLASS_LEVELUP, {{"af_param_1", std::to_string(now)}});
}

void OnUserDataChanged(const S2C_User_Data_Changed& notice) {
  ChangeClass(notice.Userclass());
  const List<UserItemInfo> items = ItemsOf(notice.StChangedItemInfoList());
  List<RewardCardInfo> cards;
  for (const st_card_info* card : notice.StChangedCardInfoList())
    if (User().GetCardDataInfo(card->Index())) cards.emplace_back(card->Index(), card->Count(), card->Level());
  if (UI().currentUI == CurrentUIType::Battle) {
    UI().AddLobbyRewardItem(items);  // the lobby adds them to the account
    User().AddRewardCard(cards);
  } else {
    User().AddReward(items, cards);
    User().AmountsChanged();
  }
  for (const st_cardpack_info* slot : notice.StChangedCardPackInfoList()) PacketHandler::UpdateCardPackSlot(*slot);
}

void OnRecvUserTicketUpdate(const S2C_User_Ticket_Update& notice) {
  for (const TicketInfo* ticket : notice.StTicketInfoList()) User().AddUserTicketItemInfo(*ticket);
  UI().RefreshEventModeTicketInfo();
}

}  // namespace

void PacketHandler::UpdateCardPackSlot(const st_cardpack_info& slot) {
  List<Shared<CardPackInfo>>& slots = User().CardPackInfoList;
  if (slot.NSlot() >= slots.size()) return;
  const auto pack = std::make_shared<CardPackInfo>(CardPackInfo::Of(slot));
  const auto before = std::exchange(slots[slot.NSlot()], pack);
  pack->IsNew = pack->Id != 0 && (before->Id == 0 || before->IsNew);
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;  // updated even while a page hides it
  if (!lobby || slot.NSlot() >= lobby->LobbyCardPackSlotList.size()) return;
  LobbyCardPackSlot& place = *lobby->LobbyCardPackSlotList[slot.NSlot()];
  place.info = pack;
  place.SetCardPack();
}

void PacketHandler::AddAccountHandlers() { AddAction(OnUserDataChanged, OnRecvUserTicketUpdate); }

}  // namespace NetworkVeltrane
