// Takes pictures of all screens of the game, so that a person can look at them. The tests are disabled, because only
// tools/pictures runs them.
#include <filesystem>
#include <regex>

#include "account/card_data_info.h"
#include "account/invite_friend_info.h"
#include "battle_view/battle_record_ui.h"
#include "battle_view/soul_stone_object.h"
#include "core/system_language.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/window.h"
#include "lobby/avatar_slot.h"
#include "lobby/badge_icon.h"
#include "lobby/cooperation_ui.h"
#include "lobby/emoticon_menu.h"
#include "lobby/friendly_matching_popup.h"
#include "lobby/game_option.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/matching_packets.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/nickname_change_popup.h"
#include "lobby/nollo_level_up_popup.h"
#include "lobby/panel_holder.h"
#include "lobby/profile_packets.h"
#include "lobby/profile_popup.h"
#include "net/packet_handler.h"
#include "progression/class_level_up_popup.h"
#include "progression/class_progress_ui.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_manager.h"
#include "progression/event_mode_panel.h"
#include "progression/event_mode_ui.h"
#include "progression/invite_friend_ui.h"
#include "progression/mail_ui.h"
#include "progression/mastery.h"
#include "progression/mission_popups.h"
#include "progression/quest_slot.h"
#include "progression/quest_ui.h"
#include "progression/quest_widgets.h"
#include "progression/ranking_effect_popups.h"
#include "progression/ranking_ui.h"
#include "progression/season_open_popup.h"
#include "progression/season_pass_buy_popup.h"
#include "progression/season_pass_ui.h"
#include "progression/season_pass_unlock_popups.h"
#include "protocol/profile_generated.h"
#include "shop/card_pack_class_info_popup.h"
#include "shop/card_pack_open_popup.h"
#include "shop/mobile_ads_manager.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "shop/shop_manager.h"
#include "shop/shop_page.h"
#include "shop/shop_product_group_item.h"
#include "shop/shop_product_slot.h"
#include "tables/avatar_tables.h"
#include "tests/journeys/auto_player.h"
#include "tests/journeys/reproducible_run.h"
#include "tests/tutorial/tutorial_player.h"
#include "tutorial/tutorial_page.h"
#include "ui/item_icon.h"
#include "ui/popup_manager.h"
#include "ui/tooltip_manager.h"
#include "ui/ui_manager.h"

using engine::Device, engine::Input;

namespace {

const char* Setting(const char* variable, const char* default_value) {
  const char* value = std::getenv(variable);
  return value ? value : default_value;
}

struct Pictures : tests::BattleJourneyFixture {
  // A step on the way to a picture: the path of a widget to press, a number of seconds to wait, or a function to call.
  struct Step {
    Step(const char* widget) : run([=](Pictures& test) { EXPECT_TRUE(test.player->Tap(widget)) << widget; }) {}
    Step(double seconds) : run([=](Pictures& test) { test.Wait(seconds); }) {}
    template <std::invocable F>
    Step(F function) : run([=](Pictures&) { function(); }) {}
    std::function<void(Pictures&)> run;
  };
  // Pictures whose names begin with the same word, such as "news" and "news opened", are taken one after the other
  // without leaving the page. Before a picture whose name begins with another word, the test returns to the lobby's
  // home page.
  struct Picture {
    // Usually, the test waits for a second between the last step and the picture. If the name ends with "!", it doesn't
    // wait, because the screen soon changes.
    std::string name;
    std::vector<Step> steps;  // what to do before the picture is taken
  };

  const std::string output_folder = Setting("PICTURES", "pictures"), language = Setting("PICTURES_LANGUAGE", "KOREAN");
  // The names of all objects in the pictures. From these, tools/pictures finds the screens that have no picture.
  std::unordered_set<std::string> shown_names;
  std::string current_page;  // the first word of the last picture's name

  // Makes the game take the same course in each run, so that unchanged screens give the same pictures.
  std::optional<tests::ReproducibleRun> reproducible_run;

  Pictures() : tests::BattleJourneyFixture({"--order", "chance 1"}) {}  // a fixed seed for the server's random numbers
  void SetUp() override {
    int width = 0, height = 0, notch = 0, bar = 0;
    ASSERT_EQ(std::sscanf(Setting("PICTURES_SIZE", "1080x1920"), "%dx%d", &width, &height), 2);
    ASSERT_EQ(std::sscanf(Setting("PICTURES_SAFE_AREA", "0,0"), "%d,%d", &notch, &bar), 2);
    Device::notch = static_cast<float>(notch) / height;
    Device::bottom_bar = static_cast<float>(bar) / height;
    engine::Window::OpenInMemory(width, height);
    const std::map<std::string, SystemLanguage> languages = {
        {"KOREAN", SystemLanguage::Korean}, {"ENGLISH", SystemLanguage::English}};
    Device::language = static_cast<int>(languages.at(language));
    std::filesystem::create_directories(output_folder);
    setenv(tests::ControlPortVariable, std::to_string(game_server.control_port()).c_str(), 1);
    // Each frame waits until the second player's game has sent its requests and paused. So the requests arrive in the
    // same frame of each run.
    reproducible_run.emplace(game_server.control_port(), [this] {
      if (second_player) second_player->WaitForPause();
    });
    StartOnNewDevice();
  }
  void TearDown() override {
    std::ofstream(output_folder + "/screens", std::ios::app) << fmt::format("{}\n", fmt::join(shown_names, "\n"));
    engine::Window::Close();
    reproducible_run.reset();
  }

