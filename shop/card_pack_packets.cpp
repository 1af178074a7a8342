// Card packs: unlocking, opening and reserving them.
#include "shop/card_pack_packets.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_character.h"
#include "lobby/panel_holder.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/collection_generated.h"
#include "shop/card_pack_popup.h"
#include "tables/text_tables.h"
#include "ui/reward_show.h"
#include "ui/system_popup.h"
#include "ui/today.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendOpenCardPack(int slotID, std::uint8_t UseCash) {
  const auto slot = static_cast<std::uint8_t>(slotID);
  if (UseCash)
    Send<C2S_User_CardPack_Open>(slot, UseCash);
  else
    SendReliably<C2S_User_CardPack_Open>(slot, UseCash);  // the player has watched an advert
}
void SendReserveOpenCardPack(int slotID) { Send<C2S_User_CardPack_ReserveOpen>(static_cast<std::uint8_t>(slotID)); }

// ---- answers ----

namespace {

using State = LobbyCardPackSlot::CaraPackState;

// The player's slot with that number; empty if there is none.
Shared<CardPackInfo> SlotOf(const st_cardpack_info& slot) {
  const auto& slots = User().CardPackInfoList;
  return slot.NSlot() < slots.size() ? slots[slot.NSlot()] : nullptr;
}

const List<Ref<LobbyCardPackSlot>>& LobbySlots() {
  static const List<Ref<LobbyCardPackSlot>> none;
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  return lobby ? lobby->LobbyCardPackSlotList : none;
}

void RefreshLobbySlot(const CardPackInfo& info) {
  for (const Ref<LobbyCardPackSlot>& lobby_slot : LobbySlots())
    if (lobby_slot->info && lobby_slot->info.get() == &info) lobby_slot->UpdateCardPackSlot();
}

Ref<CardPackPopup> VisiblePopup() {
  const Ref<CardPackPopup> popup = CardPackPopup::GetPopup();
  return popup && popup->object().active() ? popup : nullptr;
}

void SetTimes(CardPackInfo& info, std::int64_t open, std::int64_t wait, std::int64_t reserve) {
  info.openTime(open);
  info.waitTime(wait);
  info.reserveTime(reserve);
}
void SetTimes(CardPackInfo& info, const st_cardpack_info& slot) {
  SetTimes(info, slot.TOpenTime(), slot.TWaitTime(), slot.TReserveTime());
}

// The pack whose unlocking began last, of those that are still being unlocked.
Shared<CardPackInfo> LastStartedPack() {
  Shared<CardPackInfo> next;
  for (const Ref<LobbyCardPackSlot>& lobby_slot : LobbySlots()) {
    const auto& info = lobby_slot->info;
    if (!info || info->Id == 0 || info->LOpenTime == 0 || lobby_slot->CurState == State::CompleteOpen) continue;
    if (!next || info->LOpenTime > next->LOpenTime) next = info;
  }
  return next;
}

// If the lobby's avatar held the opened pack's bag, it takes the bag of the next pack, or none.
void UpdateAvatarBag(const CardPackInfo& opened) {
  const Ref<LobbyCharacter> character = UI().lobbyCharacter;
  if (!character || character->slotIndex != opened.SlotId) return;
  const auto next = LastStartedPack();
  if (next) {
    character->StartCardPack(next->SlotId);
  } else {
    character->ReleaseCardPack();
  }
}

void OnOpened(CardPackInfo& info, const S2C_User_CardPack_Open& answer) {
  const int pack = info.Id;
  AnalyticsEventManager::Instance().SendAE_EarnVirtualCurrency("bag", pack);
  AppsFlyerManager::Instance().SendAFEventOnce("AF_FirstOpenCardPack", AFEvent::FIRST_OPEN_CARDPACK);
  info.Id = info.Class = 0;
  SetTimes(info, 0, 0, 0);
  User().CardPackOpenByADCount = answer.NADCount();
  User().AddReward(ItemsOf(answer.StUsedItemInfoList()));
  UI().UpdateUserData();
  RefreshLobbySlot(info);
  UpdateAvatarBag(info);
  if (const Ref<CardPackPopup> popup = VisiblePopup(); popup && popup->curSlot->info.get() == &info)
    popup->OnClick_Close();
  OpenPack(pack, ContentsOf(answer));
}

void OnUnlocking(const Shared<CardPackInfo>& info, const S2C_User_CardPack_Open& answer) {
  SetTimes(*info, *answer.StChangedCardPackInfo());
  User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  RefreshLobbySlot(*info);
  const bool is_another_unlocking = std::ranges::any_of(LobbySlots(), [&](const auto& lobby_slot) {
    return lobby_slot->info != info && lobby_slot->info && lobby_slot->info->LOpenTime != 0 &&
           lobby_slot->CurState != State::CompleteOpen;
  });
  const auto give_bag_to_avatar = [slot = info->SlotId, is_another_unlocking] {
    const Ref<LobbyCharacter> character = UI().lobbyCharacter;
    // The pack may be ready by now.
    const bool is_unlocking = UI().LobbyUIPanelHolder->LobbyCardPackSlotList[slot]->CurState == State::WaitTime;
    if (character && is_unlocking) character->SetCardPack(slot, is_another_unlocking);
  };
  const Ref<CardPackPopup> popup = VisiblePopup();
  if (!popup) {
    give_bag_to_avatar();
    return;
  }
  popup->UpdateCardPack();
  popup->OnDelegate_ClosePopup = {popup, give_bag_to_avatar};  // after the popup has closed, so that the player sees it
}

void OnRecvCardPackOpen(const S2C_User_CardPack_Open& answer) {
  Network().OpenGate<C2S_User_CardPack_Open>();
  if (answer.NResult() != 0) return;
  const st_cardpack_info& slot = *answer.StChangedCardPackInfo();
  const auto info = SlotOf(slot);
  if (!info) return;
  if (slot.NID() == 0 && slot.NClass() == 0) {
    OnOpened(*info, answer);
  } else {
    OnUnlocking(info, answer);
  }
}

void OnRecvCardPackReserveOpen(const S2C_User_CardPack_ReserveOpen& answer) {
  Network().OpenGate<C2S_User_CardPack_ReserveOpen>();
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::Explained("Fault_Request", "OnRecvCardPackReserveOpen error result Num : {0}", answer.NResult()));
    return;
  }
  const auto info = SlotOf(*answer.StChangedCardPackInfo());
  if (!info) return;
  SetTimes(*info, *answer.StChangedCardPackInfo());
  RefreshLobbySlot(*info);
  if (const Ref<CardPackPopup> popup = VisiblePopup()) popup->UpdateCardPack();
}

