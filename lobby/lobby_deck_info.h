#pragma once
#include <tsl/ordered_map.h>

#include "core/tween.h"
#include "engine/widgets.h"
#include "lobby/lobby_card.h"
#include "ui/swipe.h"

class AvatarSlot;
class LobbyEmoticon;

enum class DeckCardSort {
  CardGradeDessending,
  CardGradeAsending,
  CardLevelDessending,
  CardLevelAsending,
  CardClassDessending,
  CardClassAsending
};

// The deck editor: a page of the lobby with three tabs, for decks and cards, for emoticons, and for avatars. When the
// player exchanges a card, an emoticon or the avatar, the editor only sends a request. The handler of the server's
// answer changes the account, and redraws the editor.
class LobbyDeckInfo : public Component {
 public:
  // ---- the tabs (lobby_deck_info.cpp) ----
  enum Tab { CardTab, EmoticonTab, AvatarTab };

  // These four lists have one entry per Tab.
  List<Ref<SceneObject>> PageObjs;     // the tab's content
  List<Ref<SceneObject>> PageOffObjs;  // shown on the tab's button while another tab is open
  List<Ref<SceneObject>> PageOnObjs;   // shown on the tab's button while the tab is open
  List<Ref<SceneObject>> PageBGObjs;   // the tab's background
  int currentPage = -1;                // the Tab that is shown
  Ref<SceneObject> SelectObj;          // the menu for the selected card, emoticon or avatar
  Ref<Button> InfoBtn, UseCardBtn, UseEmoticonBtn, UseAvatarBtn, InfoAvatarBtn;
  Ref<Swipe> swipe;              // the scroll view that contains the tabs
  Ref<SceneObject> SwapCardPos;  // where a chosen card or emoticon lies until the player puts it into a slot

  void Scroll(void (engine::DragTarget::*handler)(const engine::PointerEvent&), const engine::PointerEvent& event);
  void SetScrollRefresh();                // scrolls to the top
  void SetScrollViewCardSelectContens();  // scrolls until the menu is visible
  void CloseMenuButton();
  static void AnimatePlacedItem(DeckItem& item);

  // ---- cards (lobby_deck_info_cards.cpp) ----
  tsl::ordered_map<int, Ref<LobbyCard>> LobbyCardDic;  // the collection: all cards that players can own, by id
  List<Ref<LobbyCard>> DeckCardList;                   // the slots of the current deck
  List<Ref<SceneObject>> DeckCardTransforms;           // the parent object of each card in DeckCardList
  List<Ref<TweenRotation>> DeckCardTransformTweens;    // make the slots wobble while the player chooses one
  List<Ref<Toggle>> DeckListToggle;                    // one per deck
  Ref<SceneObject> SwapArea;                           // shown while the player puts a card into the deck
  Ref<SceneObject> HaveCardList;                       // parent of the player's cards
  Ref<SceneObject> NoneCardList;                       // parent of all other cards
  Ref<SceneObject> NoneCardTitle;                      // heading of NoneCardList, hidden if that is empty
  int CurrentToggle = -1;                              // index of the current deck
  Ref<LobbyCard> CurSelectCard;
  Ref<LobbyCard> PointingDeckCard;  // the deck's card under the pointer; dropping CurSelectCard there replaces it
  DeckCardSort sortOrder{};
  Ref<Label> CardSortText;
  Ref<Picture> AsendingArrow, DesendingArrow;
  Ref<SceneObject> MasteryIcon;
  Ref<Label> MasteryPoint, CardCount, DeckNameText;
  Ref<Button> MasteryBtn;

  void CreateLobbyCard();
  void InitializeToggleUI();
  void UpdateToggle();  // locks or unlocks the deck that needs the season pass
  void RefreshToggleTextColor(Ref<Toggle> toggle);
  void ClickToggle(int deck);
  void OnClickDeckToggleLock();
  void ClickDeck();  // opens the tab for cards
  void OnClickSort();
  void SetLobbyCardPosition();  // sorts the collection, and shows the current deck
  void RefreshCard();
  void UpdateLobbyCard();
  void UpdateUserDeckRecv() { SetLobbyCardPosition(); }
  void OnClickCard(Ref<LobbyCard> card);
  void SelectCard(Ref<SceneObject> anchor);
  void OnClickUseCard() { OnClickUseCard(nullptr); }
  // Lets the player choose the card of the deck that `card` will replace. If `card` is null, uses the selected card.
  void OnClickUseCard(Ref<LobbyCard> card);
  void ReleaseCard();       // ends the selection, and requests the exchange that the player has chosen, if any
  void ResetReleaseCard();  // calls ReleaseCard, and redraws the deck and the collection
  bool IsCurSelectCardDrag() const { return CurSelectCard && CurSelectCard->IsDragging; }
  void OnClickCardInfo();
  void OnClickDeckNameChange();
  void OnClickMastery();
  void SetMasteryIcon();
  void RefreshCardDeckName();
  bool SwapAreaOBJ() const { return SwapArea->active(); }
  bool IsExchanging() const { return SwapAreaOBJ() || SwapEmoticonArea->active(); }
  // Clears the selection, and cancels an exchange that the player has begun. Called when the player touches SwapArea or
  // SwapEmoticonArea, presses the Escape key, or leaves the deck editor.
  void OnReleasePage();