  // Runs the game at 30 frames per second. The server's clock doesn't advance by itself, so every 30th frame advances
  // it by a second.
  void Wait(double seconds) const {
    for (int frame = 0; frame < seconds * 30; ++frame) {
      if (frame % 30 == 29) game_server.Order("advance 1");
      engine::RunFrame(1 / 30.f);
    }
  }
  // Hides the version of the content and the size of the download. Otherwise, each change of the content would change
  // the pictures that show them.
  static void HideVersionAndSize() {
    static const std::regex changing_text("-[0-9a-f]{8}$|[0-9.]+mb");
    SceneObject::Root().EachInChildren<Label>([](Label& label) {
      if (std::regex_search(*label.text, changing_text))
        label.text = std::regex_replace(*label.text, changing_text, "…");
    });
  }
  void SavePicture(const std::string& name) {
    HideVersionAndSize();
    Wait(1 / 30.);
    tests::AddShownNames(SceneObject::Root(), shown_names);
    EXPECT_TRUE(engine::Window::Save(fmt::format("{}/{}.png", output_folder, name)));
  }
  void TakePictures(const std::vector<Picture>& pictures) {
    for (const auto& [name, steps] : pictures) {
      SCOPED_TRACE(name);
      const std::string page = name.substr(0, name.find(' '));
      if (!current_page.empty() && page != current_page) ReturnToHomePage();
      current_page = page;
      for (const Step& step : steps) step.run(*this);
      const bool is_urgent = name.ends_with('!');
      if (!is_urgent) Wait(1);
      SavePicture(is_urgent ? name.substr(0, name.size() - 1) : name);
    }
  }
  void ReturnToHomePage() {
    EXPECT_TRUE(player->CloseRewards() && player->ReturnToLobby());
    UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home, true);
    EXPECT_TRUE(player->CloseAutomaticPopups());
  }

  // ---- steps ----
  // Sends an order to the game server. `game_server --help` lists all orders. For example, "give 1 500" gives the
  // player 500 gold, and "sold 201" the season pass. Item 1 is gold, 2 jewels, 11 quest points, 13 points for the
  // season pass, and 21 trophies.
  Step Order(const std::string& order) {
    return [=, this] { game_server.Order(order); };
  }
  // Waits until a battle is open and `condition` holds.
  template <class F>
  Step WaitInBattle(F condition) {
    return [=, this] {
      EXPECT_TRUE(WaitUntil([&] { return BattleManager::Current() && Battle().battleUI && condition(); }, 1500));
    };
  }
  Step Scroll(const char* list, float position) {
    return [=, this] { player->program.Find(list)->Get<ScrollView>()->SetVerticalPosition(position); };
  }
  static Step OpenLobbyPage(int page) {
    return [=] { UI().LobbyUIPanelHolder->OnClick(page, true); };
  }
  // Skips the guide that some pages show when they are opened for the first time.
  Step SkipGuide() {
    return [this] { EXPECT_TRUE(tests::AutoPlayer{*player}.SkipGuide()); };
  }
  // Touches the lower edge of the screen, where no popup lies. This closes some popups.
  static void TouchScreenEdge() {
    Input::Press({500, 5});
    Input::Release({500, 5});
  }

  void ReachLobby() { ASSERT_TRUE(player->EnterLobbyAsNewGuest()); }
};

const char* const ConfirmButton = "CommonPopup/btn_2_ok";

PanelHolder& Lobby() { return *UI().LobbyUIPanelHolder; }

Ref<TutorialPage> ShownTutorialPage() {
  Ref<TutorialPage> shown_page;
  SceneObject::Root().EachInChildren<TutorialPage>([&](TutorialPage& page) {
    if (page.object().Shown()) shown_page = &page;
  });
  return shown_page;
}

TEST_F(Pictures, DISABLED_Newcomer) {
  game_server.Order("begin 0");  // makes new accounts begin with the tutorial
  TakePictures({
      {"start question",
          {[this] { player->program.WaitUntil([this] { return player->program.Shows("CommonPopup"); }); }}},
      {"start download!", {"CommonPopup/btn_1_ok", 0.5}},
      {"start", {[this] { EXPECT_TRUE(player->GetToStartPrompt()); }}},
      {"start sign in", {"TouchStartEventButton"}},
      {"start guest", {"GuestLoginBtn"}},
      {"start terms", {"GuestLoginNotice/Panel/Ok"}},
      {"start name", {"ServiceTermsPopup/Paper/AllAgree", "CreateNicknamePopup/All/Card/Name", 7}},
      {"start name typed", {[] { Input::Text("Willow"); }}},
      {"start name question", {"CreateNicknamePopup/All/Card/Ok"}},
      {"start loading!",
          {ConfirmButton, [this] { player->program.WaitUntil([] { return UI().LoadingUI->active(); }); }, 0.7}},
  });
  // Takes a picture of each text of the tutorial. If a finger appears beside the text and points at something, takes
  // another picture.
  std::set<std::string> pictured_texts;
  const auto is_tutorial_over = [] { return User().CheckTutorial(TutorialID::EndTutorial) && !UI().IsTutorial; };
  for (int tries = 0; tries < 1500 && !is_tutorial_over(); ++tries) {
    const Ref<TutorialPage> tutorial = ShownTutorialPage();
    if (tutorial && (tutorial->NolloBox->active() || tutorial->FingerTouch->active())) {
      std::string text;
      do {
        text = *tutorial->dec->text;
        Wait(0.3);
      } while (tutorial && text != *tutorial->dec->text);  // waits until the text is complete
      if (tutorial && pictured_texts.insert(fmt::format("{} {}", text, tutorial->FingerTouch->active())).second)
        SavePicture(fmt::format("lesson {:02}", pictured_texts.size()));
    }
    if (!tests::DoNextTutorialStep()) Wait(0.5);
  }
  EXPECT_TRUE(is_tutorial_over());
  TakePictures({
      {"lesson over", {}},
  });
}

