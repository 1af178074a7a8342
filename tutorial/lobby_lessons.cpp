// The lessons of the lobby tutorial: opening a card pack, making a card stronger, and the masteries.
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "lobby/card_level_up_ui.h"
#include "lobby/lobby_card.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/nollo_level_up_popup.h"
#include "lobby/panel_holder.h"
#include "progression/mastery.h"
#include "shop/card_pack_open_popup.h"
#include "shop/card_pack_popup.h"
#include "tutorial/tutorial_lobby_ui.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

static constexpr int Pipit = 1010000;  // ID of the card that the lessons make stronger

static PanelHolder& Lobby() { return *UI().LobbyUIPanelHolder; }
static Ref<Button> Tab(PanelHolder::Page page) { return Lobby().rectList[page]->object().Get<Button>(); }
static bool IsOpen(const Ref<Component>& screen) { return screen && screen->object().Shown(); }

Routine TutorialLobbyUI::Step_1() {
  // Set at the beginning, so that players who quit the game during the lessons do not have to repeat them.
  User().SetTutorialStep(TutorialID::LobbyEnd);
  co_await Seconds{2};
  while (SceneChangeManager::Instance().IsLoading()) co_await NextFrame{};
  const Ref<LobbyCardPackSlot> slot = Lobby().LobbyCardPackSlotList[0];
  if (slot->CurState == LobbyCardPackSlot::CaraPackState::None) {  // the slot has no card pack
    NextStep();
    co_return;
  }
  co_await SayLines({27, 28});
  co_await GuidePress(slot->object().Get<Button>(), Finger::Mirrored);
  while (!IsOpen(CardPackPopup::GetPopup())) co_await NextFrame{};
  co_await Seconds{1};
  const Ref<CardPackPopup> pack_popup = CardPackPopup::GetPopup();
  co_await GuidePress(pack_popup->OpenBtn, Finger::Upright);
  while (!IsOpen(pack_popup->ReceiveBtn) && !IsLastPressLongAgo()) co_await NextFrame{};
  if (IsOpen(pack_popup->ReceiveBtn)) {
    co_await WaitForPress(&pack_popup->ReceiveBtn->object(), Finger::Upright);
    // WaitForPress doesn't click ReceiveBtn, so the pack is still closed. OpenBtn opens it just like ReceiveBtn.
    pack_popup->OpenBtn->Click();
  }
  while (!IsOpen(UI().cardPackOpenPopup) && !IsLastPressLongAgo()) co_await NextFrame{};
  if (!IsOpen(UI().cardPackOpenPopup)) {
    pack_popup->OnClick_Close();
    NextStep();
    co_return;
  }
  const Ref<Button> close = UI().cardPackOpenPopup->CloseBtn;
  FingerTouch->position = Vector3{0, -452, 0};  // on the card pack, which opens when it is touched
  FingerTouch->rotation = Vector3();
  FingerTouch->SetActive(true);
  while (!IsOpen(close)) co_await NextFrame{};
  UI().CardPackOpenCanvas->touchable = false;
  co_await GuidePress(close, Finger::Sideways);
  UI().CardPackOpenCanvas->touchable = true;
  co_await Seconds{1};
  NextStep();
}

Routine TutorialLobbyUI::TeachCardLevels(Ref<NewCardInfoPopup> info) {
  co_await TouchCheckTweenerWait(Type("Tutorial_Info0031"));
  co_await GuidePress(info->LevelupOnBtn, Finger::Sideways);
  while (!IsOpen(UI().cardLevelUpUI) && !IsLastPressLongAgo()) co_await NextFrame{};
  if (IsOpen(UI().cardLevelUpUI)) co_await GuidePress(UI().cardLevelUpUI->CloseBtn, Finger::Sideways);
  while (!IsOpen(NolloLevelUpPopup::GetPopup()) && !IsLastPressLongAgo()) co_await NextFrame{};
  if (const Ref<NolloLevelUpPopup> popup = NolloLevelUpPopup::GetPopup(); IsOpen(popup)) {
    co_await Seconds{3};
    const Ref ok = popup->object().Find("Card/Ok");
    PointAt(ok ? *ok : popup->object(), Finger::Upright);
    co_await TouchCheckTweener(nullptr);
    popup->Close();
    HideGuidance();
  }
  co_await Seconds{0.5f};
}

Routine TutorialLobbyUI::TeachStarsAndRoles(Ref<NewCardInfoPopup> info) {
  PlaceSpeechBox(BoxPlace::Bottom);
  ShowFrame(info->StarUpBtn->object());
  co_await SayLines({80});
  co_await GuidePress(info->StarUpBtn, Finger::Upright);
  ShowFrame(*info->TutorialObj);
  co_await SayLines({81, 82});
  co_await WaitForPress(info->TutorialObj, Finger::Upright);
  ShowFrame(info->Card_ClassType->object());
  co_await SayLines({83});
  HideGuidance();
  co_await SayLines({84});
}

Routine TutorialLobbyUI::Step_2() {
  co_await SayLines({29});
  const Ref<LobbyDeckInfo> deck = UI().lobbyDeckInfo;
  const Ref<LobbyCard> card = deck->LobbyCardDic.at(Pipit);
  card->object().SetSiblingIndex(0);
  co_await GuidePress(Tab(PanelHolder::Deck), Finger::Sideways);
  co_await Seconds{1};
  co_await SayLines({30});
  co_await GuidePress(card->button, Finger::Mirrored, card->object().Find("Card/CardMask"));
  while (!deck->SelectObj->Shown()) co_await NextFrame{};
  co_await Seconds{0.5f};
  co_await GuidePress(deck->SelectObj->Find("InfoBtn")->Get<Button>(), Finger::Mirrored);
  while (!IsOpen(UI().cardInfoPopup)) co_await NextFrame{};
  co_await Seconds{0.5f};

  const Ref<NewCardInfoPopup> info = UI().cardInfoPopup.As<NewCardInfoPopup>();
  co_await TeachCardLevels(info);
  co_await TeachStarsAndRoles(info);
  co_await GuidePress(info->CloseBtn, Finger::Sideways);
  co_await Seconds{0.5f};
  NextStep();
}

Routine TutorialLobbyUI::Step_3() {
  PlaceSpeechBox(BoxPlace::Bottom);
  co_await SayLines({32, 33, 34});
  co_await GuidePress(UI().lobbyDeckInfo->MasteryBtn, Finger::Upright);
  while (!IsOpen(UI().MasteryUI)) co_await NextFrame{};
  co_await Seconds{1};
  co_await SayLines({35, 36, 37});
  co_await GuidePress(UI().MasteryUI->CloseBtn, Finger::Sideways);
  PlaceSpeechBox(BoxPlace::Top);
  co_await Seconds{1};
  co_await GuidePress(Tab(PanelHolder::Home), Finger::Sideways);
  co_await Seconds{1};
  NextStep();
}

Routine TutorialLobbyUI::Step_4() {
  co_await Seconds{1};
  co_await SayLines({38});
  User().SetTutorialStep(TutorialID::PVPEnd);  // marks the practice match as completed; the game skips it at present
  co_await TutorialEnd();
}

// Never runs at present, since Step_4 ends the tutorial instead of calling NextStep.
Routine TutorialLobbyUI::Step_5() {
  co_await Seconds{1};
  co_await SayFarewellAndEnablePages();
}