  // ---- emoticons (lobby_deck_info_emoticons.cpp) ----
  tsl::ordered_map<int, Ref<LobbyEmoticon>> LobbyEmoticonDic;  // all emoticons that players can own, by id
  List<Ref<LobbyEmoticon>> UsedEmoticonList;                   // the six slots with the emoticons for battles
  List<Ref<SceneObject>> EmoticonTransforms;                   // the parent object of each emoticon in UsedEmoticonList
  Ref<LobbyEmoticon> CurSelectEmoticon;
  Ref<LobbyEmoticon> PointingEmoticon;  // the emoticon under the pointer; dropping CurSelectEmoticon there replaces it
  Ref<Label> HaveEmoticonCount;
  Ref<SceneObject> HaveEmoticonList;  // parent of the player's emoticons
  Ref<SceneObject> NoneEmoticonList;  // parent of all other emoticons
  Ref<SceneObject> NoneEmoticonTitle;
  Ref<SceneObject> SwapEmoticonArea;  // shown while the player puts an emoticon into a slot

  void ClickEmoticon();  // opens the tab for emoticons
  void SetEmoticonPage();
  void CreateLobbyEmoticon();
  void SetLobbyEmoticonPosition();
  void RefreshEmoticon();
  void UpdateLobbyEmoticon();
  void OnClickEmoticon(Ref<LobbyEmoticon> emoticon);
  void SelectEmotiocn(Ref<SceneObject> anchor);
  void OnClickUseEmoticon() { OnClickUseEmoticon(nullptr); }
  // Lets the player choose the slot for `emoticon`. If `emoticon` is null, uses the selected emoticon.
  void OnClickUseEmoticon(Ref<LobbyEmoticon> emoticon);
  void ReleaseEmoticon();      // ends the selection, and requests the exchange that the player has chosen, if any
  void ResetRelaseEmoticon();  // calls ReleaseEmoticon and SetLobbyEmoticonPosition

  // ---- avatars (lobby_deck_info_avatars.cpp) ----
  tsl::ordered_map<int, Ref<AvatarSlot>> LobbyAvatarDic;  // by avatar id
  Ref<AvatarSlot> CurSelectAvatar;
  Ref<AvatarSlot> CurAvatar;  // the avatar in use
  Ref<Picture> AvatarBG;
  Ref<SceneObject> AvatarPrefabPos, AvatarInstPrefab;
  Ref<Label> HaveAvatarCount;
  Ref<SceneObject> HaveAvatarList;  // parent of the player's avatars
  Ref<SceneObject> NoneAvatarList;  // parent of all other avatars
  Ref<SceneObject> NoneAvatarTitle;

  void ClickNollo();  // opens the tab for avatars
  void CreateLobbyAvatar();
  void AvatarChange(int id);
  void SetLobbyAvatarPosition();
  void RefreshAvatar();
  void UpdateLobbyAvatar();
  void OnClickAvatar(Ref<AvatarSlot> avatar);
  void SelectAvatar(Ref<SceneObject> anchor);
  void OnClickAvatarinfo();
  void OnClickAvatarUse();
  void ReleaseAvatar();      // ends the selection
  void ResetRelaseAvatar();  // calls ReleaseAvatar and SetLobbyAvatarPosition

  void OnCreated() override;
  void OnStart() override;
  void OnShown() override { SetMasteryIcon(); }
  void OnLateFrame() override;

 private:
  void ShowTab(Tab tab);
  void OpenMenu(Ref<SceneObject> anchor, std::initializer_list<Ref<Button>> buttons);
  void MoveMenu();
  void StartPlacing(DeckItem& item);     // moves the item to SwapCardPos, so that the player can put it into a slot
  void StopPlacing(Ref<DeckItem> item);  // lets drags scroll the page again, and hides the menu; `item` may be null
  static void PlaySelectSound();
  static void ClearNewFlag(bool& is_new);
  void ShowCollection();
  void ShowDeck();
  void RequestCardExchange(const CardDataInfo& chosen, const CardDataInfo& replaced) const;
  void RequestEmoticonExchange(int chosen, int replaced) const;
  static void MoveToList(DeckItem& item, const Ref<SceneObject>& list);
  static std::string CountText(int owned, size_t total);

  Ref<SceneObject> menu_target_;  // the menu is shown at this object, and moves with it
};
