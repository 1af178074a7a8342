// Card packs: what can be done with them, and their opening.
#include "account/card_data_info.h"
#include "engine/random.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_character.h"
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
using tests::Frames;

static constexpr int Pouch = 9001000, Common = 1008000, Other = 1010000;

struct CardPackTest : tests::Screens {
  int legend = 0;  // a card of the highest rating

  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    User().InitializeCardData();
    for (const auto& [id, card] : User().CardDataDic)
      if (card->CardRating == 4) legend = id;
    Open();
  }
  static CardPackOpenPopup& page() { return *UI().cardPackOpenPopup; }
  static CardPack& pack() { return *page().cardPack; }
  static void Touch() {
    engine::Input::Press({100, 1200});
    engine::Input::Release({100, 1200});
    Frames(1, 0.05f);
  }
  static bool IsSummary() { return page().CloseBtn->object().active(); }
  static int Copies(int card) { return User().GetCardDataInfo(card)->CardCount; }
  static void Close() {
    page().OnClickClose();
    page().OnClickClose();  // a second touch
    Frames(20);
  }
};

TEST_F(CardPackTest, APackWithOneItemTakesTwoTouches) {
  static int closed;
  closed = 0;
  const int gold = User().m_iGold;
  UI().SetCardPackOpenUI(Pouch, {{1, 1000}}, [] { ++closed; });
  Frames(20, 0.05f);
  EXPECT_TRUE(pack().SkipButton->object().active());
  page().OnClickClose();  // not before the summary
  Touch();
  Frames(40, 0.05f);
  EXPECT_FALSE(IsSummary());
  EXPECT_EQ(*pack().GoodsCount->text, StringUtil::Goods(gold + 1000));
  engine::Input::Tap(pack().SkipButton->object());  // with nothing left to skip, this is a touch like any other
  Frames(1, 0.05f);
  EXPECT_TRUE(IsSummary());
  EXPECT_EQ(User().m_iGold, gold);
  Close();
  EXPECT_EQ(User().m_iGold, gold + 1000);
  EXPECT_EQ(closed, 1);
  EXPECT_TRUE(UI().LobbyUICanvas->shown());
  EXPECT_EQ(UI().NowUICanvas, UI().LobbyUICanvas);
}

TEST_F(CardPackTest, AllContentsAreAddedOnceWhateverIsSkipped) {
  // Touches at random moments, and presses the skip button before touch number `skip`, or never.
  for (const bool shows_legends : {false, true})
    for (const int skip : {0, 1, 3, 99}) {
      User().UserGameOptionInfo.Game_ShowSSREffect = shows_legends;
      const int gold = User().m_iGold, before[] = {Copies(Common), Copies(Other), Copies(legend)};
      List<UserItemInfo> contents = {{1, 100}, {Common, 3}, {legend, 1}, {Other, 2}, {Common, 4}};
      contents[1].AddCountOverRewardInfo(1, 25);
      for (int i = 0; i < 6; ++i) contents.emplace_back(1, 10);  // more than the summary has places
      UI().SetCardPackOpenUI(Pouch, contents, nullptr);
      Frames(20, 0.05f);
      bool saw_legend = false;
      for (int touch = 0; !IsSummary(); ++touch) {
        ASSERT_LT(touch, 400);
        if (touch == skip) page().OnClickSkip();
        Touch();
        Frames(engine::Random::Range(0, 12), 0.05f);
        saw_legend = saw_legend || (pack().card->Shown() && *pack().CardName->text ==
                                                                TBL::Text(TBL::ITEMDATA_TABLE::FindById(legend)->Name));
      }
      EXPECT_TRUE(saw_legend || !shows_legends);
      Frames(60, 0.05f);
      EXPECT_TRUE(page().cardDisplayList[7]->object().active());
      Close();
      EXPECT_EQ(User().m_iGold, gold + 100 + 25 + 60) << skip;
      EXPECT_EQ(Copies(Common), before[0] + 7) << skip;
      EXPECT_EQ(Copies(Other), before[1] + 2) << skip;
      EXPECT_EQ(Copies(legend), before[2] + 1) << skip;
    }
}

