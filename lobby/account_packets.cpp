// Handlers of messages that the server can send at any time, without a request, when the account has changed.
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_pack_info.h"
#include "account/game_option_info.h"
#include "account/reward_card_info.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "protocol/account_generated.h"
#include "shop/shop_manager.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

namespace {

void ChangeClass(int difference) {
  if (difference == 0) return;
  const int new_class = ClampedSum(User().m_iClass, difference);
  User().m_iClass = new_class;
  ShopManager::Instance().DisplayShopUI();  // the card packs in the shop depend on the class
  AnalyticsEventManager::Instance().SetGrowthProperty(new_class);
  AnalyticsEventManager::Instance().SendAE_ClassLevelUp(new_class);
  if (new_class == 5 || new_class == 10)
    AppsFlyerManager::Instance().SendAFEvent(AFEvent::CLASS_LEVELUP, {{"af_param_1", std::to_string(new_class)}});
}

void OnUserDataChanged(const S2C_User_Data_Changed& notice) {
  ChangeClass(notice.Userclass());  // the message holds the difference, not the new class
  const List<UserItemInfo> items = ItemsOf(notice.StChangedItemInfoList());
  List<RewardCardInfo> cards;
  for (const st_card_info* card : notice.StChangedCardInfoList())
    if (User().GetCardDataInfo(card->Index())) cards.emplace_back(card->Index(), card->Count(), card->Level());
  if (UI().currentUI == CurrentUIType::Battle) {
    UI().AddLobbyRewardItem(items);  // the lobby adds the items to the account when it shows them after the battle
    User().AddRewardCard(cards);     // the cards are not shown, so they are added at once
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
  const auto pack = std::make_shared<CardPackInfo>(CardPackInfo::FromRecord(slot));
  const auto old_pack = std::exchange(slots[slot.NSlot()], pack);
  const bool slot_was_empty = old_pack->Id == 0;
  // The pack stays new until the lobby has shown its arrival.
  pack->IsNew = pack->Id != 0 && (slot_was_empty || old_pack->IsNew);
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (!lobby || slot.NSlot() >= lobby->LobbyCardPackSlotList.size()) return;
  LobbyCardPackSlot& slot_view = *lobby->LobbyCardPackSlotList[slot.NSlot()];
  slot_view.info = pack;
  slot_view.SetCardPack();
}

void PacketHandler::AddAccountHandlers() { AddAction(OnUserDataChanged, OnRecvUserTicketUpdate); }

}  // namespace NetworkVeltrane
