#include "tests/journeys/tour.h"

#include <regex>

#include <fmt/format.h>

#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "engine/input.h"
#include "engine/scenes.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "lobby/profile_packets.h"
#include "progression/class_progress_page.h"
#include "progression/ranking_packets.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "shop/shop_product_slot.h"
#include "tests/journeys/player.h"
#include "tests/journeys/touchable_widgets.h"
#include "ui/ui_manager.h"

namespace tests {

// In the list of classes, the pages far from the player's own class stay empty until they scroll into view. ReadScreen
// ignores these pages, because their contents depend on earlier scrolling.
static bool IsOnDistantClassPage(const SceneObject& object) {
  const Ref page = object.GetInParent<ClassProgressPage>();
  return page && std::abs(std::int64_t{page->classNum} - User().m_iClass) > 2;
}

// Removes countdowns and dates, because these change by themselves.
static std::string WithoutTimes(const std::string& text) {
  static const std::regex times(" ?[0-9]+ ?(일|시간|분|초|d|h|m|s)|[0-9]{4}/[0-9]{2}/[0-9]{2}");
  return std::regex_replace(text, times, "");
}

Snapshot ReadScreen() {
  Snapshot contents;
  engine::Scenes::Active().EachInChildren<engine::Graphic>([&](engine::Graphic& graphic) {
    const Ref canvas = graphic.object().GetInParent<Canvas>();
    if (!graphic.shown() || !canvas || !canvas->enabled() || IsOnDistantClassPage(graphic.object())) return;
    const std::string path = PathOf(graphic.object());
    if (path.find("/Buttons/LevelUp/") != path.npos) return;  // this button alternates between two texts
    const auto* label = dynamic_cast<Label*>(&graphic);
    const auto* picture = dynamic_cast<Picture*>(&graphic);
    if (label) contents[path].insert(WithoutTimes(*label->text));
    if (picture) contents[path].insert(fmt::format("{} {:.2f}", *picture->sprite, *picture->fill));
  });
  return contents;
}

// Some tests compare the pages before and after a restart of the game. So this function resets everything that a
// restart resets: the marks of new cards and offers, the order of the cards, and the reminder to invite friends.
static void ResetTemporaryState() {
  for (const auto& [id, card] : User().CardDataDic) card->NewCard = false;
  for (const auto& [id, emoticon] : User().EmoticonDataDic) emoticon->IsNew = false;
  for (const auto& [id, avatar] : User().AvatarInfoDic) avatar->IsNew = false;
  UI().LobbyUIPanelHolder->SetVisibleClassLevelUPMark(false);
  UI().LobbyUIPanelHolder->NeedInviteReminder = false;
  ShopManager::Instance().ShopNewRedDot = false;
  while (UI().lobbyDeckInfo->sortOrder != DeckCardSort{}) UI().lobbyDeckInfo->OnClickSort();
  User().CollectionChanged();
  UI().lobbyDeckInfo->ClickDeck();  // deselects all cards
  RefreshDot(RedDotContentsType::All);
}

void OpenLobbyPage(int page) {
  UI().LobbyUIPanelHolder->OnClick(page, true);
  RunFrames(10);
}

void OpenCardPopup(int card_id) {
  OpenLobbyPage(PanelHolder::Deck);
  LobbyDeckInfo& editor = *UI().lobbyDeckInfo;
  editor.OnClickCard(editor.LobbyCardDic.at(card_id));
  editor.OnClickCardInfo();
}

void OpenCardPackPopup() {
  OpenLobbyPage(PanelHolder::Home);
  engine::Input::Tap(UI().LobbyUIPanelHolder->LobbyCardPackSlotList[0]->object());
}

void OpenOfferPopup(ShopProductGrop group) {
  OpenLobbyPage(PanelHolder::Shop);
  ShopPage& shop = *ShopManager::Instance().shopPage;
  SceneObject& product = shop.shopDic[group]->slotList[0]->object();
  shop.SetSelectUI(&product);
  RunFrames(5);
  engine::Input::Tap(product);
}

// The home page must come first. When the player returns to it from another page, the game updates it, and the tests
// could no longer notice that it had shown old contents.
const std::vector<Page>& Pages() {
  static const std::vector<Page> pages{
      {"home", [] { OpenLobbyPage(PanelHolder::Home); }},
      {"shop", [] { OpenLobbyPage(PanelHolder::Shop); }},
      {"emoticons", [] { UI().lobbyDeckInfo->ClickEmoticon(); }},
      {"avatars", [] { UI().lobbyDeckInfo->ClickNollo(); }},
      {"deck", [] { UI().lobbyDeckInfo->ClickDeck(); }},
      // The events, the maze and co-op are skipped until the player has seen the guides that explain these pages.
      {"events",
          [] {
    if (User().CheckTutorial(TutorialID::EventModeUIComplete)) OpenLobbyPage(PanelHolder::Events);
  }},
      {"maze",
          [] {
    if (User().CheckTutorial(TutorialID::MazeUIComplete)) UI().SetMazeUI(true);
  }},
      {"quests", [] { UI().ShowQuestUI(); }},
      {"guide", [] { UI().SetGuideMissionUI(); }},
      {"mail", [] { UI().SetMailUI(); }},
      {"classes", [] { UI().SetClassProgressUI(); }},
      {"pass", [] { UI().SetSeasonPassUI(); }},
      {"masteries", [] { UI().SetMasteryUI(); }},
      {"invitations", [] { UI().SetInviteFriendUI(); }},
      {"profile", [] { NetworkVeltrane::SendUserProfileLoad(User().AccountUID, 0); }},
      {"past battles", [] { NetworkVeltrane::SendBattleRecordLoad(); }},
      {"news", [] { UI().ShowGameNormalNewsUI(); }},
      {"co-op",
          [] {
    if (User().CheckTutorial(TutorialID::CoopUIComplete)) UI().SetCooperationUI(true);
  }},
  };
  return pages;
}

Snapshot VisitPages(Player& player) {
  static constexpr auto open_ranking = [] { NetworkVeltrane::SendLoadRanking(); };
  const auto read_page = [&player](void (*open)()) {
    open();
    player.WaitForAnswers();
    RunFrames(40, 0.05f);
    const Snapshot contents = ReadScreen();
    player.ReturnToLobby();
    return contents;
  };
  ResetTemporaryState();
  // If several pages have an object with the same path, `merge` keeps only the contents from the first of them.
  Snapshot all_contents;
  for (const Page& page : Pages()) all_contents.merge(read_page(page.open));
  // On the first visit of a day, the ranking may also announce the player's new rank. So it is read on a second visit.
  read_page(open_ranking);
  all_contents.merge(read_page(open_ranking));
  return all_contents;
}

std::vector<std::string> Differences(const Snapshot& before, const Snapshot& after) {
  std::vector<std::string> differences;
  const auto compare = [&](const std::string& path, const auto& old_contents, const auto& new_contents) {
    if (old_contents != new_contents)
      differences.push_back(
          fmt::format("{}: {} -> {}", path, fmt::join(old_contents, "; "), fmt::join(new_contents, "; ")));
  };
  for (const auto& [path, contents] : before)
    compare(path, contents, after.contains(path) ? after.at(path) : Snapshot::mapped_type());
  for (const auto& [path, contents] : after)
    if (!before.contains(path)) compare(path, Snapshot::mapped_type(), contents);
  return differences;
}

}  // namespace tests
