// On a slow line, each request leads to the same account and the same screen as on a fast one, even if the player
// presses again or leaves the page before the answer comes. A move to another server loses nothing either.
#include <filesystem>

#include <fmt/format.h>

#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "backend/game/account_store.h"
#include "engine/input.h"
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
#include "tests/journeys/battle_journey.h"
#include "tests/journeys/books.h"
#include "tests/journeys/tour.h"
#include "tests/slow_line.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

using engine::Input, tests::Frames, tests::ShowBag, tests::ShowCard, tests::ShowOffer, tests::Sight, tests::Turn;

namespace {

constexpr int Card = 1008000, Emoticon = 7000008, Avatar = 8000300;

LobbyDeckInfo& Editor() { return *UI().lobbyDeckInfo; }
QuestSlot& Quest() {
  UI().ShowQuestUI();
  return *UI().questUI->QuestSlotList[0];
}
void Aim(const Component& widget) { widget.object().name = "Aim"; }  // for Tap, where many widgets share a name

// A request of the player: the way to its button, and the path of that button.
constexpr struct Request {
  const char* what;
  void (*begin)();
  const char* press;
  const char* order = "advance 0";  // for the game server, before the request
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
  Turn(PanelHolder::Deck);
  Editor().OnClickDeckNameChange();
  UI().DeckNameChangePopup->NewDeckNameInputField->Set("Hedgehogs");
}, "DeckNameChangePopup/Card/Ok"},
    {"another deck", [] { Turn(PanelHolder::Deck); }, "Pages/Deck/List/Content/Cards/Decks/3"},
    {"a card for the deck",
        [] {
  Turn(PanelHolder::Deck);
  Editor().OnClickUseCard(Editor().LobbyCardDic.at(Card));
}, "Pages/Deck/List/Content/Cards/Deck/Places/8"},
    {"a card's next level", [] { ShowCard(Card); }, "NewCardInfoPopup/Card/Buttons/LevelUp"},
    {"another face", [] { ShowCard(Card); }, "NewCardInfoPopup/Card/Head/Row/Face_Make"},
    {"an emoticon for battles",
        [] {
  Turn(PanelHolder::Deck);
  Editor().ClickEmoticon();
  Editor().OnClickUseEmoticon(Editor().LobbyEmoticonDic.at(Emoticon));
}, "Pages/Deck/List/Content/Emoticons/Used/4"},
    {"another avatar",
        [] {
  Turn(PanelHolder::Deck);
  Editor().ClickNollo();
  Frames(5);
  Editor().OnClickAvatar(Editor().LobbyAvatarDic.at(Avatar));
}, "Pages/Deck/List/Menu/UseAvatar"},
    {"gold", [] { ShowOffer(ShopProductGrop::Gold); }, "ShopBuyPopup/Card/Buy"},
    {"a bag of the shop", [] { ShowOffer(ShopProductGrop::Cardpack); }, "ShopBuyCardPackPopup/Card/Buy"},
    {"an emoticon of the shop", [] { ShowOffer(ShopProductGrop::Emoticon); }, "ShopBuyPopup/Card/Buy"},
    {"other offers",
        [] {
  Turn(PanelHolder::Shop);
  ShopManager::Instance().shopPage->BonusShopItem->OnClickRotation();
}, "ShopChangeListPopup/Card/Buttons/Pay"},
    {"a bag begins to unpack", ShowBag, "CardPackPopup/Card/Open"},
    {"it opens for an advert", ShowBag, "CardPackPopup/Card/Now/Advert", "advance 2000"},
    {"a step of the guide", [] { UI().SetGuideMissionUI(); }, "GuideMissionSlot/Info/Take", "step"},
    {"another quest", [] { Quest().OnClickRefresh(); }, "QuestPopup/Card/Ok"},
    {"a quest's reward", [] { Aim(*Quest().Icon); }, "Aim", "finish"},
    {"a mastery",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->MasteryIconList[0]->OnClickIcon();
}, "MasteryLevelUpPopup/Card/Levels/Use", "give 14 5"},
    {"another set of masteries", [] { UI().SetMasteryUI(); }, "MasteryUI/Presets/2"},
    {"its name",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->OnClickMasteryDeckNameChange();
  UI().DeckNameChangePopup->NewDeckNameInputField->Set("Owls");
}, "DeckNameChangePopup/Card/Ok"},
    {"no masteries",
        [] {
  UI().SetMasteryUI();
  UI().MasteryUI->OnClickReset();
}, "MasteryResetPopup/Card/Reset"},
    {"a tier's reward",
        [] {
  UI().SetSeasonPassUI();
  Frames(10);
  Aim(*UI().seasonPassUI->itemList[0]->freeItem);
}, "Aim"},
    {"a class's reward",
        [] {
  UI().SetClassProgressUI();
  Frames(60);
  Aim(*UI().classProgressUI->PageList[0]->list[0]);
}, "Aim", "give 21 100"},
};

