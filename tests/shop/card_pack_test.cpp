// Unlocking, reserving and opening card packs.
#include "account/card_data_info.h"
#include "engine/random.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_character.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/new_card_info_popup.h"
#include "lobby/reward_ui.h"
#include "progression/class_progress_ui.h"
#include "progression/season_pass_ui.h"
#include "protocol/collection_generated.h"
#include "shop/card_pack_open_popup.h"
#include "shop/card_pack_packets.h"
#include "shop/card_pack_popup.h"
#include "tests/lobby/screens.h"
#include "ui/display_car_pack_card.h"
#include "ui/reward_show.h"

using namespace NetworkVeltrane;
using tests::RunFrames;

static constexpr int Pouch = 9001000, CommonCard = 1008000, OtherCard = 1010000;  // ITEMDATA ids; Pouch is a card pack

struct CardPackTest : tests::Screens {
  int ssr_card = 0;  // a card of the highest rating

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    User().InitializeCardData();
    for (const auto& [id, card] : User().CardDataDic)
      if (card->CardRating == TBL::HighestRating) ssr_card = id;
    Open();
  }
  static CardPackOpenPopup& opening_popup() { return *UI().cardPackOpenPopup; }
  static CardPack& pack() { return *opening_popup().cardPack; }
  static void Touch() {
    engine::Input::Press({100, 1200});
    engine::Input::Release({100, 1200});
    RunFrames(1, 0.05f);
  }
  static bool IsSummary() { return opening_popup().CloseBtn->object().active(); }
  static int Copies(int card) { return User().GetCardDataInfo(card)->CardCount; }
  static bool IsOpenRequestPending() { return !Network().CanBeginRequest<C2S_User_CardPack_Open>(); }
  static Record<st_cardpack_info> PouchIn(int slot, std::int64_t unlock_start, std::int64_t unlock_end) {
    return Record<st_cardpack_info>(
        {.NSlot = slot, .NID = Pouch, .NClass = 1, .TOpenTime = unlock_start, .TWaitTime = unlock_end});
  }
  static void Close() {
    opening_popup().OnClickClose();
    opening_popup().OnClickClose();  // a second touch must have no effect
    RunFrames(20);
  }
};

TEST_F(CardPackTest, APackWithOneItemTakesTwoTouches) {
  static int closed;
  closed = 0;
  const int gold = User().m_iGold;
  UI().SetCardPackOpenUI(Pouch, {{1, 1000}}, [] { ++closed; });  // 1000 gold
  RunFrames(20, 0.05f);
  EXPECT_TRUE(pack().SkipButton->object().active());
  opening_popup().OnClickClose();  // has no effect before the summary
  Touch();
  RunFrames(40, 0.05f);
  EXPECT_FALSE(IsSummary());
  EXPECT_EQ(*pack().GoodsCount->text, StringUtil::Goods(gold + 1000));
  engine::Input::Tap(pack().SkipButton->object());  // nothing is left to skip, so this counts as an ordinary touch
  RunFrames(1, 0.05f);
  EXPECT_TRUE(IsSummary());
  EXPECT_EQ(User().m_iGold, gold);
  Close();
  EXPECT_EQ(User().m_iGold, gold + 1000);
  EXPECT_EQ(closed, 1);
  EXPECT_TRUE(UI().LobbyUICanvas->shown());
  EXPECT_EQ(UI().NowUICanvas, UI().LobbyUICanvas);
}