TEST_F(Pictures, DISABLED_Lobby) {
  ASSERT_TRUE(player->GetToStartPrompt() && player->SignInAsGuest());
  const auto show_random_deck_popup = [](EventModeType type) {
    const auto info = std::make_shared<EventModeGameInfo>();
    info->EventMode_Type = type;
    for (const auto& row : TBL::EVENTMODEDATA_TABLE::RowsRef())
      if (row->ModeType == type) info->EventModeDataTB = row;
    return [=] { Lobby().ShowRandomDeckModePopup(true, info); };
  };
  TakePictures({
      {"attendance", {[this] { EXPECT_TRUE(player->WaitForLobby()); }, 2}},
      {"attendance stamp", {"AttendanceCheckUI/Touch"}},
      {"attendance next", {2}},
      {"home", {}},
      {"home menu", {"Sides/Menu"}},
      {"modes", {"Battle/Modes"}},
      {"modes random deck", {show_random_deck_popup(EventModeType::RandomDeckMode)}},
      {"modes mirror", {show_random_deck_popup(EventModeType::MirrorMode)}},
      {"soon", {"Tabs/Row/Next"}},
      {"friendly", {"Battle/Friendly"}},
      {"friendly room", {"FriendlyMatchingPopup/Select/Make", 1}},
      {"friendly number copied", {"FriendlyMatchingPopup/Create/Copy"}},
      {"friendly to join", {"FriendlyMatchingPopup/Create/Cancel", 2, "FriendlyMatchingPopup/Select/Enter"}},
      {"friendly no such room",
          {[] { UI().friendlyMatchingPopup->inputField->Set("123456789"); }, "FriendlyMatchingPopup/Join/Enter"}},
      {"poster", {Order("poster"), 1, [] { UI().ShowGameImageNewsUI(); }}},
      {"news", {[] { UI().ShowGameNormalNewsUI(); }}},
      {"news opened", {"NormalNews"}},
      {"notice", {Order("notice 잉크 시장이 곧 열립니다. The ink market opens soon."), 2}},
      {"level up", {[] { NolloLevelUpPopup::ShowNolloLevelUpPopup(12, /*add_mastery_point=*/3); }}},
      {"rich home",
          {Order("sold 201"), Order("give 1 123456789"), Order("give 2 9876543"), Order("give 21 4821"),
              Order("give 9001000 1"), Order("give 9002000 1"), Order("give 9003000 1"), Order("bonus 1 5 7260"),
              [this] {
    User().UserName = "Scribblemaster16";
    Lobby().UpdateUserInfo();
    EXPECT_TRUE(player->CloseRewards() && player->CloseAutomaticPopups());
  }}},
      {"rich duel with full bags", {"Battle/DuelEvent/Duel"}},
      {"quit", {[] {
    Input::KeyDown(engine::Key::Escape);
    Input::KeyUp(engine::Key::Escape);
  }}},
      // Comes last, because it leads into a battle.
      {"matching", {"Battle/DuelEvent/Duel", ConfirmButton, 1}},
  });
}

