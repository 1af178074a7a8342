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

using BagState = LobbyCardPackSpine::LobbyCardPackState;

void LobbyCardPackSlot::OnFrame() {
  if (std::exchange(NeedUpdateCardPackSlot, false)) UpdateCardPackSlot();
}

void LobbyCardPackSlot::SetCardPack() {
  cardPackData =
      info && info->Id != 0 ? TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(info->Id, info->Class)) : nullptr;
  UpdateCardPackSlot();
}

// WaitTime is in server time.
TimeSpan LobbyCardPackSlot::Remaining() const { return info->WaitTime - Network().ServerClock(); }

int LobbyCardPackSlot::UnpackingTime() const {
  const int time = cardPackData ? cardPackData->UnpackingTime : 0;
  return User().m_bSeasonPass ? UIManager::GetSeasonPassBonusCardPackOpenTime(time) : time;
}

void LobbyCardPackSlot::UpdateCardPackSlot() {
  if (timer_) timer_->Stop();
  if (!LobbyCardPackSpineComponent) LobbyCardPackSpineComponent = LobbyCardPackSpineObject->Get<LobbyCardPackSpine>();
  CaraPackState state = CaraPackState::None;
  if (info && info->Id != 0) {
    if (info->LReserveTime != 0)
      state = CaraPackState::Reserve;
    else if (info->LOpenTime == 0)
      state = CaraPackState::NeedOpen;
    else
      state = Remaining() > TimeSpan() ? CaraPackState::WaitTime : CaraPackState::CompleteOpen;
  }
  const CaraPackState before = std::exchange(CurState, state);
  PlanNotice();
  NeedOpen->SetActive(state == CaraPackState::NeedOpen);
  CompleteOpen->SetActive(state == CaraPackState::CompleteOpen);
  ReserveOn->SetActive(state == CaraPackState::Reserve);
  WaitTimeOBJ->SetActive(state == CaraPackState::WaitTime);
  ClassText->SetObjectActive(state != CaraPackState::None);
  if (state == CaraPackState::None) return LobbyCardPackSpineComponent->SetCardPackInfo(0, BagState::None);

  if (const std::string name = TBL::ClassTitle(info->Class); !name.empty()) ClassText->text = name;
  const auto duration = [this] { return CardPackPopup::CardPackOpenTime(UnpackingTime()); };
  BagState bag = BagState::Wait;
  if (state == CaraPackState::Reserve) ReserveOpenTime->text = duration();
  if (state == CaraPackState::NeedOpen) OpenTime->text = duration();
  if (state == CaraPackState::WaitTime) {
    timer_ = StartRoutine(Timer());
    bag = BagState::Open;
  }
  if (state == CaraPackState::CompleteOpen) {
    const Ref<LobbyCharacter> character = UI().lobbyCharacter;
    if (before != state && character && character->slotIndex == info->SlotId) character->ReleaseCardPack();
    bag = BagState::OpenComplete;
  }
  LobbyCardPackSpineComponent->SetCardPackInfo(info->Id, bag);
}

bool LobbyCardPackSlot::ShowArrival() {
  constexpr int Landing = 100029;
  constexpr float Height = 70, Up = 0.16f, Down = 0.14f;
  if (!info || !std::exchange(info->IsNew, false)) return false;
  SceneObject& bag = *LobbyCardPackSpineObject;
  const float ground = bag.position->y;
  Motion::Sequence(this)
      .Append(Motion::Y(bag, ground + Height, Up))
      .Append(Motion::Y(bag, ground, Down).Eased(engine::Ease::InQuad))
      .Append({this, [] { Sounds().PlaySound(Landing); }});
  return true;
}

// Schedules a notification on the device for when the current bag is unlocked. All slots share one notification, so a
// slot must not delete that of another.
void LobbyCardPackSlot::PlanNotice() {
  constexpr int UnlockNotice = 1;
  TimeSpan remaining;
  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder)
    for (const Ref<LobbyCardPackSlot>& slot : lobby->LobbyCardPackSlotList)
      if (slot->CurState == CaraPackState::WaitTime) remaining = std::max(remaining, slot->Remaining());
  LocalPushManager& notices = LocalPushManager::Instance();
  if (remaining > TimeSpan() && User().IsEnableCardPackUnLockPush())
    notices.CreateNotification("CardPackSlot", TBL::Text("Notice_BagUnlocked", "가방이 잠금 해제되었습니다!"),
        TBL::Text("Notice_BagUnlocked_Info", "가방이 잠금 해제 되었습니다. 접속하여 로비의 가방을 확인해보세요!"),
        remaining, UnlockNotice);
  else
    notices.DeleteNotification(UnlockNotice);
}

int LobbyCardPackSlot::OpenNowPrice(double seconds) {
  return TBL::OpeningPrice(seconds, User().CardPackDirectCashOpenTime, User().CardPackOpenCashAmount);
}

Routine LobbyCardPackSlot::Timer() {
  while (Remaining() > TimeSpan()) {
    const TimeSpan remaining = Remaining();
    WatiTime->text = Countdown::TimeSTR(remaining);
    NeedGoodsCount->text = engine::ToText(OpenNowPrice(remaining.TotalSeconds()));
    if (PopUpWatiTime) PopUpWatiTime->text = WatiTime->text;
    if (PopUpNeedGoodsCount) PopUpNeedGoodsCount->text = NeedGoodsCount->text;
    co_await Seconds{1};
  }
  UpdateCardPackSlot();
  if (const Ref<CardPackPopup> popup = CardPackPopup::GetPopup(); popup && popup->object().active())
    popup->UpdateCardPack();
}

void LobbyCardPackSlot::OnClick() {
  if (info && info->Id != 0) CardPackPopup::ShowCardPackPopup(this);
}