TEST_F(CardPackTest, AllContentsAreAddedExactlyOnceWhenItemsAreSkipped) {
  // The player touches the screen at random intervals. After `touches_before_skip` touches, the player also presses the
  // button that skips items, unless the summary has appeared before.
  for (const bool stops_at_ssr_card : {false, true})
    for (const int touches_before_skip : {0, 1, 3, 99}) {
      User().UserGameOptionInfo.Game_ShowSSREffect = stops_at_ssr_card;
      const int gold = User().m_iGold;
      const int old_common = Copies(CommonCard), old_other = Copies(OtherCard), old_ssr = Copies(ssr_card);
      List<UserItemInfo> contents = {{1, 100}, {CommonCard, 3}, {ssr_card, 1}, {OtherCard, 2}, {CommonCard, 4}};
      contents[1].AddCountOverRewardInfo(1, 25);                 // 25 gold for surplus copies
      for (int i = 0; i < 6; ++i) contents.emplace_back(1, 10);  // more items than the summary can show
      UI().SetCardPackOpenUI(Pouch, contents, nullptr);
      RunFrames(20, 0.05f);
      bool saw_ssr_card = false;
      for (int touch = 0; !IsSummary(); ++touch) {
        ASSERT_LT(touch, 400);
        if (touch == touches_before_skip) opening_popup().OnClickSkip();
        Touch();
        RunFrames(engine::Random::Range(0, 12), 0.05f);
        saw_ssr_card =
            saw_ssr_card || (pack().card->Shown() &&
                                *pack().CardName->text == TBL::Text(TBL::ITEMDATA_TABLE::FindById(ssr_card)->Name));
      }
      EXPECT_TRUE(saw_ssr_card || !stops_at_ssr_card);
      RunFrames(60, 0.05f);
      EXPECT_TRUE(opening_popup().cardDisplayList[7]->object().active());
      const auto is_marked_as_new = [](int index) {
        return opening_popup().cardDisplayList[index]->newCardObj->active();
      };
      EXPECT_EQ(is_marked_as_new(1), old_common == 0);
      EXPECT_EQ(is_marked_as_new(2), old_ssr == 0);
      EXPECT_EQ(is_marked_as_new(3), old_other == 0);
      EXPECT_FALSE(is_marked_as_new(4)) << "the pack contains CommonCard twice, and only the first one is marked";
      Close();
      EXPECT_EQ(User().m_iGold, gold + 100 + 25 + 60) << touches_before_skip;
      EXPECT_EQ(Copies(CommonCard), old_common + 7) << touches_before_skip;
      EXPECT_EQ(Copies(OtherCard), old_other + 2) << touches_before_skip;
      EXPECT_EQ(Copies(ssr_card), old_ssr + 1) << touches_before_skip;
    }
}

// On a slow connection, the player can look at a card when the pack opens.
TEST_F(CardPackTest, AWindowBehindThePackShowsTheNewCopies) {
  LobbyDeckInfo& editor = *UI().lobbyDeckInfo;
  editor.OnClickCard(editor.LobbyCardDic.at(CommonCard));
  editor.OnClickCardInfo();
  const Label& copies = *UI().cardInfoPopup.As<NewCardInfoPopup>()->GaugeCount;
  const std::string old_text = copies.text;
  UI().SetCardPackOpenUI(Pouch, {{CommonCard, 3}}, nullptr);
  RunFrames(20, 0.05f);
  opening_popup().OnClickSkip();
  while (!IsSummary()) Touch();
  Close();
  EXPECT_TRUE(copies.shown());
  EXPECT_NE(*copies.text, old_text);
}

TEST_F(CardPackTest, ASceneChangeAddsTheContentsAndThenOpensTheNextPack) {
  const int gold = User().m_iGold, copies = Copies(CommonCard);
  OpenPack(Pouch, {{1, 1000}, {CommonCard, 3}});
  OpenPack(Pouch, {{1, 10}});
  UI().LoadingUI_Init();
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
  ASSERT_TRUE(WaitUntil([] { return !SceneChangeManager::Instance().IsLoading(); }, 0.02f));
  EXPECT_EQ(User().m_iGold, gold + 1000);
  EXPECT_EQ(Copies(CommonCard), copies + 3);
  RunFrames(2);
  EXPECT_TRUE(UI().CardPackOpenCanvas && UI().CardPackOpenCanvas->object().active());
}

TEST_F(CardPackTest, APackThatArrivesWhileAPageClosesCoversTheLobby) {
  const int gold = User().m_iGold;
  UI().SetClassProgressUI();
  Run(2);
  UI().classProgressUI->OnClickClose();
  OpenPack(Pouch, {{1, 1000}});
  Run(3);
  ASSERT_TRUE(opening_popup().object().Shown());
  EXPECT_FALSE(lobby().IsUncovered());
  while (!IsSummary()) {
    Touch();
    Run(0.5f);
  }
  Close();
  EXPECT_TRUE(lobby().IsUncovered());
  EXPECT_EQ(User().m_iGold, gold + 1000);
}