TEST_F(Pictures, DISABLED_Collection) {
  using namespace NetworkVeltrane;
  ReachLobby();
  const auto editor = []() -> LobbyDeckInfo& { return *UI().lobbyDeckInfo; };
  // Returns a step that selects a card of this type that isn't in the deck. If `owned` is false, the step selects a
  // card that the player doesn't own.
  const auto select_card = [=](E_CARDTYPE type, bool owned = true) {
    return [=] {
      for (const auto& [id, card] : editor().LobbyCardDic) {
        const bool is_owned = !card->IsNonHaveCard;
        if (card->CardData->CardType == type && !card->IsDeck && is_owned == owned) {
          editor().OnClickCard(card);
          return;
        }
      }
      ADD_FAILURE() << "no such card";
    };
  };
  const auto open_card_popup = [=] { editor().OnClickCardInfo(); };
  const auto card_popup = [] { return UI().cardInfoPopup.As<NewCardInfoPopup>(); };
  const auto close_popup = [] { Popups().CloseLastPopup(); };
  const Step fill_collection = [=, this] {
    int i = 0;
    for (const auto& [id, card] : User().CardDataDic)
      if (++i % 3) game_server.Order(fmt::format("give {} {}", id, 1 + i * 3 % 50));
    for (const char* gift : {"1 200000", "2 5000", "7000008 1", "7000009 1", "8000200 1", "8000300 1"})
      game_server.Order(std::string("give ") + gift);
    EXPECT_TRUE(player->CloseRewards());
  };
  // Passes an invented profile to the client, as if the server had sent it.
  const auto show_veteran_profile = [] {
    List<int> deck, levels;
    for (const auto& [id, card] : User().CardDataDic)
      if (deck.size() < 8) {
        deck.push_back(id);
        levels.push_back(7);
      }
    std::vector<Record<UserBadgeInfo>> badges;
    for (const auto& row : TBL::BADGEDATA_TABLE::RowsRef())
      badges.emplace_back(row->BadgeID, badges.size() % 2 ? 12 : 0);
    const std::int64_t created_at = static_cast<std::int64_t>(Device::UnixTime()) - 86'400 * 200;  // 200 days ago
    PacketHandler::Instance().DoAction(Build<S2C_User_Profile_Load>({.NUAID = 5,
        .SNickname = "Scribblemaster16",
        .NAvatarID = 8000200,
        .NLevel = 37,
        .NTrophy = 5821,
        .NDeckList = deck,
        .NLevelList = levels,
        .TAccountCreateTime = created_at,
        .StCurrent = Record<UserSeasonInfo>(
            {.NSeasonID = 2, .NTrophyCount = 5821, .NBattleCount = 2500, .NBattleWinCount = 1200}),
        .StPrevious = Record<UserSeasonInfo>(
            {.NSeasonID = 1, .NTrophyCount = 4100, .NBattleCount = 2000, .NBattleWinCount = 1010}),
        .StUserPVPInfo = Record<UserPVPInfo>({.NBattleCount = 7331, .NBattleWinCount = 3300}),
        .StBadgeList = badges,
        .NMaxCoopRound = 23,
        .NCurRank = 5,
        .NPrevRank = 17,
        .NPrevTrophy = 4821,
        .NMaxAllRank = 3,
        .NMaxAllTrophy = 6100,
        .NCardCount = 38,
        .NTotalCardCount = 12'900,
        .NPreferCardID = deck[0],
        .NClass = 22,
        .SUID = "QM-1"}));
  };
  TakePictures({
      {"deck of a newcomer", {OpenLobbyPage(PanelHolder::Deck)}},
      {"deck", {fill_collection, close_popup}},
      {"deck further", {[=] { editor().swipe->SetVerticalPosition(0.5f); }}},
      {"deck last cards", {[=] { editor().swipe->SetVerticalPosition(0); }}},
      {"deck card selected", {[=] {
    editor().swipe->SetVerticalPosition(1);
    editor().OnClickCard(editor().DeckCardList[1]);
  }}},
      {"deck card to swap", {select_card(E_CARDTYPE::Character), 1, [=] { editor().OnClickUseCard(); }}},
      {"card", {OpenLobbyPage(PanelHolder::Deck), 1, select_card(E_CARDTYPE::Character), open_card_popup, 2}},
      {"card film", {[=, this] {
    player->program.WaitUntil(
        [=] { return card_popup()->Video->playing() && !card_popup()->cover->object().active(); });
  }, 1}},
      {"card with five stars", {[=] {
    for (int star = 0; star < 4; ++star) card_popup()->OnClickStarUP();
  }}},
      {"card as face", {"NewCardInfoPopup/Card/Head/Row/Face_Make"}},
      {"card support", {close_popup, 1, select_card(E_CARDTYPE::Support), open_card_popup}},
      {"card trap", {close_popup, 1, select_card(E_CARDTYPE::Trap), open_card_popup}},
      {"card util", {close_popup, 1, select_card(E_CARDTYPE::Util), open_card_popup}},
      {"card not owned", {close_popup, 1, select_card(E_CARDTYPE::Character, /*owned=*/false), open_card_popup}},
      {"card can level up", {close_popup, 1, Order("give 1008000 500"), [this] { EXPECT_TRUE(player->CloseRewards()); },
                                [=] {
    editor().OnClickCard(editor().LobbyCardDic.at(1008000));
    editor().OnClickCardInfo();
  }}},
      {"card levels up", {"NewCardInfoPopup/Card/Buttons/LevelUp"}},
      {"card level", {4}},
      {"card after it", {"CardLevelUpUI/Buttons/Close"}},
      {"emoticons", {OpenLobbyPage(PanelHolder::Deck), 1, "Pages/Deck/Tabs/Emoticons"}},
      {"emoticons swap", {[=] { editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(7000008)); }, 0.5,
                             [=] { editor().OnClickUseEmoticon(); }}},
      {"avatars", {OpenLobbyPage(PanelHolder::Deck), 1, "Pages/Deck/Tabs/Avatars"}},
      {"avatars selected", {[=] { editor().OnClickAvatar(editor().LobbyAvatarDic.at(8000300)); }}},
      {"avatars info", {"InfoAvatar", 1}},
      {"avatars poses", {"AvatarInfo/Pose"}},
      {"deckname",
          {OpenLobbyPage(PanelHolder::Deck), 1, "Pages/Deck/Tabs/Cards", [=] { editor().OnClickDeckNameChange(); }}},
      {"deckname refused", {"DeckNameChangePopup/Card/Ok"}},
      {"profile", {"Top/Face"}},
      {"profile middle", {Scroll("ProfilePopup/Card/L", 0.5f)}},
      {"profile end", {Scroll("ProfilePopup/Card/L", 0)}},
      {"profile name", {"ProfilePopup/Card/Rename"}},
      {"profile name refused", {[] { UI().NickNameChangePopup->NewNickNameInputField->Set("Moderator"); },
                                   "NickNameChangePopup/Before/Card/Ok"}},
      {"profile new name", {[] { UI().NickNameChangePopup->NewNickNameInputField->Set("Willowherb"); },
                               "NickNameChangePopup/Before/Card/Ok"}},
      {"others", {Order("crowd 30"), 1, [] { SendUserProfileLoad(User().AccountUID + 1, /*shard_id=*/0); }}},
      {"others best", {close_popup, 1, show_veteran_profile}},
      {"others best middle", {Scroll("ProfilePopup/Card/L", 0.5f)}},
      {"others best end", {Scroll("ProfilePopup/Card/L", 0)}},
      {"others badge", {[] { Input::Tap(UI().UserProfilePopup->badgeIconList[0]->object()); }}},
      {"shopfront", {OpenLobbyPage(PanelHolder::Shop), 1}},
      {"shopfront season pass", {[] { Input::Tap(*ShopManager::Instance().shopPage->seasonPassItem); }}},
      {"mastery", {[] { UI().SetMasteryUI(); }, 1}},
      {"mastery learned", {[] {
    for (int deck = 0; deck < 6; ++deck) User().GetMasteryDeckInfo(deck)->MasteryPoint = 12;
    for (const auto& [id, level, is_level_up] : {std::tuple{1, 3, false}, {2, 10, false}, {6, 1, true}})
      User().GetMasteryDeckInfo(0)->AddUserMasteryInfo(id, level, is_level_up);
    UI().MasteryUI->Refresh();
  }, 2}},
      {"mastery to learn", {[] { UI().MasteryUI->MasteryIconList[0]->OnClickIcon(); }}},
      {"mastery at its end", {close_popup, 1, [] { UI().MasteryUI->MasteryIconList[1]->OnClickIcon(); }}},
      {"mastery closed", {close_popup, 1, [] { UI().MasteryUI->MasteryIconList[8]->OnClickIcon(); }}},
      {"mastery reset", {close_popup, 1, "MasteryUI/Reset"}},
      {"mastery name", {close_popup, 1, "MasteryUI/Name/Rename"}},
      {"mastery deck closed", {close_popup, 1, [] { UI().MasteryUI->OnClickLockMasterDeck(); }}},
  });
}

