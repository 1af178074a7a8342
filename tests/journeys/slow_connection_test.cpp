// On a slow connection, each request must lead to the same account and screen as on a fast one, even if the player
// presses the same button again, leaves the page or is moved to another server before the answer arrives.
#include <filesystem>

#include <fmt/format.h>

#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "backend/game/account_store.h"
#include "engine/random.h"
#include "lobby/avatar_slot.h"
#include "lobby/deck_name_change_popup.h"
#include "lobby/game_option.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/nickname_change_popup.h"
#include "lobby/panel_holder.h"
#include "progression/class_progress_page.h"
#include "progression/class_progress_ui.h"
#include "progression/mastery.h"
#include "progression/quest_slot.h"
#include "progression/quest_ui.h"
#include "progression/quest_widgets.h"
#include "progression/season_pass_item.h"
#include "progression/season_pass_ui.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "tests/journeys/account_differences.h"
#include "tests/journeys/battle_journey.h"
#include "tests/journeys/tour.h"
#include "tests/slow_connection.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

using tests::RunFrames, tests::OpenCardPackPopup, tests::OpenCardPopup, tests::OpenLobbyPage, tests::OpenOfferPopup,
    tests::Snapshot;

namespace {

constexpr int Card = 1008000, Emoticon = 7000008, Avatar = 8000300;

LobbyDeckInfo& Editor() { return *UI().lobbyDeckInfo; }
QuestSlot& Quest() {
  UI().ShowQuestUI();
  return *UI().questUI->QuestSlotList[0];
}
// Names the widget "Marked", so that Player::Tap can find it by this name.
void MarkForTap(const Component& widget) { widget.object().name = "Marked"; }

// A request that the player sends by pressing a button.
constexpr struct Request {
  const char* description;
  void (*show_button)();
  const char* button;               // the button's path
  const char* order = "advance 0";  // sent to the game server before show_button is called; "advance 0" changes nothing
} Requests[] = {
    {"a coupon",
        [] {
  UI().ShowGameOptionUI(GameOptionTab::Auth);
  UI().GameOptionUI->ShowGameOptionPopup(GameOptionPopup::CouponInput);
  UI().GameOptionUI->CouponPopup_Input->Set("GIFT");
}, "GameOption/Coupon/Ok"},
    {"another name",
        [] {
  UI().ShowNickNameChangePopup();
  UI().NickNameChangePopup->NewNickNameInputField->Set("Marigold");
}, "NickNameChangePopup/Before/Card/Ok"},
    {"a deck's name",
        [] {
  OpenLobbyPage(PanelHolder::Deck);
  Editor().OnClickDeckNameChange();
  UI().DeckNameChangePopup->NewDeckNameInputField->Set("Hedgehogs");
}, "DeckNameChangePopup/Card/Ok"},
    {"another deck", [] { OpenLobbyPage(PanelHolder::Deck); }, "Pages/Deck/List/Content/Cards/Decks/3"},
    {"a card for the deck",
        [] {
  OpenLobbyPage(PanelHolder::Deck);
  Editor().OnClickUseCard(Editor().LobbyCardDic.at(Card));
}, "Pages/Deck/List/Content/Cards/Deck/Places/8"},
    {"a card's next level", [] { OpenCardPopup(Card); }, "NewCardInfoPopup/Card/Buttons/LevelUp"},
    {"another portrait", [] { OpenCardPopup(Card); }, "NewCardInfoPopup/Card/Head/Row/Face_Make"},
    {"an emoticon for battles",
        [] {
  OpenLobbyPage(PanelHolder::Deck);
  Editor().ClickEmoticon();
  Editor().OnClickUseEmoticon(Editor().LobbyEmoticonDic.at(Emoticon));
}, "Pages/Deck/List/Content/Emoticons/Used/4"},
    {"another avatar",
        [] {
  OpenLobbyPage(PanelHolder::Deck);
  Editor().ClickNollo();
  RunFrames(5);
  Editor().OnClickAvatar(Editor().LobbyAvatarDic.at(Avatar));
}, "Pages/Deck/List/Menu/UseAvatar"},
    {"gold", [] { OpenOfferPopup(ShopProductGrop::Gold); }, "ShopBuyPopup/Card/Buy"},
    {"a card pack of the shop", [] { OpenOfferPopup(ShopProductGrop::Cardpack); }, "ShopBuyCardPackPopup/Card/Buy"},
    {"an emoticon of the shop", [] { OpenOfferPopup(ShopProductGrop::Emoticon); }, "ShopBuyPopup/Card/Buy"},
    {"other offers",
        [] {
  OpenLobbyPage(PanelHolder::Shop);
  ShopManager::Instance().shopPage->BonusShopItem->OnClickRotation();
}, "ShopChangeListPopup/Card/Buttons/Pay"},
    {"a card pack begins to unlock", OpenCardPackPopup, "CardPackPopup/Card/Open"},
    {"the card pack is opened for an advert", OpenCardPackPopup, "CardPackPopup/Card/Now/Advert", "advance 2000"},
    {"a step of the guide", [] { UI().SetGuideMissionUI(); }, "GuideMissionSlot/Info/Take", "step"},
    {"another quest", [] { Quest().OnClickRefresh(); }, "QuestPopup/Card/Ok"},
    {"a quest's reward", [] { MarkForTap(*Quest().Icon); }, "Marked", "finish"},
    {"a mastery",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->MasteryIconList[0]->OnClickIcon();
}, "MasteryLevelUpPopup/Card/Levels/Use", "give 14 5"},
    {"another set of masteries", [] { UI().SetMasteryUI(); }, "MasteryUI/Presets/2"},
    {"the name of a set of masteries",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->OnClickMasteryDeckNameChange();
  UI().DeckNameChangePopup->NewDeckNameInputField->Set("Owls");
}, "DeckNameChangePopup/Card/Ok"},
    {"a reset of the masteries",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->OnClickReset();
}, "MasteryResetPopup/Card/Reset"},
    {"a tier's reward",
        [] {
  UI().SetSeasonPassUI();
  RunFrames(10);
  MarkForTap(*UI().seasonPassUI->itemList[0]->freeItem);
}, "Marked"},
    {"a class's reward",
        [] {
  UI().SetClassProgressUI();
  RunFrames(60);
  MarkForTap(*UI().classProgressUI->PageList[0]->list[0]);
}, "Marked", "give 21 100"},
};