TEST_F(CardPackTest, ThePopupShowsTheButtonsForThePacksState) {
  struct Pack {
    std::int64_t unlock_start = 0, unlock_end = 0, reservation_time = 0;
  };
  const Pack locked, being_unlocked{Now - 5, Now + 3595}, reserved{.reservation_time = Now};
  const struct {
    const char* description;
    Pack pack, other;
    bool has_season_pass;
    std::string shown;
  } cases[] = {
      {"not unlocked", locked, locked, false, "Open "},
      {"another pack is being unlocked", locked, being_unlocked, false, "Direct Queue Pass "},
      {"another pack is being unlocked, with the season pass", locked, being_unlocked, true, "Direct Queue Reserve "},
      {"another pack is reserved", locked, reserved, true, "Direct "},
      {"reserved", reserved, being_unlocked, true, "Direct Queue Reserved "},
      {"is being unlocked", {Now - 10, Now + 3000}, locked, false, "Direct Time "},
      {"is almost unlocked", {Now - 10, Now + 1500}, locked, false, "Direct Advert Time "},
      {"unlocked", {Now - 9000, Now - 10}, locked, false, "Receive "},
  };
  User().UserGameOptionInfo = {};
  for (const auto& test_case : cases) {
    User().CardPackInfoList.clear();
    for (const Pack& pack : {test_case.pack, test_case.other})
      AddPack(Pouch, pack.unlock_start, pack.unlock_end, pack.reservation_time);
    User().m_bSeasonPass = test_case.has_season_pass;
    lobby().SetAvatarCardPack();
    const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
    std::string shown;
    const std::pair<const char*, SceneObject*> parts[] = {{"Open ", &popup->OpenBtn->object()},
        {"Direct ", &popup->DirectBtn->object()}, {"Advert ", &popup->ShowADButton->object()},
        {"Time ", &*popup->TimeObj}, {"Receive ", &popup->ReceiveBtn->object()}, {"Queue ", &*popup->Sector_4},
        {"Pass ", &*popup->SeasonPassBuy}, {"Reserve ", &*popup->Reserve}, {"Reserved ", &*popup->ReserveOn}};
    for (const auto& [name, part] : parts)
      if (part->Shown()) shown += name;
    EXPECT_EQ(shown, test_case.shown) << test_case.description;
  }
}

TEST_F(CardPackTest, TheAdvertButtonAppearsWhileThePopupIsShown) {
  AddPack(Pouch, Now - 10, Now + 1805);  // an advert is offered once 1800 seconds or less are left
  lobby().SetAvatarCardPack();
  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  Run(1);
  EXPECT_FALSE(popup->ShowADButton->object().active());
  Run(5);
  EXPECT_TRUE(popup->ShowADButton->object().active());
}

// The first request begins to unlock the pack. The same request, sent again, would open the pack at once for jewels.
TEST_F(CardPackTest, ADoublePressOnTheOpenButtonCostsNoJewels) {
  tests::FakeServer server;
  Connect(server);
  AddPack(Pouch);
  lobby().SetAvatarCardPack();
  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  popup->OpenBtn->Click();
  Run(2);
  popup->OpenBtn->Click();  // the server has not answered yet
  Run(2);
  Receive<S2C_User_CardPack_Open>({.StChangedCardPackInfo = PouchIn(0, Now, Now + 600)});
  popup->DirectBtn->Click();   // ignored, since this button has just replaced OpenBtn
  SendReserveOpenCardPack(0);  // when the server receives this request, it has received all earlier requests
  ASSERT_TRUE(WaitUntil([&] { return server.Last().Id() == PacketId<C2S_User_CardPack_ReserveOpen>; }));
  EXPECT_EQ(std::ranges::count(server.Received(), PacketId<C2S_User_CardPack_Open>, &tests::FakeServer::Packet::Id), 1);
  Run(2);
  popup->DirectBtn->Click();
  EXPECT_TRUE(IsOpenRequestPending()) << "a later press is no double press, so it sends the request";
}

// The popup shows the first pack, with a free button for unlocking it. When the second pack begins to unlock, a button
// that costs jewels replaces the free button. A press right after that must be ignored.
TEST_F(CardPackTest, APressMeantForTheFreeButtonCostsNoJewels) {
  const tests::FakeServer server;
  Connect(server);
  AddPack(Pouch);
  AddPack(Pouch);
  lobby().SetAvatarCardPack();
  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  Run(2);
  Receive<S2C_User_CardPack_Open>({.StChangedCardPackInfo = PouchIn(1, Now, Now + 600)});
  ASSERT_TRUE(popup->DirectBtn->object().active());
  popup->DirectBtn->Click();
  EXPECT_FALSE(IsOpenRequestPending());
  Run(2);
  popup->DirectBtn->Click();
  EXPECT_TRUE(IsOpenRequestPending());
}

