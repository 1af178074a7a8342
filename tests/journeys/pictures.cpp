// Takes pictures of all that the game shows, for tools/pictures. Each row has a name and the acts that lead to its
// picture. The first word of the name is the page: the first row of a page begins in the lobby, the others go on from
// the row before.
#include <filesystem>
#include <regex>

#include "account/card_data_info.h"
#include "account/invite_friend_info.h"
#include "battle_view/battle_record_ui.h"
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
#include "tests/journeys/person.h"
#include "tests/journeys/steady.h"
#include "tests/tutorial/pupil.h"
#include "tutorial/tutorial_page.h"
#include "ui/item_icon.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using engine::Device, engine::Input;

namespace {

const char* Setting(const char* name, const char* usual) {
  const char* given = std::getenv(name);
  return given ? given : usual;
}

struct Pictures : tests::BattleJourney {
  // A press on a widget, a wait of so many seconds, or a call of any function.
  struct Act {
    Act(const char* widget) : run([=](Pictures& all) { EXPECT_TRUE(all.player->Tap(widget)) << widget; }) {}
    Act(double seconds) : run([=](Pictures& all) { all.Wait(seconds); }) {}
    template <std::invocable F>
    Act(F act) : run([=](Pictures&) { act(); }) {}
    std::function<void(Pictures&)> run;
  };
  struct Picture {
    std::string name;
    std::vector<Act> way;
  };

  const std::string folder = Setting("PICTURES", "pictures"), language = Setting("PICTURES_LANGUAGE", "KOREAN");
  std::unordered_set<std::string> seen;  // Names of all objects in the pictures.
  std::string page;

  std::optional<tests::Steady> steady;  // so that unchanged screens give the same pictures

  Pictures() : tests::BattleJourney({"--order", "chance 1"}) {}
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
    std::filesystem::create_directories(folder);
    setenv(tests::Orders, std::to_string(game.control_port()).c_str(), 1);
    steady.emplace(game.control_port(), [this] {
      if (other) other->Waits();
    });
    GetsDevice();
  }
  void TearDown() override {
    std::ofstream(folder + "/screens", std::ios::app) << fmt::format("{}\n", fmt::join(seen, "\n"));
    engine::Window::Close();
    steady.reset();
  }

  void Wait(double seconds) const {
    for (int frame = 0; frame < seconds * 30; ++frame) {
      if (frame % 30 == 29) game.Order("advance 1");
      engine::RunFrame(1 / 30.f);
    }
  }
  // Hides texts that differ after any change of the content: the name of its version, and the size of the download.
  static void HideVersion() {
    static const std::regex changing("-[0-9a-f]{8}$|[0-9.]+mb");
    SceneObject::Root().EachInChildren<Label>([](Label& label) {
      if (std::regex_search(*label.text, changing)) label.text = std::regex_replace(*label.text, changing, "…");
    });
  }
  void Take(const std::string& name) {
    HideVersion();
    Wait(1 / 30.);
    tests::Recognize(SceneObject::Root(), seen);
    EXPECT_TRUE(engine::Window::Save(fmt::format("{}/{}.png", folder, name)));
  }
  void Take(const std::vector<Picture>& pictures) {
    for (const auto& [name, way] : pictures) {
      SCOPED_TRACE(name);
      const std::string next = name.substr(0, name.find(' '));
      if (!page.empty() && next != page) GoHome();
      page = next;
      for (const Act& act : way) act.run(*this);
      if (name.ends_with('!'))  // taken at once, because the screen passes quickly
        Take(name.substr(0, name.size() - 1));
      else {
        Wait(1);
        Take(name);
      }
    }
  }
  void GoHome() {
    EXPECT_TRUE(player->ClosesRewards() && player->GoesHome());
    UI().LobbyUIPanelHolder->OnClick(PanelHolder::Home, true);
    EXPECT_TRUE(player->ClosesFirstDayPopups());
  }

  // ---- acts ----
  Act Order(const std::string& order) {
    return [=, this] { game.Order(order); };
  }
  template <class F>
  Act When(F condition) {
    return [=, this] {
      EXPECT_TRUE(Until([&] { return BattleManager::Current() && Battle().battleUI && condition(); }, 1500));
    };
  }
  Act Scroll(const char* list, float to) {
    return [=, this] { player->program.Find(list)->Get<ScrollView>()->SetVertical(to); };
  }
  // Goes to another page of the lobby. Some pages show a guide the first time.
  static Act Turn(int to) {
    return [=] { UI().LobbyUIPanelHolder->OnClick(to, true); };
  }
  Act SkipGuide() {
    return [this] { EXPECT_TRUE(tests::Person{*player}.SkipsGuide()); };
  }
  static void TouchBeside() {
    Input::Press({500, 5});
    Input::Release({500, 5});
  }

  void GetReady() { ASSERT_TRUE(player->GetsReady()); }
};

const char* const Yes = "CommonPopup/btn_2_ok";

PanelHolder& Lobby() { return *UI().LobbyUIPanelHolder; }