TEST_F(Pictures, DISABLED_Shop) {
  ReachLobby();
  const auto shop_page = []() -> ShopPage& { return *ShopManager::Instance().shopPage; };
  const auto tap_bag = [](int i) { return [=] { Input::Tap(Lobby().LobbyCardPackSlotList[i]->object()); }; };
  const auto close_popup = [] { Popups().CloseLastPopup(); };
  const auto touch_screen = [] {
    Input::Press({100, 1000});
    Input::Release({100, 1000});
  };
  const auto tap_offer = [=](ShopProductGrop group, int i) {
    return [=] {
      SceneObject& product = shop_page().shopDic[group]->slotList[i]->object();
      shop_page().SetSelectUI(&product);
      tests::RunFrames(5);
      Input::Tap(product);
    };
  };
  const auto suggest_shop = [](UserItemType type, bool is_missing) {
    return [=] { SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(type, is_missing, nullptr); };
  };
  const auto open_bag = [] {
    std::map<int, int> card_of_rating;
    for (const auto& [id, info] : User().CardDataDic) card_of_rating.try_emplace(info->CardRating, id);
    List<UserItemInfo> contents = {{1, 12345}, {card_of_rating[1], 3}, {card_of_rating[4], 1}, {card_of_rating[2], 12},
        {7000007, 1}, {card_of_rating[3], 1}};
    contents[1].AddCountOverRewardInfo(1, 250);  // the player has enough copies of this card, and gets 250 gold instead
    UI().SetCardPackOpenUI(9014000, contents, nullptr);
  };
  TakePictures({
      {"bags", {Order("give 2 3000"), Order("give 9001000 1"), Order("give 9003000 1"),
                   [this] { EXPECT_TRUE(player->CloseRewards() && player->CloseAutomaticPopups()); }}},
      {"bags first", {tap_bag(0)}},
      {"bags one unpacks", {"CardPackPopup/Card/Open"}},
      {"bags another waits", {close_popup, 1, tap_bag(1)}},
      {"bags can be reserved",
          {close_popup, Order("sold 201"), 1,
              [this] { EXPECT_TRUE(player->CloseRewards() && player->CloseAutomaticPopups()); }, tap_bag(1)}},
      {"bags reserved", {"CardPackPopup/Card/Queue/Reserve"}},
      {"bags ready", {close_popup, Order("advance 9000"), [this] { EXPECT_TRUE(player->CloseRewards()); }}},
      {"bags to receive", {tap_bag(0)}},
      {"bags received", {"CardPackPopup/Card/Receive", 1}},
      {"opening", {open_bag, 1}},
      {"opening first", {touch_screen, 1}},
      {"opening second", {touch_screen, 1}},
      {"opening third", {touch_screen, 1}},
      {"opening summary", {[] { UI().cardPackOpenPopup->OnClickSkip(); }, 4}},
      {"shop", {OpenLobbyPage(PanelHolder::Shop), 1}},
      {"shop 2", {[=] { shop_page().scrollRect->SetVerticalPosition(0.8f); }}},
      {"shop 3", {[=] { shop_page().scrollRect->SetVerticalPosition(0.6f); }}},
      {"shop 4", {[=] { shop_page().scrollRect->SetVerticalPosition(0.4f); }}},
      {"shop 5", {[=] { shop_page().scrollRect->SetVerticalPosition(0.2f); }}},
      {"shop 6", {[=] { shop_page().scrollRect->SetVerticalPosition(0); }}},
      {"shop gold", {tap_offer(ShopProductGrop::Gold, 0)}},
      {"shop bag", {close_popup, 1, tap_offer(ShopProductGrop::Cardpack, 0)}},
      {"shop rare bag", {close_popup, 1, tap_offer(ShopProductGrop::Cardpack, 4)}},
      {"shop emoticon", {close_popup, 1, tap_offer(ShopProductGrop::Emoticon, 0)}},
      {"shop jewels", {close_popup, 1, tap_offer(ShopProductGrop::Cash, 0)}},
      {"shop other offers", {close_popup, 1, [=] { shop_page().BonusShopItem->OnClickRotation(); }}},
      {"shop no other offers", {close_popup, 1,
                                   [=] {
    shop_page().BonusShopItem->Rotate = 3;
    shop_page().BonusShopItem->OnClickRotation();
  }}},
      {"shop bags of a class", {close_popup, 1, [] { CardPackClassInfoPopup::ShowCardPackClassInfoPopup(); }}},
      {"shop bag contents", {"CardPackClassInfoPopup/Card/Packs/4"}},
      {"too few jewels", {suggest_shop(UserItemType::Cash, true)}},
      {"too little gold", {close_popup, 1, suggest_shop(UserItemType::Gold, true)}},
      {"too early for the pass", {close_popup, 1, suggest_shop(UserItemType::SeasonPassTicket, true)}},
      {"more gold", {suggest_shop(UserItemType::Gold, false)}},
      {"bought gold",
          {OpenLobbyPage(PanelHolder::Shop), 1, tap_offer(ShopProductGrop::Gold, 0), 1, "ShopBuyPopup/Card/Buy"}},
  });
}