// Most of these tests send all requests twice, first under usual and then under bad conditions. Both times, they begin
// with the same account, and the results must be the same.
struct SlowConnectionJourney : tests::Journey {
  enum class Impatience { PressesAgain, LeavesPage };
  // The keys are the requests' descriptions. The values are what the account contains after each request, and in some
  // tests also what the screen shows.
  using Results = std::map<std::string, Snapshot>;

  tests::SlowConnection connection{game_server, 1};
  const std::string accounts = folder.At("accounts"), initial_accounts = folder.At("initial_accounts");

  void SetUp() override {
    StartOnNewDevice();
    patch_server.SetGameServer(connection.Address());
    ASSERT_TRUE(player->EnterLobbyAsNewGuest());
    for (const char* gift : {"1 100000", "2 5000", "1008000 500", "7000008 1", "8000300 1", "9001000 1"})
      game_server.Order(std::string("give ") + gift);
    game_server.Order("coupon GIFT 1 100");
    ASSERT_TRUE(player->CloseRewards() && player->ReturnToLobby());
    game_server.Kill();
    std::filesystem::copy(accounts, initial_accounts, std::filesystem::copy_options::recursive);
  }
  // Restarts the server with the initial accounts, and then the game.
  bool ResetAccount() {
    game_server.Kill();
    std::filesystem::remove_all(accounts);
    std::filesystem::copy(initial_accounts, accounts, std::filesystem::copy_options::recursive);
    game_server.Start();
    return RestartToLobby() && player->CloseAutomaticPopups();
  }
  // Returns what the client knows of the account, and the differences from the server's account.
  Snapshot ReadAccount() const {
    Snapshot contents;
    for (const auto& [name, value] : tests::ClientAccountValues()) contents["account: " + name] = {value};
    const auto account = backend::AccountStore(accounts).Find(User().AccountUID);
    for (const std::string& difference : tests::Differences(*account)) contents["differences"].insert(difference);
    return contents;
  }
  Snapshot ReadAccountAndScreen() {
    EXPECT_TRUE(player->WaitForAnswers() && player->CloseRewards());
    if (player->program.Shows("NolloLevelUpPopup")) {  // announces the player's new level, on any screen
      player->program.Tap("NolloLevelUpPopup/Card/Ok");
      RunFrames(10);
    }
    Snapshot contents = tests::ReadScreen();
    const auto is_of_shop = [](const auto& entry) { return entry.first.find("/Pages/Shop/") != entry.first.npos; };
    // Removes the contents of the shop's page if the player can't see this page. ReadScreen returns them in any case.
    if (!UI().IsCurrentShowShopPage()) std::erase_if(contents, is_of_shop);
    contents.merge(ReadAccount());
    return contents;
  }
  Results SendRequests(Impatience impatience, const tests::Delay& delay) {
    Results results;
    for (const auto& [description, show_button, button, order] : Requests) {
      SCOPED_TRACE(description);
      game_server.Order("chance 1");  // a fixed seed for the server's random numbers
      game_server.Order(order);
      engine::Random::Seed(1);
      EXPECT_TRUE(player->WaitForAnswers());
      show_button();
      RunFrames(10);
      connection.delay = delay;
      EXPECT_TRUE(player->Tap(button));
      RunFrames(10, 0.04f);
      if (impatience == Impatience::LeavesPage) {
        EXPECT_TRUE(player->ReturnToLobby() && player->WaitForAnswers());
        // On a slow connection, new offers can arrive after the player has left the shop, and put a red dot on its tab.
        // Another visit to the shop removes the dot, so that the screen is the same as on a fast connection.
        OpenLobbyPage(PanelHolder::Shop);
        OpenLobbyPage(PanelHolder::Home);
      } else if (player->program.Shows(button)) {
        player->program.Tap(button);
      }
      results[description] = ReadAccountAndScreen();
      connection.delay = tests::NoDelay;
      EXPECT_TRUE(player->ReturnToLobby());
    }
    return results;
  }
  // Sends all requests. If `moves_player`, the server tells the client just before each request to move to a new
  // connection. This message is late, so the client still sends the request over the old connection, where the server
  // ignores it. So the client or the player must repeat the request.
  Results SendRequestsUntilDone(bool moves_player) {
    Results results;
    for (const auto& [description, show_button, button, order] : Requests) {
      SCOPED_TRACE(description);
      game_server.Order(order);
      const auto send_request = [&](bool moves) {
        game_server.Order("chance 1");  // a fixed seed for the server's random numbers
        engine::Random::Seed(1);
        EXPECT_TRUE(player->WaitForAnswers());
        show_button();
        RunFrames(10);
        connection.delay = moves ? tests::ConstantDelay : tests::NoDelay;
        if (moves) game_server.Order("move " + connection.Address());
        EXPECT_TRUE(player->Tap(button) && player->CloseRewards() && player->ReturnToLobby());
      };
      const auto old_values = tests::ClientAccountValues();
      send_request(moves_player);
      // The client repeats only some lost requests by itself. For the others, the player presses the button again.
      if (moves_player && tests::ClientAccountValues() == old_values) send_request(false);
      results[description] = ReadAccount();
    }
    return results;
  }
  static void Compare(const Results& expected, const Results& results) {
    for (const auto& [description, contents] : results) {
      const auto differences = tests::Differences(expected.at(description), contents);
      EXPECT_TRUE(differences.empty()) << description << "\n  " << fmt::format("{}", fmt::join(differences, "\n  "));
    }
  }
  void ExpectSameResultsOnSlowConnection(Impatience impatience) {
    ASSERT_TRUE(ResetAccount());
    const Results fast_results = SendRequests(impatience, tests::NoDelay);
    ASSERT_TRUE(ResetAccount());
    Compare(fast_results, SendRequests(impatience, tests::ConstantDelay));
  }
};

