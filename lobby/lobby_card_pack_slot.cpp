#include "lobby/lobby_card_pack_slot.h"

#include "account/card_pack_info.h"
#include "account/local_push_manager.h"
#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "engine/motion.h"
#include "lobby/lobby_card_pack_spine.h"
#include "lobby/lobby_character.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "shop/card_pack_popup.h"
#include "tables/card_pack_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/countdown.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyCardPackSlot, Component) {
  FIELDS(OpenTime, ReserveOpenTime, WatiTime, NeedGoodsCount, ClassText, NeedOpen, CompleteOpen, ReserveOn, WaitTimeOBJ,
      LobbyCardPackSpineObject)
  CALLS(OnClick)
}

using SpineState = LobbyCardPackSpine::LobbyCardPackState;

void LobbyCardPackSlot::OnFrame() {
  if (std::exchange(NeedUpdateCardPackSlot, false)) UpdateCardPackSlot();
}

void LobbyCardPackSlot::SetCardPack() {
  cardPackData =
      info && info->Id != 0 ? TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(info->Id, info->Class)) : nullptr;
  UpdateCardPackSlot();
}

// Returns the time until the pack is unlocked. info->WaitTime is the date of the unlocking, by the server's clock.
TimeSpan LobbyCardPackSlot::Remaining() const { return info->WaitTime - Network().ServerClock(); }

int LobbyCardPackSlot::UnpackingTime() const {
  const int time = cardPackData ? cardPackData->UnpackingTime : 0;
  return User().m_bSeasonPass ? UIManager::GetSeasonPassBonusCardPackOpenTime(time) : time;
}

LobbyCardPackSlot::CaraPackState LobbyCardPackSlot::StateOfPack() const {
  if (!info || info->Id == 0) return CaraPackState::None;
  if (info->LReserveTime != 0) return CaraPackState::Reserve;
  if (info->LOpenTime == 0) return CaraPackState::NeedOpen;
  return Remaining() > TimeSpan() ? CaraPackState::WaitTime : CaraPackState::CompleteOpen;
}

void LobbyCardPackSlot::UpdateCardPackSlot() {
  if (timer_) timer_->Stop();
  if (!LobbyCardPackSpineComponent) LobbyCardPackSpineComponent = LobbyCardPackSpineObject->Get<LobbyCardPackSpine>();
  const CaraPackState state = StateOfPack();
  const CaraPackState old_state = std::exchange(CurState, state);
  ScheduleNotification();
  NeedOpen->SetActive(state == CaraPackState::NeedOpen);
  CompleteOpen->SetActive(state == CaraPackState::CompleteOpen);
  ReserveOn->SetActive(state == CaraPackState::Reserve);
  WaitTimeOBJ->SetActive(state == CaraPackState::WaitTime);
  ClassText->SetObjectActive(state != CaraPackState::None);
  if (state == CaraPackState::None) {
    LobbyCardPackSpineComponent->SetCardPackInfo(0, SpineState::None);
    return;
  }

  if (const std::string name = TBL::ClassTitle(info->Class); !name.empty()) ClassText->text = name;
  const auto opening_time = [this] { return CardPackPopup::CardPackOpenTime(UnpackingTime()); };
  SpineState spine_state = SpineState::Wait;
  if (state == CaraPackState::Reserve) ReserveOpenTime->text = opening_time();
  if (state == CaraPackState::NeedOpen) OpenTime->text = opening_time();
  if (state == CaraPackState::WaitTime) {
    timer_ = StartRoutine(Timer());
    spine_state = SpineState::Open;
  }
  if (state == CaraPackState::CompleteOpen) {
    const Ref<LobbyCharacter> character = UI().lobbyCharacter;
    if (old_state != state && character && character->slotIndex == info->SlotId) character->ReleaseCardPack();
    spine_state = SpineState::OpenComplete;
  }
  LobbyCardPackSpineComponent->SetCardPackInfo(info->Id, spine_state);
}

bool LobbyCardPackSlot::AnimateNewPack() {
  constexpr int LandingSound = 100029;
  constexpr float JumpHeight = 70, RiseTime = 0.16f, FallTime = 0.14f;
  if (!info || !std::exchange(info->IsNew, false)) return false;
  SceneObject& pack = *LobbyCardPackSpineObject;
  const float ground_y = pack.position->y;
  Motion::Sequence(this)
      .Append(Motion::Y(pack, ground_y + JumpHeight, RiseTime))
      .Append(Motion::Y(pack, ground_y, FallTime).Eased(engine::Ease::InQuad))
      .Append({this, [] { Sounds().PlaySound(LandingSound); }});
  return true;
}

// Schedules a notification on the player's device for the time when all packs that are being unlocked are ready. There
// is one notification for all slots. Deletes it if no pack is being unlocked, or if the player has switched it off.
void LobbyCardPackSlot::ScheduleNotification() {
  constexpr int NotificationID = 1;
  TimeSpan remaining;
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder)
    for (const Ref<LobbyCardPackSlot>& slot : lobby->LobbyCardPackSlotList)
      if (slot->CurState == CaraPackState::WaitTime) remaining = std::max(remaining, slot->Remaining());
  LocalPushManager& notifications = LocalPushManager::Instance();
  if (remaining > TimeSpan() && User().IsEnableCardPackUnLockPush())
    notifications.CreateNotification("CardPackSlot", TBL::Text("Notice_BagUnlocked"),
        TBL::Text("Notice_BagUnlocked_Info"), remaining, NotificationID);
  else
    notifications.DeleteNotification(NotificationID);
}

int LobbyCardPackSlot::OpenNowPrice(double seconds_left) {
  return TBL::OpeningPrice(seconds_left, User().CardPackDirectCashOpenTime, User().CardPackOpenCashAmount);
}

Routine LobbyCardPackSlot::Timer() {
  while (Remaining() > TimeSpan()) {
    const TimeSpan remaining = Remaining();
    WatiTime->text = Countdown::TimeSTR(remaining);
    NeedGoodsCount->text = engine::ToText(OpenNowPrice(remaining.TotalSeconds()));
    if (PopUpWatiTime) PopUpWatiTime->text = WatiTime->text;
    if (PopUpNeedGoodsCount) PopUpNeedGoodsCount->text = NeedGoodsCount->text;
    if (const Ref<CardPackPopup> popup = CardPackPopup::GetPopup(); popup && popup->curSlot == this)
      popup->UpdateAdvertButton(remaining.TotalSeconds());
    co_await Seconds{1};
  }
  UpdateCardPackSlot();
  if (const Ref<CardPackPopup> popup = CardPackPopup::GetPopup(); popup && popup->object().active())
    popup->UpdateCardPack();
}

void LobbyCardPackSlot::OnClick() {
  if (info && info->Id != 0) CardPackPopup::ShowCardPackPopup(this);
}