TEST_F(Pictures, DISABLED_Modes) {
  game_server.Order("event 1 0 90000");  // starts the trial now
  game_server.Order("event 4 90 3000");  // starts the mirror mode in 90 seconds
  ReachLobby();
  const auto close_popup = [] { Popups().CloseLastPopup(); };
  // Returns a step that calls `change` to change the player's data, and then updates the maze's page.
  const auto change_maze = [](auto change) {
    return [=] {
      change();
      UI().MazeUI->SetMazePage(User().MazeThemeID);
      UI().MazeUI->SelectFirstSlot();
    };
  };
  // Returns a step that calls `press` with the first quest whose state is in `states`.
  const auto press_quest = [](auto press, std::initializer_list<QuestSlot::openType> states) {
    return [=, states = std::set(states)] {
      for (const auto& slot : UI().questUI->QuestSlotList)
        if (states.contains(slot->type)) return press(*slot);
      ADD_FAILURE() << "no such quest";
    };
  };
  const auto tap_event = [](int event_mode_id) {
    return [=] { Input::Tap(UI().LobbyEventModePanel->GetEventModeItem(event_mode_id)->object()); };
  };
  TakePictures({
      {"quests", {"Sides/Quest"}},
      {"quests help", {"QuestUI/Card/Info"}},
      {"quests done", {TouchScreenEdge, Order("finish")}},
      {"quests reward", {[] { Input::Tap(UI().questUI->DailyRewardIcon[0]->object()); }, 1}},
      {"quests one taken", {"RewardUI/Close", 3, [] { Input::Tap(UI().questUI->QuestSlotList[0]->Icon->object()); }, 1,
                               "RewardUI/Close", 2}},
      {"quests add", {press_quest([](QuestSlot& slot) { slot.OnClick(); }, {QuestSlot::openType::ChangeQuest})}},
      {"quests change", {close_popup, 1,
                            press_quest([](QuestSlot& slot) { slot.OnClickRefresh(); },
                                {QuestSlot::openType::GetItem, QuestSlot::openType::Paly})}},
      {"quests bag is full", {close_popup, Order("give 11 95"), 1, [] { UI().questUI->RefreshQuestUI(); }}},
      {"maze guide", {"Battle/Modes", "Modes/Card/Maze", 2}},
      {"maze guide skipped", {"TutorialLobbyUI/SkipButton"}},
      {"maze", {"TutorialLobbyUI/Skip/Box/Ok", 1}},
      {"maze stage", {[] { Input::Tap(UI().MazeUI->list[0]->object()); }}},
      {"maze monster", {[] { Input::Tap(UI().MazeUI->list[0]->monsterImageList[0]->object()); }}},
      {"maze info", {TouchScreenEdge, 0.5, "MazeUI/Info"}},
      {"maze to another theme", {TouchScreenEdge, 0.5, "MazeUI/Change"}},
      {"maze on the way!", {ConfirmButton, 1.5}},
      {"maze other theme", {4}},
      {"maze advert", {"MazeUI/Change"}},
      {"maze next stage",
          {close_popup, 1,
              change_maze([] { User().UpdateUserMazeClearedInfo(User().MazeThemeID, User().MazeThemeID + 3); }), 1}},
      {"maze no tries", {change_maze([] { User().UpdateUserTicketItemCount(202, 0); }), 1}},
      {"coop", {"Battle/Modes", "Modes/Card/Coop", 2, SkipGuide(), 1}},
      {"coop bag", {[] {
    User().CurrentCooperationClearedRound = 14;
    User().CurrentTotalCooperationClearedRound = 13;
    User().CooperationClearedRoundChangeValue = 5;
    UI().CooperationModeUI->RefreshUI(true);
  }, 1}},
      {"coop bag contents", {[] { Input::Tap(UI().CooperationModeUI->ClearRoundRewardItem->object()); }}},
      {"coop info", {TouchScreenEdge, 0.5, "CooperationUI/Info"}},
      {"coop friendly", {TouchScreenEdge, 0.5, "CooperationUI/Ways/Friendly"}},
      {"coop matching", {close_popup, 1, "CooperationUI/Ways/Quick", 1}},
      {"events guide", {Order("crowd 12"), "Tabs/Row/Events", 2}},
      {"events", {SkipGuide(), 1}},
      {"events random deck", {tap_event(3)}},
      {"trial", {OpenLobbyPage(PanelHolder::Events), 1, tap_event(1), 2}},
      {"trial won", {[] {
    for (const auto& level : EventModeManager::Instance().GetEventModeInfo(1)->AIEventModeRewardInfos)
      level->GetReward = AIEventModeRewardInfo::Received;
    UI().LobbyAIEventModeUI->RefreshUI();
  }}},
      {"deathmatch", {OpenLobbyPage(PanelHolder::Events), 1, tap_event(2), 2}},
      {"deathmatch streak", {[] {
    EventModeManager::Instance().GetEventModeInfo(2)->DeathMatchWinCount = 6;
    UI().LobbyDeathMatchEventModeUI->RefreshUI();
  }}},
      {"deathmatch no tries", {[] { User().UpdateUserTicketItemCount(210, 0); }}},
  });
}