// The player gives up the same duel twice, the second time before the first request has reached the server.
TEST_F(SlowConnectionJourney, GivingUpTwiceLosesOneDuelAndLeadsToTheLobby) {
  game_server.Start();  // SetUp has stopped the server
  ASSERT_TRUE(RestartToLobby() && player->CloseAutomaticPopups());
  game_server.Order("give 21 500");  // 500 trophies, since a player without trophies can't lose any
  ASSERT_TRUE(player->CloseRewards() && player->CloseAutomaticPopups() && player->Tap("Battle/Duel"));
  ASSERT_TRUE(player->program.WaitUntil([this] { return player->program.Shows("Matching_NEW"); }));
  game_server.Order("match");
  ASSERT_TRUE(tests::RunUntil(tests::CanPlaceCards, 60, [this] { game_server.Order("advance 1"); }));
  connection.delay = tests::ConstantDelay;
  const double start = engine::Clock::real;
  for (int i = 0; i < 2; ++i) {
    // GiveupButton opens a question, but has no effect while an earlier question is still closing. So before the player
    // gives up for the second time, the test waits until the first question has closed.
    ASSERT_TRUE(player->program.WaitUntil([this] { return !player->program.Shows("CommonPopup"); }));
    ASSERT_TRUE(player->program.Shows("GiveupButton"));
    player->program.Tap("GiveupButton");
    ASSERT_TRUE(player->program.Shows("CommonPopup/btn_2_ok"));
    player->program.Tap("CommonPopup/btn_2_ok");
  }
  ASSERT_LT(engine::Clock::real - start, connection.delay.min)
      << "the second request must be sent before the first one reaches the server";
  ASSERT_TRUE(
      player->Tap("BattleResultPopup/Button/CloseBtn") && player->WaitForLobby() && player->CloseAutomaticPopups());
  const auto account = backend::AccountStore(accounts).Find(User().AccountUID);
  EXPECT_EQ(account->feats.history.size(), 1u);
  EXPECT_TRUE(tests::Differences(*account).empty()) << fmt::format("{}", fmt::join(tests::Differences(*account), ", "));
}

TEST_F(SlowConnectionJourney, ARequestThatIsSentTwiceTakesEffectOnce) {
  ExpectSameResultsOnSlowConnection(Impatience::PressesAgain);
}
TEST_F(SlowConnectionJourney, ARequestTakesEffectEvenIfThePlayerLeavesThePage) {
  ExpectSameResultsOnSlowConnection(Impatience::LeavesPage);
}

TEST_F(SlowConnectionJourney, ARequestDuringAMoveToAnotherServerTakesEffectOnce) {
  ASSERT_TRUE(ResetAccount());
  const Results usual_results = SendRequestsUntilDone(false);
  ASSERT_TRUE(ResetAccount());
  Compare(usual_results, SendRequestsUntilDone(true));
}

}  // namespace