TEST_F(CardPackTest, IfTheSceneEndsContentsAreAddedAndTheNextPackWaits) {
  const int gold = User().m_iGold, copies = Copies(Common);
  OpenPack(Pouch, {{1, 1000}, {Common, 3}});
  OpenPack(Pouch, {{1, 10}});
  UI().LoadingUI_Init();
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
  ASSERT_TRUE(Until([] { return !SceneChangeManager::Instance().IsLoading(); }, 0.02f));
  EXPECT_EQ(User().m_iGold, gold + 1000);
  EXPECT_EQ(Copies(Common), copies + 3);
  Frames(2);
  EXPECT_TRUE(UI().CardPackOpenCanvas && UI().CardPackOpenCanvas->object().active());
}

TEST_F(CardPackTest, APackThatArrivesWhileAPageClosesCoversTheLobby) {
  const int gold = User().m_iGold;
  UI().SetClassProgressUI();
  Run(2);
  UI().classProgressUI->OnClickClose();
  OpenPack(Pouch, {{1, 1000}});
  Run(3);
  ASSERT_TRUE(page().object().Shown());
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
  struct Case {
    const char* what;
    bool is_another_unlocking, pass;
    std::int64_t open, wait, reserve;
    std::string shown;
  };
  const Case cases[] = {
      {"untouched", false, false, 0, 0, 0, "Open "},
      {"another unpacks", true, false, 0, 0, 0, "Direct Queue Pass "},
      {"another unpacks, with the pass", true, true, 0, 0, 0, "Direct Queue Reserve "},
      {"reserved", true, true, 0, 0, Now, "Direct Queue Reserved "},
      {"unpacks", false, false, Now - 10, Now + 3000, 0, "Direct Time "},
      {"ends soon", false, false, Now - 10, Now + 1500, 0, "Direct Advert Time "},
      {"ready", false, false, Now - 9000, Now - 10, 0, "Receive "},
  };
  User().UserGameOptionInfo = {};
  for (const Case& one : cases) {
    User().CardPackInfoList.clear();
    AddPack(Pouch, one.open, one.wait, one.reserve);
    AddPack(Pouch, one.is_another_unlocking ? Now - 5 : 0, one.is_another_unlocking ? Now + 3595 : 0);
    User().m_bSeasonPass = one.pass;
    lobby().SetAvatarCardPack();
    const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
    std::string shown;
    const std::pair<const char*, SceneObject*> parts[] = {{"Open ", &popup->OpenBtn->object()},
        {"Direct ", &popup->DirectBtn->object()}, {"Advert ", &popup->ShowADButton->object()},
        {"Time ", &*popup->TimeObj}, {"Receive ", &popup->ReceiveBtn->object()}, {"Queue ", &*popup->Sector_4},
        {"Pass ", &*popup->SeasonPassBuy}, {"Reserve ", &*popup->Reserve}, {"Reserved ", &*popup->ReserveOn}};
    for (const auto& [name, part] : parts)
      if (part->Shown()) shown += name;
    EXPECT_EQ(shown, one.shown) << one.what;
  }
}

// The same request starts a pack and, once it unpacks, opens it for jewels.
TEST_F(CardPackTest, ADoublePressOnTheOpenButtonCostsNoJewels) {
  tests::Peer peer;
  Connect(peer);
  AddPack(Pouch);
  lobby().SetAvatarCardPack();
  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  popup->OpenBtn->Press();
  Run(2);
  popup->OpenBtn->Press();  // the server has not answered yet
  Run(2);
  Receive<S2C_User_CardPack_Open>(
      0, Record<st_cardpack_info>(0, Pouch, 1, Now, Now + 600, 0), nullptr, nullptr, nullptr, nullptr, 0);
  popup->DirectBtn->Press();  // this button has just replaced the other one
  SendReserveOpenCardPack(0);
  ASSERT_TRUE(Until([&] { return peer.Last().Id() == PacketId<C2S_User_CardPack_ReserveOpen>; }));
  EXPECT_EQ(std::ranges::count(peer.Received(), PacketId<C2S_User_CardPack_Open>, &tests::Peer::Packet::Id), 1);
  Run(2);
  popup->DirectBtn->Press();
  EXPECT_FALSE(Network().IsGateOpen<C2S_User_CardPack_Open>()) << "a later press is intended";
}