TEST_F(Pictures, DISABLED_Progress) {
  ReachLobby();
  const auto close_popup = [] { Popups().CloseLastPopup(); };
  const auto announce_season = [](bool joined) {
    return [=] {
      UI().SeasonOpenRecvData = std::make_shared<SeasonOpenData>(joined, /*PrevClassID=*/16, /*PrevTrophy=*/5300,
          /*NowClassID=*/14, /*NowTroph=*/4000, /*SeasonID=*/2, DateTime());
      UI().ShowSeasonOpenData();
    };
  };
  const auto show_options_popup = [](GameOptionPopup popup) {
    return [=] { UI().GameOptionUI->ShowGameOptionPopup(popup); };
  };
  TakePictures({
      {"mail",
          {Order("mail 1 500 A present for you"), Order("mail 9002000 1 A bag with a very long title that hardly fits"),
              Order("mail 0 0 Only words"), Order("mail 1008000 3 Cards"), 1, "Sides/Mail"}},
      {"mail opened", {[] { UI().mailUI->slotList[0]->OnClick(); }}},
      {"mail taken", {"MailBoxPopup/Card/Take"}},
      {"missions", {"Sides/Guide"}},
      {"missions step done", {Order("step"), 1}},
      {"missions done", {Order("step"), 0.5, Order("step"), 0.5, Order("step"), 1}},
      {"missions ahead", {"GuideMissionUI/Next"}},
      {"missions tip", {[] { GuideMissionPopup::ShowGuideMissionPopup("Picture/Help/1"); }}},
      {"missions clear", {close_popup, 1, [] { MissionClearPopup::ShowMissionClearPopup(); }}},
      {"home guide step done!", {[] {
    User().MissionAction = true;
    UI().LobbyUIPanelHolder->MissionAction();
  }, 1.5}},
      {"pass of a newcomer", {"Top/Pass"}},
      {"pass", {Order("sold 201"), Order("give 13 300"), Order("give 21 1500"), 1,
                   [this] {
    EXPECT_TRUE(player->CloseRewards());
    ReturnToHomePage();
  }, "Top/Pass"}},
      {"pass gold taken!", {[] {
    for (const int item : {1, 2})
      UI().PlayItemRewardActionEffect(
          {item, 50}, UI().seasonPassUI->GetRewardEffectPos(/*tier=*/1, /*is_pass_reward=*/true), nullptr);
  }, 1.5}},
      {"pass next tier", {4, "SeasonPassUI/Progress/Next"}},
      {"pass opened", {close_popup, 1, [] { SeasonPassLockedOpen::SeasonPassLockedOpenPopup(); }}},
      {"pass complete", {close_popup, 1, [] { SeasonPassUnLockCompletePopup::ShowSeasonPassUnLockCompletePopup(); }}},
      {"pass too dear", {close_popup, 1, [] { SeasonPassUnLockFailPopup::ShowSeasonPassUnLockFailPopup(); }}},
      {"pass to buy", {close_popup, 1, [] { SeasonPassBuyPopup::ShowSeasonPassBuyPopup(); }}},
      {"pass middle", {close_popup, 1, [] { UI().seasonPassUI->scrollrect->SetVerticalPosition(0.5f); }}},
      {"pass gold box", {Order("give 13 9000"), 1, [] { UI().seasonPassUI->scrollrect->SetVerticalPosition(0); }}},
      {"classes", {"Sides/Class", 1}},
      {"classes first", {[] { UI().classProgressUI->scrollrect->SetVerticalPosition(0); }}},
      {"classes season", {[] { UI().classProgressUI->scrollrect->SetVerticalPosition(0.7f); }}},
      {"classes last", {[] { UI().classProgressUI->scrollrect->SetVerticalPosition(1); }}},
      {"classes up", {[] { ClassLevelUpPopup::ShowClassLevelUpPopup(16); }}},
      {"ranking", {Order("crowd 150"), "Sides/Menu", "MenuList/Ranking", 2}},
      {"ranking first", {"RankingUI/Places/Ways/First"}},
      {"ranking up", {[] { RankingUpEffectPopup::ShowRankingUpEffectPopup(40, /*change_ranking=*/15); }}},
      {"ranking down",
          {close_popup, 1, [] { RankingDownEffectPopup::ShowRankingDownEffectPopup(60, /*change_ranking=*/-20); }}},
      {"ranking before", {close_popup, 1,
                             [] {
    User().PrevSeasonRankingList = User().CurSeasonRankingList;
    UI().rankingUI->OnClickPrevSeason();
  }}},
      {"invite", {"Sides/Menu", "MenuList/Invite"}},
      {"invite friends", {[] {
    auto& friends = User().InviteFriendInfoList;
    *friends[0] = {friends[0]->id, "Q2", true, "Marigold", 1008000, 3, 5, 0};
    *friends[1] = {friends[1]->id, "Q3", false, "Scribblemaster16", 1010000, 14, 6, 0};
    UI().inviteFriendUI->UpdateInviteFriend();
  }}},
      {"invite code", {[] { UI().inviteFriendUI->toggle[1]->Set(true); }}},
      {"invite code accepted",
          {[] { UI().inviteFriendUI->InviteNumberField->Type("q0001002"); }, "InviteFriendUI/Code/Card/Ok"}},
      {"season", {announce_season(false)}},
      {"newseason joined", {announce_season(true)}},
      {"options", {"Sides/Menu", "MenuList/Settings"}},
      {"options messages", {"GameOption/Card/PushTab"}},
      {"options account", {"GameOption/Card/AuthTab"}},
      {"options log out", {show_options_popup(GameOptionPopup::Logout)}},
      {"options change account", {show_options_popup(GameOptionPopup::ChangeSocial)}},
      {"options link account", {[] { UI().GameOptionUI->OnClickGoogleLogin(); }}},
      {"options leave", {show_options_popup(GameOptionPopup::Leave)}},
      {"options coupon", {show_options_popup(GameOptionPopup::CouponInput)}},
      {"options languages", {show_options_popup(GameOptionPopup::Language)}},
      {"options coupon used", {[] { UI().GameOptionUI->RecvCouponUseResult(0); }}},
      {"advert", {[] { MobileAdsManager::Instance().WatchAd(ADRequestType::Test, nullptr); }}},
      {"advert too early",
          {close_popup, 1, [] { MobileAdsManager::Instance().WatchAd(ADRequestType::Test, nullptr); }}},
  });
}

// Takes pictures of whole battles, in which auto-play places the cards.
struct BattlePictures : Pictures {
  void SetUp() override {
    Pictures::SetUp();
    ReachLobby();
  }
  // Replaces the first card of the hand with `card`, and holds `card` over the player's half of the field until
  // ReleaseCard.
  Step HoldCard(int card) {
    return [=, this] {
      Slot& slot = *FirstCardOfHand();
      if (!replaced_card) replaced_card = slot.m_CardInfo.m_iCardID;
      tests::PutCard(slot, card);
      const bool is_south = Network().BattleLocationType == BattleLocationType::South;
      const int cell_in_own_half = is_south ? 6 : 33;
      tests::DragAndHold(slot.object(), Battle().battleUI->UIWorldSlotList[cell_in_own_half]->object());
    };
  }
  Step ReleaseCard() {
    return [this] {
      TouchScreenEdge();  // ends the drag outside of the field, so that the card isn't placed
      tests::RunFrames(1, 0.02f);
      tests::PutCard(*FirstCardOfHand(), std::exchange(replaced_card, 0));
    };
  }
  static Ref<Slot> FirstCardOfHand() {
    return *std::ranges::find_if(
        Battle().battleUI->UISlotList, [](const Ref<Slot>& slot) { return slot->m_CardInfo.IsValid(); });
  }
  int replaced_card = 0;  // id of the card that HoldCard has replaced; 0 if there is none

