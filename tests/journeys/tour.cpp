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

// The page of such a class is filled only when it scrolls into view.
static bool IsOfFarClass(const SceneObject& object) {
  const Ref page = object.GetInParent<ClassProgressPage>();
  return page && std::abs(std::int64_t{page->classNum} - User().m_iClass) > 2;
}

// Removes remaining times, which run down, and dates, because the stand-in server's news are always from the last days.
static std::string WithoutTimes(const std::string& text) {
  static const std::regex time("[0-9]+ ?(일|시간|분|초|d|h|m|s)|[0-9]{4}/[0-9]{2}/[0-9]{2}");
  return std::regex_replace(text, time, "");
}

Sight Look() {
  Sight sight;
  engine::Scenes::Active().EachInChildren<engine::Graphic>([&](engine::Graphic& one) {
    const Ref canvas = one.object().GetInParent<Canvas>();
    if (!one.shown() || !canvas || !canvas->enabled() || IsOfFarClass(one.object())) return;
    const std::string place = PathOf(one.object());
    if (place.find("/Buttons/LevelUp/") != place.npos) return;  // shows price and reward in turns
    const auto* label = dynamic_cast<Label*>(&one);
    const auto* picture = dynamic_cast<Picture*>(&one);
    if (label) sight[place].insert(WithoutTimes(*label->text));
    if (picture) sight[place].insert(fmt::format("{} {:.2f}", *picture->sprite, *picture->fill));
  });
  return sight;
}

// Resets what the game forgets at a restart: marks of new things, the order of the cards, and a reminder.
static void ForgetWhatIsNew() {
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

void Turn(int page) {
  UI().LobbyUIPanelHolder->OnClick(page, true);
  Frames(10);
}

void ShowCard(int id) {
  Turn(PanelHolder::Deck);
  LobbyDeckInfo& editor = *UI().lobbyDeckInfo;
  editor.OnClickCard(editor.LobbyCardDic.at(id));
  editor.OnClickCardInfo();
}

void ShowBag() {
  Turn(PanelHolder::Home);
  engine::Input::Tap(UI().LobbyUIPanelHolder->LobbyCardPackSlotList[0]->object());
}

void ShowOffer(ShopProductGrop group) {
  Turn(PanelHolder::Shop);
  ShopPage& shop = *ShopManager::Instance().shopPage;
  SceneObject& product = shop.shopDic[group]->slotList[0]->object();
  shop.SetSelectUI(&product);
  Frames(5);
  engine::Input::Tap(product);
}

// Home comes first, because each return from a page redraws it. Pages whose guide the player has not seen stay closed.
const std::vector<Page>& Pages() {
  static const std::vector<Page> all{{"home", [] { Turn(PanelHolder::Home); }},
      {"shop", [] { Turn(PanelHolder::Shop); }}, {"emoticons", [] { UI().lobbyDeckInfo->ClickEmoticon(); }},
      {"avatars", [] { UI().lobbyDeckInfo->ClickNollo(); }}, {"deck", [] { UI().lobbyDeckInfo->ClickDeck(); }},
      {"events",
          [] {
    if (User().CheckTutorial(TutorialID::EventModeUIComplete)) Turn(PanelHolder::Events);
  }},
      {"maze",
          [] {
    if (User().CheckTutorial(TutorialID::MazeUIComplete)) UI().SetMazeUI(true);
  }},
      {"quests", [] { UI().ShowQuestUI(); }}, {"guide", [] { UI().SetGuideMissionUI(); }},
      {"mail", [] { UI().SetMailUI(); }}, {"classes", [] { UI().SetClassProgressUI(); }},
      {"pass", [] { UI().SetSeasonPassUI(); }}, {"masteries", [] { UI().SetMasteryUI(); }},
      {"invitations", [] { UI().SetInviteFriendUI(); }},
      {"profile", [] { NetworkVeltrane::SendUserProfileLoad(User().AccountUID, 0); }},
      {"past battles", [] { NetworkVeltrane::SendBattleRecordLoad(); }}, {"news", [] { UI().ShowGameNormalNewsUI(); }},
      {"co-op", [] {
    if (User().CheckTutorial(TutorialID::CoopUIComplete)) UI().SetCooperationUI(true);
  }}};
  return all;
}

Sight Tour(Player& player) {
  static constexpr auto ranking = [] { NetworkVeltrane::SendLoadRanking(); };
  const auto see = [&player](void (*open)()) {
    open();
    player.ReceivesAnswers();
    Frames(40, 0.05f);
    const Sight sight = Look();
    player.GoesHome();
    return sight;
  };
  ForgetWhatIsNew();
  Sight all;
  for (const Page& page : Pages()) all.merge(see(page.open));
  see(ranking);  // the first look of a day also shows whether the player rose or fell
  all.merge(see(ranking));
  return all;
}

std::vector<std::string> Differences(const Sight& before, const Sight& now) {
  std::vector<std::string> differences;
  const auto compare = [&](const std::string& place, const auto& was, const auto& is) {
    if (was != is) differences.push_back(fmt::format("{}: {} -> {}", place, fmt::join(was, "; "), fmt::join(is, "; ")));
  };
  for (const auto& [place, was] : before)
    compare(place, was, now.contains(place) ? now.at(place) : Sight::mapped_type());
  for (const auto& [place, is] : now)
    if (!before.contains(place)) compare(place, Sight::mapped_type(), is);
  return differences;
}

}  // namespace tests