TEST_F(Pictures, DISABLED_Newcomer) {
  game.Order("begin 0");
  Take(
      {{"start question", {[this] { player->program.Until([this] { return player->program.Shows("CommonPopup"); }); }}},
          {"start download!", {"CommonPopup/btn_1_ok", 0.5}},
          {"start", {[this] { EXPECT_TRUE(player->GetsToPrompt()); }}}, {"start sign in", {"TouchStartEventButton"}},
          {"start guest", {"GuestLoginBtn"}}, {"start terms", {"GuestLoginNotice/Panel/Ok"}},
          {"start name", {"ServiceTermsPopup/Paper/AllAgree", "CreateNicknamePopup/All/Card/Name", 7}},
          {"start name typed", {[] { Input::Text("Willow"); }}},
          {"start name question", {"CreateNicknamePopup/All/Card/Ok"}},
          {"start loading!", {Yes, [this] { player->program.Until([] { return UI().LoadingUI->active(); }); }, 0.7}}});
  // Takes a picture of each text of the tutorial, and of each place that it points at.
  std::set<std::string> heard;
  const auto free = [] { return User().CheckTutorial(TutorialID::EndTutorial) && !UI().IsTutorial; };
  for (int acts = 0; acts < 1500 && !free(); ++acts) {
    Ref<TutorialPage> teacher;
    SceneObject::Root().EachInChildren<TutorialPage>([&](TutorialPage& one) {
      if (one.object().Shown()) teacher = &one;
    });
    if (teacher && (teacher->NolloBox->active() || teacher->FingerTouch->active())) {
      std::string said;
      do {
        said = *teacher->dec->text;
        Wait(0.3);
      } while (teacher && said != *teacher->dec->text);
      if (teacher && heard.insert(fmt::format("{} {}", said, teacher->FingerTouch->active())).second)
        Take(fmt::format("lesson {:02}", heard.size()));
    }
    if (!tests::FollowsLesson()) Wait(0.5);
  }
  EXPECT_TRUE(free());
  Take({{"lesson over", {}}});
}

TEST_F(Pictures, DISABLED_Lobby) {
  ASSERT_TRUE(player->GetsToPrompt() && player->ChoosesGuest());
  const auto mode = [](EventModeType type) {
    const auto info = std::make_shared<EventModeGameInfo>();
    info->EventMode_Type = type;
    for (const auto& row : TBL::EVENTMODEDATA_TABLE::RowsRef())
      if (static_cast<int>(row->ModeType) == static_cast<int>(type)) info->EventModeDataTB = row;
    return [=] { Lobby().ShowRandomDeckModePopup(true, info); };
  };
  Take({{"attendance", {[this] { EXPECT_TRUE(player->GetsToLobby()); }, 2}},
      {"attendance stamp", {"AttendanceCheckUI/Touch"}}, {"attendance next", {2}}, {"home", {}},
      {"home menu", {"Sides/Menu"}}, {"modes", {"Battle/Modes"}},
      {"modes random deck", {mode(EventModeType::RandomDeckMode)}}, {"modes mirror", {mode(EventModeType::MirrorMode)}},
      {"soon", {"Tabs/Row/Next"}}, {"friendly", {"Battle/Friendly"}},
      {"friendly room", {"FriendlyMatchingPopup/Select/Make", 1}},
      {"friendly number copied", {"FriendlyMatchingPopup/Create/Copy"}},
      {"friendly to join", {"FriendlyMatchingPopup/Create/Cancel", 2, "FriendlyMatchingPopup/Select/Enter"}},
      {"friendly no such room",
          {[] { UI().friendlyMatchingPopup->inputField->Set("123456789"); }, "FriendlyMatchingPopup/Join/Enter"}},
      {"poster", {Order("poster"), 1, [] { UI().ShowGameImageNewsUI(); }}},
      {"news", {[] { UI().ShowGameNormalNewsUI(); }}}, {"news opened", {"NormalNews"}},
      {"notice", {Order("notice 잉크 시장이 곧 열립니다. The ink market opens soon."), 2}},
      {"level up", {[] { NolloLevelUpPopup::ShowNolloLevelUpPopup(12, 3); }}},
      {"rich home",
          {Order("sold 201"), Order("give 1 123456789"), Order("give 2 9876543"), Order("give 21 4821"),
              Order("give 9001000 1"), Order("give 9002000 1"), Order("give 9003000 1"), Order("bonus 1 5 7260"),
              [this] {
    User().UserName = "Scribblemaster16";
    Lobby().UpdateUserInfo();
    EXPECT_TRUE(player->ClosesRewards() && player->ClosesFirstDayPopups());
  }}},
      {"rich duel with full bags", {"Battle/DuelEvent/Duel"}}, {"quit", {[] {
    Input::KeyDown(engine::Key::Escape);
    Input::KeyUp(engine::Key::Escape);
  }}},
      {"matching", {"Battle/DuelEvent/Duel", Yes, 1}}});  // the last, since it leads into a battle
}