  // Starts a battle with the step `begin`, and takes pictures of the rounds whose numbers are in `rounds`. Also takes
  // the pictures in `card_placement` before the first fight, and those in `last_fight` during the fight of the last of
  // these rounds.
  void TakeBattlePictures(const std::string& page, const Step& begin, const std::vector<Picture>& card_placement,
      const std::vector<int>& rounds, const std::vector<Picture>& last_fight = {}) {
    const auto shows_rivals = [] {
      const BattleUI& screen = *Battle().battleUI;
      return screen.IsPlayVersusEffect_PVE() || screen.IsPlayVersusEffect_PVP() || screen.IsPlayVersusEffect_COOP();
    };
    const auto announces_round = [] {
      return Battle().battleUI->IsPlayNormalRound() || Battle().battleUI->IsPlayBattleRound();
    };
    const auto announces_fight = [] { return Battle().battleUI->IsPlayRoundFightEffect(); };
    const auto is_fight_under_way = [] { return Battle().fBattlePlayTime > 3; };
    const auto announces_round_result = [] { return Battle().battleUI->IsPlayBattleRoundResultEffect(); };
    const auto shows_battle_result = [] { return bool(Battle().resultPopup); };

    std::vector<Picture> pictures;
    const auto add = [&](const std::string& name, const std::vector<Step>& steps) {
      pictures.push_back({page + " " + name, steps});
    };
    add("rivals!", {begin, WaitInBattle(shows_rivals), 1.3});
    add("set up", {WaitInBattle(tests::CanPlaceCards)});
    for (const auto& [name, steps] : card_placement) add(name, steps);
    add("plays by itself", {"AutoButton"});
    for (const int round : rounds) {
      const auto wait_in_round = [=, this](auto condition) {
        return WaitInBattle([=] { return Battle().m_iBattleRound >= round && condition(); });
      };
      const std::string round_name = fmt::format("round {} ", round);
      if (round > 1) {
        add(round_name + "begins!", {wait_in_round(announces_round), 0.6});
        add(round_name + "set up", {wait_in_round(tests::CanPlaceCards), 1});
      }
      add(round_name + "fight begins!", {wait_in_round(announces_fight), 0.5});
      add(round_name + "fight!", {wait_in_round(is_fight_under_way)});
      if (round == rounds.back())
        for (const auto& [name, steps] : last_fight) add(name, steps);
      add(round_name + "ends!", {wait_in_round(announces_round_result), 0.7});
      add(round_name + "blow!", {1.2});  // the winner's units attack the loser's soul stone
      add(round_name + "after the blow!", {0.8});
    }
    add("result", {WaitInBattle(shows_battle_result), 2});
    add("behind", {"BattleResultPopup/Button/CloseBtn", 7});  // the screen that appears when the result is closed
    TakePictures(pictures);
    // Keeps the next call of TakePictures from returning to the home page, which is already open after a duel.
    current_page.clear();
  }
};

TEST_F(BattlePictures, DISABLED_Duel) {
  const auto tooltip = [](int card, const List<TooltipCardSupportInfo>& supports) {
    return [=] {
      Battle().battleUI->ShowCardInfoTooltip(
          card, /*card_grade=*/3, /*card_level=*/4, supports, /*is_enemy=*/true, /*position_y=*/300, nullptr);
    };
  };
  TakeBattlePictures("duel", [this] { EXPECT_TRUE(GetMatchedWithComputer("Battle/Duel")); },
      {
          {"card placed", {[this] { PlaceUnit(); }}},
          {"charges", {[] {
    for (const auto& user : Battle().m_BattleUserInfo)
      Battle().UpdateSoulPoint(user, user->SoulPoint, user->SoulPoint, /*final_charge_point=*/2, /*from_uaid=*/0);
  }, 1.5}},
          {"fighter", {tooltip(tests::Fighter, {{2001000, 2, 1}, {2008000, 3, 1}, {2002000, 1, 1}})}},
          {"support", {tooltip(tests::Support, {})}},
          {"trap", {tooltip(tests::Trap, {})}},
          {"util", {tooltip(tests::Util, {})}},
          {"emoticons", {[] {
    Battle().battleUI->CloseCardInfoTooltip();
    Battle().battleUI->object().GetInChildren<EmoticonMenu>()->OnClickEmoticonMenuOpenToggle();
  }}},
          {"portrait", {[] {
    Battle().battleUI->CloseNolloMenuUI();
    Battle().battleUI->OnClickMyPortrait();
  }}},
          {"soul info", {[] {
    Battle().battleUI->CloseNolloMenuUI();
    Battle().battleUI->object().GetInChildren<SoulStoneInfoIcon>()->OnClick();
  }, 0.5}},
          {"gives up", {[] { TooltipManager::Instance().GetSoulStoneInfoTooltip()->Deactive(); }, "GiveupButton"}},
          {"record", {[] { Popups().CloseLastPopup(); }, 1, "RecordButton"}},
          {"goes on", {"RecordButton"}},
          {"unit held", {HoldCard(tests::OtherFighter)}},
          {"trap held", {ReleaseCard(), HoldCard(tests::Trap)}},
          {"countdown!", {ReleaseCard(), [] { Battle().battleUI->ShowRoundLimitTimeCountDown(); }, 0.5}},
      },
      {1, 2, 3},
      {
          {"damage dealt", {4, "RecordButton"}},
          {"damage taken", {"BattleRoundRecord/Mine/Card/Hit", "BattleRoundRecord/Group/Other/Card/Hit"}},
          {"fight goes on", {"RecordButton"}},
      });
  TakePictures({
      {"record", {"Sides/Menu", "MenuList/Record"}},
      {"record report", {[] { UI().battleRecordUI->OnClickReport(); }}},
  });
}

TEST_F(BattlePictures, DISABLED_Maze) {
  TakeBattlePictures("mazefight", [] {
    // Auto-play is only allowed in stages that were won before.
    User().UpdateUserMazeClearedInfo(/*maze_theme_id=*/100, 101);
    CreateBattleZone(BattleZoneType::PVE, 101);
  }, {}, {1, 5});
}

TEST_F(BattlePictures, DISABLED_Coop) {
  TakeBattlePictures("coopfight", [this] {
    EXPECT_TRUE(
        tests::AutoPlayer{*player}.OpenModePage("Coop", "CooperationUI") && player->Tap("CooperationUI/Ways/Quick"));
    Wait(3);
    game_server.Order("match");
  }, {}, {1, 2});
}

// Takes pictures of a duel from the north side of the field. The player who starts matchmaking first gets the south
// side, so the second player starts it before this test's own player.
TEST_F(BattlePictures, DISABLED_DuelFromNorthSide) {
  TakePictures({
      {"north set up", {[this] {
    EXPECT_TRUE(StartSecondPlayer(/*invited=*/false) && player->Tap("Battle/Duel") && WaitForCardPlacement());
  }}},
      {"north unit held", {HoldCard(tests::OtherFighter)}},
      {"north trap held", {ReleaseCard(), HoldCard(tests::Trap)}},
  });
}

TEST_F(BattlePictures, DISABLED_Friendly) {
  TakeBattlePictures("friendlyfight", [this] { EXPECT_TRUE(StartSecondPlayer(/*invited=*/true)); }, {}, {1});
}

}  // namespace