TEST_F(CardPackTest, AnswersUpdateTheSlot) {
  AddPack(Pouch);
  AddPack(Pouch, Now - 5, Now + 3595);
  lobby().SetAvatarCardPack();
  const auto slot = [](int number, int id, std::int64_t open) {
    return Record<st_cardpack_info>(number, id, id ? 1 : 0, open, open ? open + 600 : 0, 0);
  };
  const auto answer = [](int result, const auto& changed, const auto& items) {
    Receive<S2C_User_CardPack_Open>(result, changed, items, nullptr, std::vector{Record<ItemInfo>(2, -18)}, nullptr, 1);
  };
  const int gold = User().m_iGold, jewels = User().TotalJewel();
  answer(1, slot(0, 0, 0), nullptr);
  answer(0, slot(9, 0, 0), nullptr);  // there is no such slot
  EXPECT_EQ(User().CardPackInfoList[0]->Id, Pouch);
  answer(0, slot(0, Pouch, Now), nullptr);
  EXPECT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::WaitTime);
  EXPECT_EQ(User().TotalJewel(), jewels);
  EXPECT_EQ(UI().lobbyCharacter->slotIndex, 0) << "no popup hides that the avatar takes the bag";

  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[1]);
  answer(0, slot(0, 0, 0), std::vector{Record<ItemInfo>(1, 60)});
  EXPECT_EQ(User().CardPackInfoList[0]->Id, 0);
  EXPECT_EQ(User().TotalJewel(), jewels - 18);
  EXPECT_EQ(User().m_iGold, gold);  // the gold comes with the opening
  EXPECT_TRUE(UI().CardPackOpenCanvas->shown());
  EXPECT_EQ(User().CardPackOpenByADCount, 1);
  EXPECT_EQ(UI().lobbyCharacter->slotIndex, 1);
  EXPECT_FALSE(popup->IsClosing()) << "it is about another bag";
  answer(0, slot(1, 0, 0), nullptr);
  EXPECT_TRUE(popup->IsClosing());
}

TEST_F(CardPackTest, TheAvatarTakesNoBagThatIsReadyWhenThePopupCloses) {
  AddPack(Pouch);
  lobby().SetAvatarCardPack();
  const auto popup = CardPackPopup::ShowCardPackPopup(lobby().LobbyCardPackSlotList[0]);
  Receive<S2C_User_CardPack_Open>(
      0, Record<st_cardpack_info>(0, Pouch, 1, Now, Now + 2, 0), nullptr, nullptr, nullptr, nullptr, 0);
  Run(4);
  ASSERT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::CompleteOpen);
  popup->OnClick_Close();
  Run(1);
  EXPECT_FALSE(UI().lobbyCharacter->activeGetBag);
}

TEST_F(CardPackTest, AReservedPackThatStartsBehindAnotherPageIsShownOnReturn) {
  AddPack(Pouch, 0, 0, Now);
  lobby().SetAvatarCardPack();
  UI().SetSeasonPassUI();
  Run(2);
  Receive<S2C_User_CardPack_Update>(std::vector{Record<st_cardpack_info>(0, Pouch, 1, Now, Now + 600, 0)});
  UI().seasonPassUI->OnClickClose();
  Run(2);
  EXPECT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::WaitTime);
  EXPECT_TRUE(lobby().LobbyCardPackSlotList[0]->WaitTimeOBJ->Shown());
  EXPECT_TRUE(UI().lobbyCharacter->activeGetBag) << "as after a new start";
}

// The server's message arrives before the game's own countdown ends, which is up to a second late.
TEST_F(CardPackTest, TheAvatarTakesTheReservedBagWhenThePreviousOneIsReady) {
  AddPack(Pouch, Now - 600, Now + 3);
  AddPack(Pouch, 0, 0, Now);
  lobby().SetAvatarCardPack();
  ASSERT_EQ(UI().lobbyCharacter->slotIndex, 0);
  Run(1);
  Receive<S2C_User_CardPack_Update>(std::vector{Record<st_cardpack_info>(0, Pouch, 1, Now - 600, Now + 3, 0),
      Record<st_cardpack_info>(1, Pouch, 1, Now + 3, Now + 603, 0)});
  Run(4);
  EXPECT_EQ(lobby().LobbyCardPackSlotList[0]->CurState, LobbyCardPackSlot::CaraPackState::CompleteOpen);
  EXPECT_TRUE(UI().lobbyCharacter->activeGetBag);
  EXPECT_EQ(UI().lobbyCharacter->slotIndex, 1) << "as after a new start";
}
