// Requests and answers for card packs. Before a pack can be opened, it must be unlocked, which takes some time. A
// reserved pack is unlocked after the current one.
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
#include "ui/daily_content.h"
#include "ui/reward_show.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendOpenCardPack(int slot_id, std::uint8_t without_advert) {
  if (!Network().TryBeginRequest<C2S_User_CardPack_Open>()) return;
  const auto slot = static_cast<std::uint8_t>(slot_id);
  // SendReliably ensures that the request doesn't get lost after the player has watched an advert for it.
  const bool has_watched_advert = without_advert == 0;
  if (has_watched_advert)
    SendReliably<C2S_User_CardPack_Open>(slot, without_advert);
  else
    Send<C2S_User_CardPack_Open>(slot, without_advert);
}
void SendReserveOpenCardPack(int slot_id) {
  SendUnlessPending<C2S_User_CardPack_ReserveOpen>(static_cast<std::uint8_t>(slot_id));
}

// ---- answers ----

namespace {

using State = LobbyCardPackSlot::CaraPackState;

// Returns the player's slot with the index record.NSlot(), or null if there is no such slot.
Shared<CardPackInfo> FindSlot(const st_cardpack_info& record) {
  const auto& slots = User().CardPackInfoList;
  return record.NSlot() < slots.size() ? slots[record.NSlot()] : nullptr;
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
void SetTimes(CardPackInfo& info, const st_cardpack_info& record) {
  SetTimes(info, record.TOpenTime(), record.TWaitTime(), record.TReserveTime());
}

bool IsUnlocking(const LobbyCardPackSlot& lobby_slot) {
  return lobby_slot.info && lobby_slot.info->LOpenTime != 0 && lobby_slot.CurState != State::CompleteOpen;
}

// Returns null if no pack is being unlocked.
Shared<CardPackInfo> PackBeingUnlocked() {
  Shared<CardPackInfo> last_started;
  for (const Ref<LobbyCardPackSlot>& lobby_slot : LobbySlots()) {
    const auto& info = lobby_slot->info;
    if (!IsUnlocking(*lobby_slot) || info->Id == 0) continue;
    // Two packs can seem to be unlocking: the server may already unlock the next pack while the client still counts
    // down the last seconds of the previous one. The right pack is the one that was started last.
    if (!last_started || info->LOpenTime > last_started->LOpenTime) last_started = info;
  }
  return last_started;
}

// If the lobby's avatar holds the opened pack, replaces it with the pack that is being unlocked now, or removes it if
// no pack is being unlocked.
void UpdateAvatarPack(const CardPackInfo& opened) {
  const Ref<LobbyCharacter> character = UI().lobbyCharacter;
  if (!character || character->slotIndex != opened.SlotId) return;
  const auto unlocking_pack = PackBeingUnlocked();
  if (unlocking_pack) {
    character->StartCardPack(unlocking_pack->SlotId);
  } else {
    character->ReleaseCardPack();
  }
}

void OnPackOpened(CardPackInfo& info, const S2C_User_CardPack_Open& answer) {
  const int pack = info.Id;
  AnalyticsEventManager::Instance().SendAE_EarnVirtualCurrency("bag", pack);
  AppsFlyerManager::Instance().SendAFEventOnce("AF_FirstOpenCardPack", AFEvent::FIRST_OPEN_CARDPACK);
  info.Id = info.Class = 0;
  info.IsNew = false;  // so that the lobby doesn't animate the arrival of a pack that is already opened
  SetTimes(info, 0, 0, 0);
  User().CardPackOpenByADCount = answer.NADCount();
  User().AddReward(ItemsOf(answer.StUsedItemInfoList()));  // subtracts the price, since its amount is negative
  User().AmountsChanged();
  RefreshLobbySlot(info);
  UpdateAvatarPack(info);
  if (const Ref<CardPackPopup> popup = VisiblePopup()) {
    const bool shows_opened_pack = popup->curSlot->info.get() == &info;
    if (shows_opened_pack) {
      popup->OnClick_Close();
    } else {
      popup->UpdateCardPack();  // the popup's pack may not have to wait for the opened pack any more
    }
  }
  OpenPack(pack, ContentsOf(answer));
}

void OnUnlockingStarted(const Shared<CardPackInfo>& info, const S2C_User_CardPack_Open& answer) {
  SetTimes(*info, *answer.StChangedCardPackInfo());
  User().AddUserItemInfo(ItemsOf(answer.StChangedItemInfoList()));
  RefreshLobbySlot(*info);
  const bool is_another_unlocking = std::ranges::any_of(
      LobbySlots(), [&](const auto& lobby_slot) { return lobby_slot->info != info && IsUnlocking(*lobby_slot); });
  const auto give_pack_to_avatar = [slot = info->SlotId, is_another_unlocking] {
    const Ref<LobbyCharacter> character = UI().lobbyCharacter;
    // If CardPackPopup is open, this function only runs when the player closes the popup. If the pack is already
    // unlocked by then, the avatar must not take it any more.
    const bool is_unlocking = UI().LobbyUIPanelHolder->LobbyCardPackSlotList[slot]->CurState == State::WaitTime;
    // SetCardPack plays the motion with which the avatar takes the pack. StartCardPack would skip this motion.
    if (character && is_unlocking) character->SetCardPack(slot, is_another_unlocking);
  };
  const Ref<CardPackPopup> popup = VisiblePopup();
  if (!popup) {
    give_pack_to_avatar();
    return;
  }
  popup->UpdateCardPack();
  // The popup covers the avatar. The avatar takes the pack after the popup has closed, so that the player sees it.
  popup->OnDelegate_ClosePopup = {popup, give_pack_to_avatar};
}

void OnRecvCardPackOpen(const S2C_User_CardPack_Open& answer) {
  Network().EndRequest<C2S_User_CardPack_Open>();
  if (answer.NResult() != 0) return;
  const st_cardpack_info& record = *answer.StChangedCardPackInfo();
  const auto info = FindSlot(record);
  if (!info) return;
  // The server sends this message in two cases: a pack was opened, or the unlocking of a pack has begun. Only an opened
  // pack leaves its slot empty.
  const bool is_slot_empty_now = record.NID() == 0 && record.NClass() == 0;
  if (is_slot_empty_now) {
    OnPackOpened(*info, answer);
  } else {
    OnUnlockingStarted(info, answer);
  }
}

void OnRecvCardPackReserveOpen(const S2C_User_CardPack_ReserveOpen& answer) {
  Network().EndRequest<C2S_User_CardPack_ReserveOpen>();
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Request", "OnRecvCardPackReserveOpen error result Num : {0}", answer.NResult()));
    return;
  }
  const auto info = FindSlot(*answer.StChangedCardPackInfo());
  if (!info) return;
  SetTimes(*info, *answer.StChangedCardPackInfo());
  RefreshLobbySlot(*info);
  if (const Ref<CardPackPopup> popup = VisiblePopup()) popup->UpdateCardPack();
}

void OnCardPackUpdate(const S2C_User_CardPack_Update& notice) {
  for (const st_cardpack_info* record : notice.StCardPackInfoList()) PacketHandler::UpdateCardPackSlot(*record);
  // The server sends this message when it begins to unlock a reserved pack. The lobby's avatar must now hold this pack.
  const Ref<LobbyCharacter> character = UI().lobbyCharacter;
  const auto started_pack = PackBeingUnlocked();
  if (character && started_pack) {
    const bool holds_started_pack = character->activeGetBag && character->slotIndex == started_pack->SlotId;
    if (!holds_started_pack) character->StartCardPack(started_pack->SlotId);
  }
  if (const Ref<CardPackPopup> popup = VisiblePopup()) popup->UpdateCardPack();
}

void OnRecvUserADCountUpdate(const S2C_User_ADCount_Update& notice) {
  User().CardPackOpenByADCount = notice.NADCount();
  RefreshDailyContent();
}

}  // namespace

// Opens the packs one after another, and calls `callback` when the player has closed the last one. Waits while a
// battle, a loading screen or the reward page is shown.
Routine PacketHandler::ConsecutiveCardPack(List<CardPackBundleInfo> list, Action<> callback) {
  const auto is_busy = [] {
    const auto is_open = [](const Ref<Canvas>& page) { return page && page->object().active(); };
    return is_open(UI().CardPackOpenCanvas) || is_open(UI().rewardUICanvas) ||
           UI().currentUI == CurrentUIType::Battle || SceneChangeManager::Instance().IsLoading();
  };
  for (const CardPackBundleInfo& pack : list) {
    while (is_busy()) co_await NextFrame{};
    UI().SetCardPackOpenUI(pack.CardPackID, pack.CardPackItemList, nullptr);
  }
  while (is_busy()) co_await NextFrame{};
  callback();
}

void PacketHandler::AddCardPackHandlers() {
  AddAction(OnRecvCardPackOpen, OnRecvCardPackReserveOpen, OnCardPackUpdate, OnRecvUserADCountUpdate);
}

}  // namespace NetworkVeltrane
