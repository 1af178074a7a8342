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

// The deck editor: a page of the lobby with three tabs, for decks and cards, for emoticons, and for avatars. It doesn't
// change a deck itself, but sends a request. The server's answer then changes the account, and the page shows the
// account.
class LobbyDeckInfo : public Component {
 public:
  // ---- the tabs (lobby_deck_info.cpp) ----
  List<Ref<SceneObject>> PageObjs, PageOffObjs, PageOnObjs, PageBGObjs;  // one per tab
  int currentPage = -1;                                                  // the tab: 0 cards, 1 emoticons, 2 avatars
  Ref<SceneObject> SelectObj;  // menu for the selected card, emoticon or avatar
  Ref<Button> InfoBtn, UseCardBtn, UseEmoticonBtn, UseAvatarBtn, InfoAvatarBtn;
  Ref<Swipe> swipe;
  Ref<SceneObject> SwapCardPos;  // where a chosen card or emoticon waits to be placed

  void Scroll(void (engine::DragTarget::*step)(const engine::PointerEvent&), const engine::PointerEvent& event);
  void SetScrollRefresh();
  void SetScrollViewCardSelectContens();
  void CloseMenuButton();
  static void AnimatePlacedItem(DeckItem& item);

  // ---- cards (lobby_deck_info_cards.cpp) ----
  tsl::ordered_map<int, Ref<LobbyCard>> LobbyCardDic;
  List<Ref<LobbyCard>> DeckCardList;
  List<Ref<SceneObject>> DeckCardTransforms;
  List<Ref<TweenRotation>> DeckCardTransformTweens;
  List<Ref<Toggle>> DeckListToggle;
  Ref<SceneObject> SwapArea;
  Ref<SceneObject> HaveCardList, NoneCardList;
  int CurrentToggle = -1;
  Ref<LobbyCard> CurSelectCard, PointingDeckCard;
  DeckCardSort sortOrder{};
  Ref<Label> CardSortText;
  Ref<Picture> AsendingArrow, DesendingArrow;
  Ref<SceneObject> MasteryIcon;
  Ref<Label> MasteryPoint, CardCount, DeckNameText;
  Ref<Button> MasteryBtn;

  void CreateLobbyCard();
  void InitializeToggleUI();
  void UpdateToggle();
  void RefreshToggleTextColor(Ref<Toggle> toggle);
  void ClickToggle(int toggleIndex);
  void OnClickDeckToggleLock();
  void ClickDeck();
  void OnClickSort();
  void SetLobbyCardPosition();
  void RefreshCard();
  void UpdateLobbyCard();
  void UpdateUserDeckRecv() { SetLobbyCardPosition(); }
  void OnClickCard(Ref<LobbyCard> card);
  void SelectCard(Ref<SceneObject> anchor);
  void OnClickUseCard() { OnClickUseCard(nullptr); }
  void OnClickUseCard(Ref<LobbyCard> card);  // empty for the selected card
  void ReleaseCard();
  void ResetReleaseCard();
  bool IsCurSelectCardDrag() const { return CurSelectCard && CurSelectCard->IsDragging; }
  void OnClickCardInfo();
  void OnClickDeckNameChange();
  void OnClickMastery();
  void SetMasteryIcon();
  void RefreshCardDeckName();
  bool SwapAreaOBJ() const { return SwapArea->active(); }
  void OnReleasePage();  // called when the player presses beside all cards and emoticons

  // ---- emoticons (lobby_deck_info_emoticons.cpp) ----
  tsl::ordered_map<int, Ref<LobbyEmoticon>> LobbyEmoticonDic;
  List<Ref<LobbyEmoticon>> UsedEmoticonList;
  List<Ref<SceneObject>> EmoticonTransforms;
  Ref<LobbyEmoticon> CurSelectEmoticon, PointingEmoticon;
  Ref<Label> HaveEmoticonCount;
  Ref<SceneObject> HaveEmoticonList, NoneEmoticonList;
  Ref<SceneObject> SwapEmoticonArea;

  void ClickEmoticon();
  void SetEmoticonPage();
  void CreateLobbyEmoticon();
  void SetLobbyEmoticonPosition();
  void RefreshEmoticon();
  void UpdateLobbyEmoticon();
  void OnClickEmoticon(Ref<LobbyEmoticon> emoticon);
  void SelectEmotiocn(Ref<SceneObject> anchor);
  void OnClickUseEmoticon() { OnClickUseEmoticon(nullptr); }
  void OnClickUseEmoticon(Ref<LobbyEmoticon> emoticon);
  void ReleaseEmoticon();
  void ResetRelaseEmoticon();

  // ---- avatars (lobby_deck_info_avatars.cpp) ----
  tsl::ordered_map<int, Ref<AvatarSlot>> LobbyAvatarDic;
  Ref<AvatarSlot> CurSelectAvatar, CurAvatar;
  Ref<Picture> AvatarBG;
  Ref<SceneObject> AvatarPrefabPos, AvatarInstPrefab;
  Ref<Label> HaveAvatarCount;
  Ref<SceneObject> HaveAvatarList, NoneAvatarList;

  void ClickNollo();
  void CreateLobbyAvatar();
  void AvatarChange(int id);
  void SetLobbyAvatarPosition();
  void RefreshAvatar();
  void UpdateLobbyAvatar();
  void OnClickAvatar(Ref<AvatarSlot> avatar);
  void SelectAvatar(Ref<SceneObject> anchor);
  void OnClickAvatarinfo();
  void OnClickAvatarUse();
  void ReleaseAvatar();
  void ResetRelaseAvatar();

  void OnCreated() override;
  void OnStart() override;
  void OnShown() override { SetMasteryIcon(); }
  void OnLateFrame() override;

 private:
  void ShowPage(int page);
  void OpenMenu(Ref<SceneObject> anchor, std::initializer_list<Ref<Button>> buttons);
  void MoveMenu();
  void StartPlacing(DeckItem& item);     // moves the item to SwapCardPos, from where the player puts it into a slot
  void StopPlacing(Ref<DeckItem> item);  // also hides the menu; `item` may be empty
  static void PlaySelectSound();
  static void ClearNewMark(bool& is_new);
  void RequestCardExchange(const CardDataInfo& chosen, const CardDataInfo& replaced) const;
  void RequestEmoticonExchange(int chosen, int replaced) const;
  static void MoveToList(DeckItem& item, const Ref<SceneObject>& list);
  static std::string CountText(int owned, size_t total);

  Ref<SceneObject> menu_target_;  // the menu follows this object
};