TEST_F(CardPackTest, AnswersUpdateTheSlotTheAvatarAndThePopup) {
  AddPack(Pouch);
  AddPack(Pouch, Now - 5, Now + 3595);
  AddPack(Pouch);
  lobby().SetAvatarCardPack();
  const auto empty_slot = [](int number) { return Record<st_cardpack_info>({.NSlot = number}); };
  const auto answer = [](int result, const auto& changed_slot, const auto& contents) {
    const std::vector cost{Record<ItemInfo>(2, -18)};  // 18 jewels
    Receive<S2C_User_CardPack_Open>({.NResult = result,
        .StChangedCardPackInfo = changed_slot,
        .StChangedItemInfoList = contents,
        .StUsedItemInfoList = cost,
        .NADCount = 1});
  };
  const int gold = User().m_iGold, jewels = User().TotalJewel();
  answer(1, empty_slot(0), nullptr);  // the request has failed
  answer(0, empty_slot(9), nullptr);  // there is no such slot
  EXPECT_EQ(User().CardPackInfoList[0]->Id, Pouch);
  answer(0, PouchIn(0, Now, Now + 600), nullptr);
  EXPECT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::WaitTime);
  EXPECT_EQ(User().TotalJewel(), jewels);
  EXPECT_EQ(UI().lobbyCharacter->slotIndex, 0)
      << "if no popup is open, the lobby's avatar immediately takes the pack that is being unlocked";

  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[1]);
  User().CardPackInfoList[0]->IsNew = true;
  answer(0, empty_slot(0), std::vector{Record<ItemInfo>(1, 60)});
  EXPECT_EQ(User().CardPackInfoList[0]->Id, 0);
  EXPECT_FALSE(lobby().LobbyCardPackSlotList[0]->AnimateNewPack()) << "an empty slot must not move";
  EXPECT_EQ(User().TotalJewel(), jewels - 18);
  EXPECT_EQ(User().m_iGold, gold) << "the gold is added when the player has opened the pack";
  EXPECT_TRUE(UI().CardPackOpenCanvas->shown());
  EXPECT_EQ(User().CardPackOpenByADCount, 1);
  EXPECT_EQ(UI().lobbyCharacter->slotIndex, 1);
  EXPECT_FALSE(popup->IsClosing()) << "the popup is about the pack in the other slot";

  CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[2]);
  EXPECT_FALSE(popup->OpenBtn->object().active()) << "the pack in slot 1 is still being unlocked";
  answer(0, empty_slot(1), nullptr);
  EXPECT_TRUE(popup->OpenBtn->object().active());
  answer(0, empty_slot(2), nullptr);
  EXPECT_TRUE(popup->IsClosing());
}

TEST_F(CardPackTest, TheAvatarDoesNotTakeAPackWhoseUnlockingEndedWhileThePopupWasOpen) {
  AddPack(Pouch);
  lobby().SetAvatarCardPack();
  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  Receive<S2C_User_CardPack_Open>({.StChangedCardPackInfo = PouchIn(0, Now, Now + 2)});
  Run(4);
  ASSERT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::CompleteOpen);
  popup->OnClick_Close();
  Run(1);
  EXPECT_FALSE(UI().lobbyCharacter->activeGetBag);
}

TEST_F(CardPackTest, TheLobbyShowsAReservedPackThatBeganToUnlockBehindAnotherPage) {
  AddPack(Pouch, 0, 0, Now);
  lobby().SetAvatarCardPack();
  UI().SetSeasonPassUI();
  Run(2);
  Receive<S2C_User_CardPack_Update>(std::vector{PouchIn(0, Now, Now + 600)});
  UI().seasonPassUI->OnClickClose();
  Run(2);
  EXPECT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::WaitTime);
  EXPECT_TRUE(lobby().LobbyCardPackSlotList[0]->WaitTimeOBJ->Shown());
  EXPECT_TRUE(UI().lobbyCharacter->activeGetBag);
}

// The server may begin to unlock the reserved pack while the client's countdown for the previous pack still runs. The
// avatar must take the reserved pack when this countdown ends.
TEST_F(CardPackTest, TheAvatarTakesTheReservedPackWhenThePreviousOneIsUnlocked) {
  AddPack(Pouch, Now - 600, Now + 3);
  AddPack(Pouch, 0, 0, Now);
  lobby().SetAvatarCardPack();
  ASSERT_EQ(UI().lobbyCharacter->slotIndex, 0);
  Run(1);
  Receive<S2C_User_CardPack_Update>(std::vector{PouchIn(0, Now - 600, Now + 3), PouchIn(1, Now + 3, Now + 603)});
  Run(4);
  EXPECT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::CompleteOpen);
  EXPECT_TRUE(UI().lobbyCharacter->activeGetBag);
  EXPECT_EQ(UI().lobbyCharacter->slotIndex, 1);
}