// Does the same acts on a fast line and on a slow one, each time with the same account.
struct SlowLine : tests::Journey {
  enum class Patience { PressesAgain, Leaves };
  using Seen = std::map<std::string, Sight>;

  tests::SlowLine line{game, 1};
  const std::string accounts = folder.At("accounts"), saved = folder.At("saved");

  void SetUp() override {
    GetsDevice();
    patches.SetGameServer(line.Address());
    ASSERT_TRUE(player->GetsReady());
    for (const char* gift : {"1 100000", "2 5000", "1008000 500", "7000008 1", "8000300 1", "9001000 1"})
      game.Order(std::string("give ") + gift);
    game.Order("coupon GIFT 1 100");
    ASSERT_TRUE(player->ClosesRewards() && player->GoesHome());
    game.Kill();
    std::filesystem::copy(accounts, saved, std::filesystem::copy_options::recursive);
  }
  bool BeginsAnew() {
    game.Kill();
    std::filesystem::remove_all(accounts);
    std::filesystem::copy(saved, accounts, std::filesystem::copy_options::recursive);
    game.Start();
    return SignsInAgain() && player->ClosesFirstDayPopups();
  }
  // The account as the client shows it, and differences from the server's.
  Sight Account() const {
    Sight sight;
    for (const auto& [thing, count] : tests::ClientHoldings()) sight["he has " + thing] = {count};
    const auto account = backend::AccountStore(accounts).Find(User().AccountUID);
    for (const std::string& one : tests::Differences(*account)) sight["the server's books"].insert(one);
    return sight;
  }
  // The account and the screen.
  Sight Sees() {
    EXPECT_TRUE(player->ReceivesAnswers() && player->ClosesRewards());
    if (player->program.Shows("NolloLevelUpPopup"))  // may open on any screen
    {
      player->program.Tap("NolloLevelUpPopup/Card/Ok");
      Frames(10);
    }
    Sight sight = tests::Look();
    std::erase_if(sight, [](const auto& one) {
      return !UI().IsCurrentShowShopPage() && one.first.find("/Pages/Shop/") != one.first.npos;
    });
    sight.merge(Account());
    return sight;
  }
  Seen Asks(Patience patience, const tests::Delay& delay) {
    Seen seen;
    for (const auto& [what, begin, press, order] : Requests) {
      SCOPED_TRACE(what);
      game.Order("chance 1");
      game.Order(order);
      engine::Random::Seed(1);
      EXPECT_TRUE(player->ReceivesAnswers());
      begin();
      Frames(10);
      line.delay = delay;
      EXPECT_TRUE(player->Tap(press));
      Frames(10, 0.04f);
      if (patience == Patience::Leaves) {
        EXPECT_TRUE(player->GoesHome() && player->ReceivesAnswers());
        Turn(PanelHolder::Shop);
        Turn(PanelHolder::Home);  // removes the marks of new things
      } else if (player->program.Shows(press)) {
        player->program.Tap(press);
      }
      seen[what] = Sees();
      line.delay = tests::NoDelay;
      EXPECT_TRUE(player->GoesHome());
    }
    return seen;
  }
  // If `moved`, the request reaches a server that has just sent the player to another one, and ignores it. If this has
  // changed nothing, the player asks once more.
  Seen AsksUntilDone(bool moved) {
    Seen seen;
    for (const auto& [what, begin, press, order] : Requests) {
      SCOPED_TRACE(what);
      game.Order(order);
      const auto ask = [&](bool moves) {
        game.Order("chance 1");
        engine::Random::Seed(1);
        EXPECT_TRUE(player->ReceivesAnswers());
        begin();
        Frames(10);
        line.delay = moves ? tests::LongDelay : tests::NoDelay;
        if (moves) game.Order("move " + line.Address());
        EXPECT_TRUE(player->Tap(press) && player->ClosesRewards() && player->GoesHome());
      };
      const auto before = tests::ClientHoldings();
      ask(moved);
      if (moved && tests::ClientHoldings() == before) ask(false);
      seen[what] = Account();
    }
    return seen;
  }
  static void Compare(const Seen& expected, const Seen& seen) {
    for (const auto& [what, sight] : seen) {
      const auto differences = tests::Differences(expected.at(what), sight);
      EXPECT_TRUE(differences.empty()) << what << "\n  " << fmt::format("{}", fmt::join(differences, "\n  "));
    }
  }
  void EndsAlike(Patience patience) {
    ASSERT_TRUE(BeginsAnew());
    const Seen fast = Asks(patience, tests::NoDelay);
    ASSERT_TRUE(BeginsAnew());
    Compare(fast, Asks(patience, tests::LongDelay));
  }
};