TEST_F(Pictures, DISABLED_Collection) {
  using namespace NetworkVeltrane;
  GetReady();
  const auto editor = []() -> LobbyDeckInfo& { return *UI().lobbyDeckInfo; };
  const auto select = [=](E_CARDTYPE type, bool owned) {
    return [=] {
      for (const auto& [id, card] : editor().LobbyCardDic)
        if (card->CardData->CardType == type && !card->IsDeck && card->IsNonHaveCard != owned)
          return editor().OnClickCard(card);
      ADD_FAILURE() << "no such card";
    };
  };
  const auto open = [=] { editor().OnClickCardInfo(); };
  const auto info = [] { return UI().cardInfoPopup.As<NewCardInfoPopup>(); };
  const auto close = [] { Popups().CloseLastPopup(); };
  const Act collect = [=, this] {
    int i = 0;
    for (const auto& [id, card] : User().CardDataDic)
      if (++i % 3) game.Order(fmt::format("give {} {}", id, 1 + i * 3 % 50));
    for (const char* gift : {"1 200000", "2 5000", "7000008 1", "7000009 1", "8000200 1", "8000300 1"})
      game.Order(std::string("give ") + gift);
    EXPECT_TRUE(player->ClosesRewards());
  };
  const auto veteran = [] {
    List<int> deck, levels;
    for (const auto& [id, card] : User().CardDataDic)
      if (deck.size() < 8) {
        deck.push_back(id);
        levels.push_back(7);
      }
    std::vector<Record<UserBadgeInfo>> badges;
    for (const auto& row : TBL::BADGEDATA_TABLE::RowsRef())
      badges.emplace_back(row->BadgeID, badges.size() % 2 ? 12 : 0);
    PacketHandler::Instance().DoAction(
        Build<S2C_User_Profile_Load>(5, "Scribblemaster16", 8000200, 37, 5821, deck, levels,
            static_cast<std::int64_t>(Device::UnixTime()) - 86'400 * 200, Record<UserSeasonInfo>(2, 5821, 2500, 1200),
            Record<UserSeasonInfo>(1, 4100, 2000, 1010), Record<UserPVPInfo>(0, 7331, 3300), nullptr, nullptr, badges,
            23, 5, 17, 4821, 3, 6100, 38, 12'900, deck[0], 22, "QM-1"));
  };
  Take({{"deck of a newcomer", {Turn(PanelHolder::Deck)}}, {"deck", {collect, close}},
      {"deck further", {[=] { editor().swipe->SetVertical(0.5f); }}},
      {"deck last cards", {[=] { editor().swipe->SetVertical(0); }}}, {"deck card selected", {[=] {
    editor().swipe->SetVertical(1);
    editor().OnClickCard(editor().DeckCardList[1]);
  }}},
      {"deck card to swap", {select(E_CARDTYPE::Character, true), 1, [=] { editor().OnClickUseCard(); }}},
      {"card", {Turn(PanelHolder::Deck), 1, select(E_CARDTYPE::Character, true), open, 2}}, {"card film", {[=, this] {
    player->program.Until([=] { return info()->Video->playing() && !info()->cover->object().active(); });
  }, 1}},
      {"card with five stars", {[=] {
    for (int star = 0; star < 4; ++star) info()->OnClickStarUP();
  }}},
      {"card as face", {"NewCardInfoPopup/Card/Head/Row/Face_Make"}},
      {"card support", {close, 1, select(E_CARDTYPE::Support, true), open}},
      {"card trap", {close, 1, select(E_CARDTYPE::Trap, true), open}},
      {"card util", {close, 1, select(E_CARDTYPE::Util, true), open}},
      {"card not owned", {close, 1, select(E_CARDTYPE::Character, false), open}},
      {"card can level up", {close, 1, Order("give 1008000 500"), [this] { EXPECT_TRUE(player->ClosesRewards()); },
                                [=] {
    editor().OnClickCard(editor().LobbyCardDic.at(1008000));
    editor().OnClickCardInfo();
  }}},
      {"card levels up", {"NewCardInfoPopup/Card/Buttons/LevelUp"}}, {"card level", {4}},
      {"card after it", {"CardLevelUpUI/Buttons/Close"}},
      {"emoticons", {Turn(PanelHolder::Deck), 1, "Pages/Deck/Tabs/Emoticons"}}, {"emoticons swap", {[=] {
    editor().OnClickEmoticon(editor().LobbyEmoticonDic.at(7000008));
  }, 0.5, [=] { editor().OnClickUseEmoticon(); }}},
      {"avatars", {Turn(PanelHolder::Deck), 1, "Pages/Deck/Tabs/Avatars"}},
      {"avatars selected", {[=] { editor().OnClickAvatar(editor().LobbyAvatarDic.at(8000300)); }}},
      {"avatars info", {"InfoAvatar", 1}}, {"avatars poses", {"AvatarInfo/Pose"}},
      {"deckname", {Turn(PanelHolder::Deck), 1, "Pages/Deck/Tabs/Cards", [=] { editor().OnClickDeckNameChange(); }}},
      {"deckname refused", {"DeckNameChangePopup/Card/Ok"}}, {"profile", {"Top/Face"}},
      {"profile middle", {Scroll("ProfilePopup/Card/L", 0.5f)}}, {"profile end", {Scroll("ProfilePopup/Card/L", 0)}},
      {"profile name", {"ProfilePopup/Card/Rename"}}, {"profile name refused", {[] {
    UI().NickNameChangePopup->NewNickNameInputField->Set("Moderator");
  }, "NickNameChangePopup/Before/Card/Ok"}},
      {"profile new name", {[] { UI().NickNameChangePopup->NewNickNameInputField->Set("Willowherb"); },
                               "NickNameChangePopup/Before/Card/Ok"}},
      {"others", {Order("crowd 30"), 1, [] { SendUserProfileLoad(User().AccountUID + 1, 0); }}},
      {"others best", {close, 1, veteran}}, {"others best middle", {Scroll("ProfilePopup/Card/L", 0.5f)}},
      {"others best end", {Scroll("ProfilePopup/Card/L", 0)}},
      {"others badge", {[] { Input::Tap(UI().UserProfilePopup->badgeIconList[0]->object()); }}},
      {"shopfront", {Turn(PanelHolder::Shop), 1}},
      {"shopfront season pass", {[] { Input::Tap(*ShopManager::Instance().shopPage->seasonPassItem); }}},
      {"mastery", {[] { UI().SetMasteryUI(); }, 1}}, {"mastery learned", {[] {
    for (int deck = 0; deck < 6; ++deck) User().GetMasteryDeckInfo(deck)->MasteryPoint = 12;
    for (const auto& [id, level, last] : {std::tuple{1, 3, false}, {2, 10, false}, {6, 1, true}})
      User().GetMasteryDeckInfo(0)->AddUserMasteryInfo(id, level, last);
    UI().MasteryUI->Refresh();
  }, 2}},
      {"mastery to learn", {[] { UI().MasteryUI->MasteryIconList[0]->OnClickIcon(); }}},
      {"mastery at its end", {close, 1, [] { UI().MasteryUI->MasteryIconList[1]->OnClickIcon(); }}},
      {"mastery closed", {close, 1, [] { UI().MasteryUI->MasteryIconList[8]->OnClickIcon(); }}},
      {"mastery reset", {close, 1, "MasteryUI/Reset"}}, {"mastery name", {close, 1, "MasteryUI/Name/Rename"}},
      {"mastery deck closed", {close, 1, [] { UI().MasteryUI->OnClickLockMasterDeck(); }}}});
}

TEST_F(Pictures, DISABLED_Shop) {
  GetReady();
  const auto page = []() -> ShopPage& { return *ShopManager::Instance().shopPage; };
  const auto slot = [](int i) { return [=] { Input::Tap(Lobby().LobbyCardPackSlotList[i]->object()); }; };
  const auto close = [] { Popups().CloseLastPopup(); };
  const auto touch = [] {
    Input::Press({100, 1000});
    Input::Release({100, 1000});
  };
  const auto offer = [=](ShopProductGrop group, int i) {
    return [=] {
      SceneObject& product = page().shopDic[group]->slotList[i]->object();
      page().SetSelectUI(&product);
      tests::Frames(5);
      Input::Tap(product);
    };
  };
  const auto go_for = [](UserItemType type, bool lack) {
    return [=] { SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(type, lack, nullptr); };
  };
  const auto opens = [] {
    std::map<int, int> card;  // one card of each rating
    for (const auto& [id, info] : User().CardDataDic) card.try_emplace(info->CardRating, id);
    List<UserItemInfo> contents = {{1, 12345}, {card[1], 3}, {card[4], 1}, {card[2], 12}, {7000007, 1}, {card[3], 1}};
    contents[1].AddCountOverRewardInfo(1, 250);
    UI().SetCardPackOpenUI(9014000, contents, nullptr);
  };
  Take({{"bags", {Order("give 2 3000"), Order("give 9001000 1"), Order("give 9003000 1"),
                     [this] { EXPECT_TRUE(player->ClosesRewards() && player->ClosesFirstDayPopups()); }}},
      {"bags first", {slot(0)}}, {"bags one unpacks", {"CardPackPopup/Card/Open"}},
      {"bags another waits", {close, 1, slot(1)}},
      {"bags can be reserved",
          {close, Order("sold 201"), 1,
              [this] { EXPECT_TRUE(player->ClosesRewards() && player->ClosesFirstDayPopups()); }, slot(1)}},
      {"bags reserved", {"CardPackPopup/Card/Queue/Reserve"}},
      {"bags ready", {close, Order("advance 9000"), [this] { EXPECT_TRUE(player->ClosesRewards()); }}},
      {"bags to receive", {slot(0)}}, {"bags received", {"CardPackPopup/Card/Receive", 1}}, {"opening", {opens, 1}},
      {"opening first", {touch, 1}}, {"opening second", {touch, 1}}, {"opening third", {touch, 1}},
      {"opening summary", {[] { UI().cardPackOpenPopup->OnClickSkip(); }, 4}}, {"shop", {Turn(PanelHolder::Shop), 1}},
      {"shop 2", {[=] { page().scrollRect->SetVertical(0.8f); }}},
      {"shop 3", {[=] { page().scrollRect->SetVertical(0.6f); }}},
      {"shop 4", {[=] { page().scrollRect->SetVertical(0.4f); }}},
      {"shop 5", {[=] { page().scrollRect->SetVertical(0.2f); }}},
      {"shop 6", {[=] { page().scrollRect->SetVertical(0); }}}, {"shop gold", {offer(ShopProductGrop::Gold, 0)}},
      {"shop bag", {close, 1, offer(ShopProductGrop::Cardpack, 0)}},
      {"shop rare bag", {close, 1, offer(ShopProductGrop::Cardpack, 4)}},
      {"shop emoticon", {close, 1, offer(ShopProductGrop::Emoticon, 0)}},
      {"shop jewels", {close, 1, offer(ShopProductGrop::Cash, 0)}},
      {"shop other offers", {close, 1, [=] { page().BonusShopItem->OnClickRotation(); }}},
      {"shop no other offers", {close, 1,
                                   [=] {
    page().BonusShopItem->Rotate = 3;
    page().BonusShopItem->OnClickRotation();
  }}},
      {"shop bags of a class", {close, 1, [] { CardPackClassInfoPopup::ShowCardPackClassInfoPopup(); }}},
      {"shop bag contents", {"CardPackClassInfoPopup/Card/Packs/4"}},
      {"too few jewels", {go_for(UserItemType::Cash, true)}},
      {"too little gold", {close, 1, go_for(UserItemType::Gold, true)}},
      {"too early for the pass", {close, 1, go_for(UserItemType::SeasonPassTicket, true)}},
      {"more gold", {go_for(UserItemType::Gold, false)}},
      {"bought gold", {Turn(PanelHolder::Shop), 1, offer(ShopProductGrop::Gold, 0), 1, "ShopBuyPopup/Card/Buy"}}});
}

TEST_F(Pictures, DISABLED_Modes) {
  game.Order("event 1 0 90000");
  game.Order("event 4 90 3000");
  GetReady();
  const auto close = [] { Popups().CloseLastPopup(); };
  const auto maze = [](auto change) {
    return [=] {
      change();
      UI().MazeUI->SetMazePage(User().MazeThemeID);
      UI().MazeUI->SelectFirstSlot();
    };
  };
  const auto quest = [](auto press, std::initializer_list<QuestSlot::openType> states) {
    return [=, states = std::set(states)] {
      for (const auto& slot : UI().questUI->QuestSlotList)
        if (states.contains(slot->type)) return press(*slot);
      ADD_FAILURE() << "no such quest";
    };
  };
  const auto event = [](int mode) {
    return [=] { Input::Tap(UI().LobbyEventModePanel->GetEventModeItem(mode)->object()); };
  };
  Take({{"quests", {"Sides/Quest"}}, {"quests help", {"QuestUI/Card/Info"}},
      {"quests done", {TouchBeside, Order("finish")}},
      {"quests reward", {[] { Input::Tap(UI().questUI->DailyRewardIcon[0]->object()); }, 1}},
      {"quests one taken", {"RewardUI/Close", 3, [] { Input::Tap(UI().questUI->QuestSlotList[0]->Icon->object()); }, 1,
                               "RewardUI/Close", 2}},
      {"quests add", {quest([](QuestSlot& slot) { slot.OnClick(); }, {QuestSlot::openType::ChangeQuest})}},
      {"quests change", {close, 1,
                            quest([](QuestSlot& slot) { slot.OnClickRefresh(); },
                                {QuestSlot::openType::GetItem, QuestSlot::openType::Paly})}},
      {"quests bag is full", {close, Order("give 11 95"), 1, [] { UI().questUI->RefreshQuestUI(); }}},
      {"maze guide", {"Battle/Modes", "Modes/Card/Maze", 2}}, {"maze guide skipped", {"TutorialLobbyUI/SkipButton"}},
      {"maze", {"TutorialLobbyUI/Skip/Box/Ok", 1}},
      {"maze stage", {[] { Input::Tap(UI().MazeUI->list[0]->object()); }}},
      {"maze monster", {[] { Input::Tap(UI().MazeUI->list[0]->monsterImageList[0]->object()); }}},
      {"maze info", {TouchBeside, 0.5, "MazeUI/Info"}}, {"maze to another theme", {TouchBeside, 0.5, "MazeUI/Change"}},
      {"maze on the way!", {Yes, 1.5}}, {"maze other theme", {4}}, {"maze advert", {"MazeUI/Change"}},
      {"maze next stage",
          {close, 1, maze([] { User().UpdateUserMazeClearedInfo(User().MazeThemeID, User().MazeThemeID + 3); }), 1}},
      {"maze no tries", {maze([] { User().UpdateUserTicketItemCount(202, 0); }), 1}},
      {"coop", {"Battle/Modes", "Modes/Card/Coop", 2, SkipGuide(), 1}}, {"coop bag", {[] {
    User().CurrentCooperationClearedRound = 14;
    User().CurrentTotalCooperationClearedRound = 13;
    User().CooperationClearedRoundChangeValue = 5;
    UI().CooperationModeUI->RefreshUI(true);
  }, 1}},
      {"coop bag contents", {[] { Input::Tap(UI().CooperationModeUI->ClearRoundRewardItem->object()); }}},
      {"coop info", {TouchBeside, 0.5, "CooperationUI/Info"}},
      {"coop friendly", {TouchBeside, 0.5, "CooperationUI/Ways/Friendly"}},
      {"coop matching", {close, 1, "CooperationUI/Ways/Quick", 1}},
      {"events guide", {Order("crowd 12"), "Tabs/Row/Events", 2}}, {"events", {SkipGuide(), 1}},
      {"events random deck", {event(3)}}, {"trial", {Turn(PanelHolder::Events), 1, event(1), 2}}, {"trial won", {[] {
    for (const auto& level : EventModeManager::Instance().GetEventModeInfo(1)->AIEventModeRewardInfos)
      level->GetReward = 2;
    UI().LobbyAIEventModeUI->RefreshUI();
  }}},
      {"deathmatch", {Turn(PanelHolder::Events), 1, event(2), 2}}, {"deathmatch streak", {[] {
    EventModeManager::Instance().GetEventModeInfo(2)->DeathMatchWinCount = 6;
    UI().LobbyDeathMatchEventModeUI->RefreshUI();
  }}},
      {"deathmatch no tries", {[] { User().UpdateUserTicketItemCount(210, 0); }}}});
}

TEST_F(Pictures, DISABLED_Progress) {
  GetReady();
  const auto close = [] { Popups().CloseLastPopup(); };
  const auto season = [](bool joined) {
    return [=] {
      UI().SeasonOpenRecvData = std::make_shared<SeasonOpenData>(joined, 16, 5300, 14, 4000, 2, DateTime());
      UI().ShowSeasonOpenData();
    };
  };
  const auto panel = [](GameOptionPopup which) { return [=] { UI().GameOptionUI->ShowGameOptionPopup(which); }; };
  Take({{"mail", {Order("mail 1 500 A present for you"),
                     Order("mail 9002000 1 A bag with a very long title that hardly fits"),
                     Order("mail 0 0 Only words"), Order("mail 1008000 3 Cards"), 1, "Sides/Mail"}},
      {"mail opened", {[] { UI().mailUI->slotList[0]->OnClick(); }}}, {"mail taken", {"MailBoxPopup/Card/Take"}},
      {"missions", {"Sides/Guide"}}, {"missions step done", {Order("step"), 1}},
      {"missions done", {Order("step"), 0.5, Order("step"), 0.5, Order("step"), 1}},
      {"missions ahead", {"GuideMissionUI/Next"}},
      {"missions tip", {[] { GuideMissionPopup::ShowGuideMissionPopup("Picture/Help/1"); }}},
      {"missions clear", {close, 1, [] { MissionClearPopup::ShowMissionClearPopup(); }}},
      {"home guide step done!", {[] {
    User().MissionAction = true;
    UI().LobbyUIPanelHolder->MissionAction();
  }, 1.5}},
      {"pass of a newcomer", {"Top/Pass"}},
      {"pass", {Order("sold 201"), Order("give 13 300"), Order("give 21 1500"), 1,
                   [this] {
    EXPECT_TRUE(player->ClosesRewards());
    GoHome();
  }, "Top/Pass"}},
      {"pass gold taken!", {[] {
    for (const int item : {1, 2})
      UI().PlayItemRewardActionEffect({item, 50}, UI().seasonPassUI->GetRewardEffectPos(1, true), nullptr);
  }, 1.5}},
      {"pass next tier", {4, "SeasonPassUI/Progress/Next"}},
      {"pass opened", {close, 1, [] { SeasonPassLockedOpen::SeasonPassLockedOpenPopup(); }}},
      {"pass complete", {close, 1, [] { SeasonPassUnLockCompletePopup::ShowSeasonPassUnLockCompletePopup(); }}},
      {"pass too dear", {close, 1, [] { SeasonPassUnLockFailPopup::ShowSeasonPassUnLockFailPopup(); }}},
      {"pass to buy", {close, 1, [] { SeasonPassBuyPopup::ShowSeasonPassBuyPopup(); }}},
      {"pass middle", {close, 1, [] { UI().seasonPassUI->scrollrect->SetVertical(0.5f); }}},
      {"pass gold box", {Order("give 13 9000"), 1, [] { UI().seasonPassUI->scrollrect->SetVertical(0); }}},
      {"classes", {"Sides/Class", 1}}, {"classes first", {[] { UI().classProgressUI->scrollrect->SetVertical(0); }}},
      {"classes season", {[] { UI().classProgressUI->scrollrect->SetVertical(0.7f); }}},
      {"classes last", {[] { UI().classProgressUI->scrollrect->SetVertical(1); }}},
      {"classes up", {[] { ClassLevelUpPopup::ShowClassLevelUpPopup(16); }}},
      {"ranking", {Order("crowd 150"), "Sides/Menu", "MenuList/Ranking", 2}},
      {"ranking first", {"RankingUI/Places/Ways/First"}},
      {"ranking up", {[] { RankingUpEffectPopup::ShowRankingUpEffectPopup(40, 15); }}},
      {"ranking down", {close, 1, [] { RankingDownEffectPopup::ShowRankingDownEffectPopup(60, -20); }}},
      {"ranking before", {close, 1,
                             [] {
    User().PrevSeasonRankingList = User().CurSeasonRankingList;
    UI().rankingUI->OnClickPrevSeason();
  }}},
      {"invite", {"Sides/Menu", "MenuList/Invite"}}, {"invite friends", {[] {
    auto& friends = User().InviteFriendInfoList;
    *friends[0] = {friends[0]->id, "Q2", true, "Marigold", 1008000, 3, 5, 0};
    *friends[1] = {friends[1]->id, "Q3", false, "Scribblemaster16", 1010000, 14, 6, 0};
    UI().inviteFriendUI->UpdateInviteFriend();
  }}},
      {"invite code", {[] { UI().inviteFriendUI->toggle[1]->Set(true); }}}, {"invite code accepted", {[] {
    UI().inviteFriendUI->InviteNumberField->Type("q0001002");
  }, "InviteFriendUI/Code/Card/Ok"}},
      {"season", {season(false)}}, {"newseason joined", {season(true)}},
      {"options", {"Sides/Menu", "MenuList/Settings"}}, {"options messages", {"GameOption/Card/PushTab"}},
      {"options account", {"GameOption/Card/AuthTab"}}, {"options log out", {panel(GameOptionPopup::Logout)}},
      {"options change account", {panel(GameOptionPopup::ChangeSocial)}},
      {"options link account", {[] { UI().GameOptionUI->OnClickGoogleLogin(); }}},
      {"options leave", {panel(GameOptionPopup::Leave)}}, {"options coupon", {panel(GameOptionPopup::CouponInput)}},
      {"options languages", {panel(GameOptionPopup::Language)}},
      {"options coupon used", {[] { UI().GameOptionUI->RecvCouponUseResult(0); }}},
      {"advert", {[] { MobileAdsManager::Instance().WatchAd(ADRequestType::Test, nullptr); }}},
      {"advert too early", {close, 1, [] { MobileAdsManager::Instance().WatchAd(ADRequestType::Test, nullptr); }}}});
}

// Pictures of battles, which auto-play fights, from the first round to the result.
struct BattlePictures : Pictures {
  void SetUp() override {
    Pictures::SetUp();
    GetReady();
  }
  // Holds a card over a cell of the player's half. It takes the place of a card in the hand until LetGo.
  Act Hold(int card) {
    return [=, this] {
      Slot& slot = *FirstOfHand();
      if (!covered) covered = slot.m_CardInfo.m_iCardID;
      tests::PutCard(slot, card);
      tests::DragAndHold(slot.object(),
          Battle()
              .battleUI->UIWorldSlotList[Network().BattleLocationType == BattleLocationType::South ? 6 : 33]
              ->object());
    };
  }
  Act LetGo() {
    return [this] {
      TouchBeside();
      tests::Frames(1, 0.02f);
      tests::PutCard(*FirstOfHand(), std::exchange(covered, 0));
    };
  }
  static Ref<Slot> FirstOfHand() {
    return *std::ranges::find_if(
        Battle().battleUI->UISlotList, [](const Ref<Slot>& slot) { return slot->m_CardInfo.IsValid(); });
  }
  int covered = 0;

  void Fight(const std::string& battle, const Act& begin, const std::vector<Picture>& set_up,
      const std::vector<int>& rounds, const std::vector<Picture>& last_fight = {}) {
    const auto row = [&](const std::string& what, std::vector<Act> way) { return Picture{battle + " " + what, way}; };
    std::vector<Picture> all = {row("rivals!", {begin, When([] {
      return Battle().battleUI->IsPlayVersusEffect_PVE() || Battle().battleUI->IsPlayVersusEffect_PVP() ||
             Battle().battleUI->IsPlayVersusEffect_COOP();
    }),
                                                   1.3}),
        row("set up", {When(tests::PlacesCards)})};
    for (const auto& [name, way] : set_up) all.push_back(row(name, way));
    all.push_back(row("plays by itself", {"AutoButton"}));
    for (const int round : rounds) {
      const auto now = [=, this](
                           auto is_now) { return When([=] { return Battle().m_iBattleRound >= round && is_now(); }); };
      const std::string which = fmt::format("round {} ", round);
      if (round > 1) {
        all.push_back(row(which + "begins!",
            {now([] { return Battle().battleUI->IsPlayNormalRound() || Battle().battleUI->IsPlayBattleRound(); }),
                0.6}));
        all.push_back(row(which + "set up", {now(tests::PlacesCards), 1}));
      }
      all.push_back(
          row(which + "fight begins!", {now([] { return Battle().battleUI->IsPlayRoundFightEffect(); }), 0.5}));
      all.push_back(row(which + "fight!", {now([] { return Battle().fBattlePlayTime > 3; })}));
      if (round == rounds.back())
        for (const auto& [name, way] : last_fight) all.push_back(row(name, way));
      all.push_back(
          row(which + "ends!", {now([] { return Battle().battleUI->IsPlayBattleRoundResultEffect(); }), 0.7}));
      all.push_back(row(which + "blow!", {1.2}));
      all.push_back(row(which + "after the blow!", {0.8}));
    }
    all.push_back(row("result", {When([] { return bool(Battle().resultPopup); }), 2}));
    all.push_back(row("behind", {"BattleResultPopup/Button/CloseBtn", 7}));
    Take(all);
    page.clear();
  }
};

TEST_F(BattlePictures, DISABLED_Duel) {
  const auto tooltip = [](int card, const List<TooltipCardSupportInfo>& supports) {
    return [=] { Battle().battleUI->ShowCardInfoTooltip(card, 3, 4, supports, true, 300, nullptr); };
  };
  Fight("duel",
      [this] {
    EXPECT_TRUE(player->Tap("Battle/Duel") && Until([this] { return player->program.Shows("Matching_NEW"); }));
    game.Order("match");
  },
      {{"card placed", {[this] { PlacesUnit(); }}}, {"charges", {[] {
    for (const auto& user : Battle().m_BattleUserInfo)
      Battle().UpdateSoulPoint(user, user->SoulPoint, user->SoulPoint, 2, 0);
  }, 1.5}},
          {"fighter", {tooltip(tests::Fighter, {{2001000, 2, 1}, {2008000, 3, 1}, {2002000, 1, 1}})}},
          {"support", {tooltip(tests::Support, {})}}, {"trap", {tooltip(tests::Trap, {})}},
          {"util", {tooltip(tests::Util, {})}}, {"emoticons", {[] {
    Battle().battleUI->CloseCardInfoTooltip();
    Battle().battleUI->object().GetInChildren<EmoticonMenu>()->OnClickEmoticonMenuOpenToggle();
  }}},
          {"portrait", {[] {
    Battle().battleUI->CloseNolloMenuUI();
    Battle().battleUI->OnClickMyPortrait();
  }}},
          {"gives up", {[] { Battle().battleUI->CloseNolloMenuUI(); }, "GiveupButton"}},
          {"record", {[] { Popups().CloseLastPopup(); }, 1, "RecordButton"}}, {"goes on", {"RecordButton"}},
          {"unit held", {Hold(tests::Archer)}}, {"trap held", {LetGo(), Hold(tests::Trap)}},
          {"countdown!", {LetGo(), [] { Battle().battleUI->ShowRoundLimitTimeCountDown(); }, 0.5}}},
      {1, 2, 3},
      {{"damage dealt", {4, "RecordButton"}},
          {"damage taken", {"BattleRoundRecord/Mine/Card/Hit", "BattleRoundRecord/Group/Other/Card/Hit"}},
          {"fight goes on", {"RecordButton"}}});
  Take({{"record", {"Sides/Menu", "MenuList/Record"}},
      {"record report", {[] { UI().battleRecordUI->OnClickReport(); }}}});
}

TEST_F(BattlePictures, DISABLED_Maze) {
  Fight("mazefight", [] {
    User().UpdateUserMazeClearedInfo(100, 101);
    CreateBattleZone(BattleZoneType::PVE, 101);
  }, {}, {1, 5});
}

TEST_F(BattlePictures, DISABLED_Coop) {
  Fight("coopfight", [this] {
    EXPECT_TRUE(tests::Person{*player}.Opens("Coop", "CooperationUI") && player->Tap("CooperationUI/Ways/Quick"));
    Wait(3);
    game.Order("match");
  }, {}, {1, 2});
}

// The second player has come first, and is in the south.
TEST_F(BattlePictures, DISABLED_North) {
  Take({{"north set up", {[this] { EXPECT_TRUE(OtherComes(false) && player->Tap("Battle/Duel") && InSetUp()); }}},
      {"north unit held", {Hold(tests::Archer)}}, {"north trap held", {LetGo(), Hold(tests::Trap)}}});
}

TEST_F(BattlePictures, DISABLED_Friendly) {
  Fight("friendlyfight", [this] { EXPECT_TRUE(OtherComes(true)); }, {}, {1});
}

}  // namespace
