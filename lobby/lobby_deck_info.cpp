#include "lobby/lobby_deck_info.h"

#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "engine/format.h"
#include "lobby/avatar_slot.h"
#include "lobby/panel_holder.h"
#include "ui/scrolling.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyDeckInfo, Component) {
  FIELDS(PageObjs, PageOffObjs, PageOnObjs, PageBGObjs, SelectObj, InfoBtn, UseCardBtn, UseEmoticonBtn, UseAvatarBtn,
      InfoAvatarBtn, swipe, SwapCardPos)
  FIELDS(DeckCardTransforms, DeckListToggle, SwapArea, HaveCardList, NoneCardList, NoneCardTitle, CardSortText,
      AsendingArrow, DesendingArrow, MasteryIcon, MasteryPoint, CardCount, DeckNameText, MasteryBtn)
  FIELDS(EmoticonTransforms, HaveEmoticonCount, HaveEmoticonList, NoneEmoticonList, NoneEmoticonTitle, SwapEmoticonArea)
  FIELDS(AvatarBG, AvatarPrefabPos, HaveAvatarCount, HaveAvatarList, NoneAvatarList, NoneAvatarTitle)
  CALLS(ClickToggle, OnClickDeckToggleLock, ClickDeck, OnClickSort, UpdateUserDeckRecv, OnClickUseCard, OnClickCardInfo,
      OnClickDeckNameChange, OnClickMastery, OnReleasePage)
  CALLS(ClickEmoticon, OnClickUseEmoticon, ClickNollo, OnClickAvatarinfo, OnClickAvatarUse, ResetRelaseAvatar)
}

void LobbyDeckInfo::OnCreated() {
  UI().lobbyDeckInfo = this;
  CreateLobbyCard();
  InitializeToggleUI();
  CurrentToggle = User().CurDeckCardIndex;
  DeckListToggle[CurrentToggle]->SetQuietly(true);
  RefreshToggleTextColor(DeckListToggle[CurrentToggle]);
  ReleaseCard();
  SetLobbyCardPosition();
  ShowTab(CardTab);
  User().CollectionChanged.Add({this, [this] {
    // Each of these functions redraws its tab, unless the tab is hidden.
    UpdateLobbyCard();
    UpdateLobbyEmoticon();
    UpdateLobbyAvatar();
  }});
}

void LobbyDeckInfo::OnStart() {
  // Scrolls to the top again after LayoutTime, when the layout of the page is final.
  static constexpr float LayoutTime = 2;  // seconds
  CoroutineEx::StartWaitThenCallback(*this, LayoutTime, {this, [this] { SetScrollRefresh(); }});
}

void LobbyDeckInfo::ShowTab(Tab tab) {
  currentPage = tab;
  SetScrollRefresh();
  for (size_t i = 0; i < PageObjs.size(); ++i) {
    const bool is_shown = i == static_cast<size_t>(tab);
    PageObjs[i]->SetActive(is_shown);
    PageBGObjs[i]->SetActive(is_shown);
    PageOnObjs[i]->SetActive(is_shown);
    PageOffObjs[i]->SetActive(!is_shown);
  }
}

// Lets the player scroll the page by dragging a card or an emoticon. Does nothing between StartPlacing and StopPlacing,
// when dragging moves the item instead. `handler` is DragTarget::OnBeginDrag, OnDrag or OnEndDrag.
void LobbyDeckInfo::Scroll(
    void (engine::DragTarget::*handler)(const engine::PointerEvent&), const engine::PointerEvent& event) {
  engine::DragTarget& view = *swipe;
  if (swipe->enabled()) (view.*handler)(event);
}

void LobbyDeckInfo::SetScrollRefresh() { swipe->SetVerticalPosition(1); }

// ---- the menu beside the selected item ----

void LobbyDeckInfo::CloseMenuButton() {
  for (const Ref<Button>& button : {UseEmoticonBtn, UseCardBtn, InfoBtn, UseAvatarBtn, InfoAvatarBtn})
    button->SetObjectActive(false);
}

void LobbyDeckInfo::OpenMenu(Ref<SceneObject> anchor, std::initializer_list<Ref<Button>> buttons) {
  menu_target_ = anchor;
  for (const Ref<Button>& button : buttons) button->SetObjectActive(true);
  SelectObj->SetActive(true);
  MoveMenu();
}

void LobbyDeckInfo::MoveMenu() {
  if (menu_target_ && SelectObj->active()) engine::SetWorldPosition(*SelectObj, engine::WorldPosition(*menu_target_));
}

void LobbyDeckInfo::OnLateFrame() { MoveMenu(); }

void LobbyDeckInfo::SetScrollViewCardSelectContens() {
  if (SelectObj->active()) ScrollIntoView(*swipe, *SelectObj);
}

// ---- putting a card or an emoticon into a slot ----

void LobbyDeckInfo::StartPlacing(DeckItem& item) {
  SetScrollRefresh();
  SelectObj->SetActive(false);
  swipe->SetEnabled(false);
  item.object().SetParent(*SwapCardPos);
  engine::ResetPlacement(item.object());
  item.PossibleDrag = true;
}

void LobbyDeckInfo::StopPlacing(Ref<DeckItem> item) {
  SelectObj->SetActive(false);
  swipe->SetEnabled(true);
  if (item) item->PossibleDrag = false;
}

void LobbyDeckInfo::AnimatePlacedItem(DeckItem& item) {
  static constexpr float StartScale = 1.25f, Duration = 0.25f;
  item.object().scale = Vector3{StartScale, StartScale, 1};
  Motion::To(item.object(), &SceneObject::scale, {1, 1, 1}, Duration);
}

void LobbyDeckInfo::MoveToList(DeckItem& item, const Ref<SceneObject>& list) {
  if (item.PossibleDrag) return;  // the player is putting the item into a slot
  item.object().SetParent(*list);
  engine::ResetPlacement(item.object());
}

void LobbyDeckInfo::PlaySelectSound() {
  static constexpr int SelectSound = 100053;
  Sounds().PlaySound(SelectSound);
}

void LobbyDeckInfo::ClearNewFlag(bool& is_new) {
  if (std::exchange(is_new, false)) RefreshDot(RedDotContentsType::DeckPage);
}

std::string LobbyDeckInfo::CountText(int owned, size_t total) {
  return engine::Format(" <color=#0acdf1>{0}</color>/{1}", owned, total);
}