// Gives up twice, before the server has heard of the first time.
TEST_F(SlowLine, WhoGivesUpIsBackInTheLobbyAndLosesOneDuel) {
  game.Start();
  ASSERT_TRUE(SignsInAgain() && player->ClosesFirstDayPopups());
  game.Order("give 21 500");  // trophies, so that a lost duel can take some
  ASSERT_TRUE(player->ClosesRewards() && player->ClosesFirstDayPopups() && player->Tap("Battle/Duel"));
  ASSERT_TRUE(player->program.Until([this] { return player->program.Shows("Matching_NEW"); }));
  game.Order("match");
  ASSERT_TRUE(tests::Passes(tests::PlacesCards, 60, [this] { game.Order("advance 1"); }));
  line.delay = tests::LongDelay;
  for (int i = 0; i < 2; ++i) {
    if (player->program.Shows("GiveupButton")) player->program.Tap("GiveupButton");
    Frames(5);
    if (player->program.Shows("CommonPopup/btn_2_ok")) player->program.Tap("CommonPopup/btn_2_ok");
  }
  ASSERT_TRUE(
      player->Tap("BattleResultPopup/Button/CloseBtn") && player->GetsToLobby() && player->ClosesFirstDayPopups());
  const auto account = backend::AccountStore(accounts).Find(User().AccountUID);
  EXPECT_EQ(account->feats.history.size(), 1u);
  EXPECT_TRUE(tests::Differences(*account).empty()) << fmt::format("{}", fmt::join(tests::Differences(*account), ", "));
}

TEST_F(SlowLine, WhoPressesAgainGetsItOnce) { EndsAlike(Patience::PressesAgain); }
TEST_F(SlowLine, WhoLeavesBeforeTheAnswerGetsItAllTheSame) { EndsAlike(Patience::Leaves); }

TEST_F(SlowLine, WhoIsMovedToAnotherServerGetsItOnce) {
  ASSERT_TRUE(BeginsAnew());
  const Seen usual = AsksUntilDone(false);
  ASSERT_TRUE(BeginsAnew());
  Compare(usual, AsksUntilDone(true));
}

}  // namespace