void OnCardPackUpdate(const S2C_User_CardPack_Update& notice) {
  for (const st_cardpack_info* slot : notice.StCardPackInfoList()) PacketHandler::UpdateCardPackSlot(*slot);
  // The unlocking of a reserved pack has begun, perhaps before the client's clock shows that the previous one is ready.
  const Ref<LobbyCharacter> character = UI().lobbyCharacter;
  if (const auto next = LastStartedPack();
      next && character && !(character->activeGetBag && character->slotIndex == next->SlotId))
    character->StartCardPack(next->SlotId);
  if (const Ref<CardPackPopup> popup = VisiblePopup()) popup->UpdateCardPack();
}

void OnRecvUserADCountUpdate(const S2C_User_ADCount_Update& notice) {
  User().CardPackOpenByADCount = notice.NADCount();
  RefreshDailyContent();
}

}  // namespace

// Opens card packs one after the other. Each waits until the previous one is closed and the player is back from battle.
Routine PacketHandler::ConsecutiveCardPack(List<CardPackBundleInfo> list, Action<> CallBack) {
  const auto busy = [] {
    const auto open = [](const Ref<Canvas>& page) { return page && page->object().active(); };
    return open(UI().CardPackOpenCanvas) || open(UI().rewardUICanvas) || UI().currentUI == CurrentUIType::Battle ||
           SceneChangeManager::Instance().IsLoading();
  };
  for (const CardPackBundleInfo& pack : list) {
    while (busy()) co_await NextFrame{};
    UI().SetCardPackOpenUI(pack.CardPackID, pack.CardPackItemList, nullptr);
  }
  while (busy()) co_await NextFrame{};
  CallBack();
}

void PacketHandler::AddCardPackHandlers() {
  AddAction(OnRecvCardPackOpen, OnRecvCardPackReserveOpen, OnCardPackUpdate, OnRecvUserADCountUpdate);
}

}  // namespace NetworkVeltrane
