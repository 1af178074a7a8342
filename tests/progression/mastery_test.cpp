#include "progression/mastery.h"

#include "account/mastery_info_data.h"
#include "lobby/card_level_up_ui.h"
#include "progression/mastery_popups.h"
#include "protocol/collection_generated.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;
using namespace tests;

namespace {

constexpr int GoldID = 1, JewelsID = 2;

struct MasteryTest : Screens {
  FakeServer server;

  void SetUp() override {
    Screens::SetUp();
    User().CreateUserMasteryList();
    Lobby::Open();
    Connect(server);
    UI().SetMasteryUI();
    Run(0.1f);
  }
  static Mastery& page() { return *UI().MasteryUI; }
  static MasteryIcon& Icon(int id) { return *page().MasteryIconList[id - 1]; }
  static void ReceiveLevel(int mastery, int level, int remaining_points) {
    Receive<S2C_User_Mastery_LevelUP>(0, User().CurMasteryIndex, Record<MasteryInfo>(mastery, level), remaining_points);
  }
};

TEST_F(MasteryTest, AMasteryIsLearnedInOnePresetAndResetInAll) {
  EXPECT_FALSE(page().ResetBtn->object().active());
  User().AddUserMasteryDeckNameInfo(1, "Siege");
  page().OnClickMasteryIndex(1);
  EXPECT_EQ(*page().MasteryDeckNmaeText->text, "Siege");
  User().GetMasteryDeckInfo(1)->MasteryPoint = 4;
  Icon(3).OnClickIcon();
  MasteryLevelUpPopup::GetPopup()->useBtn->Click();
  ASSERT_TRUE(
      WaitUntil([&] { return server.Names().ends_with("C2S_User_Mastery_DeckChange C2S_User_Mastery_LevelUP"); }));
  EXPECT_EQ(server.Last().Read<C2S_User_Mastery_LevelUP>()->NID(), 3);

  Run(1);
  Icon(4).OnClickIcon();
  const Button& use_button = *MasteryLevelUpPopup::GetPopup()->useBtn;
  EXPECT_FALSE(use_button.interactable) << "the remaining points are not known yet";
  ReceiveLevel(3, 1, 3);
  EXPECT_TRUE(use_button.interactable);
  EXPECT_EQ(*page().MasteryPoint->text, "3");
  EXPECT_TRUE(Icon(3).ON_Obj->active() && Icon(3).ActiveEffect->active());
  page().OnClickMasteryIndex(0);
  EXPECT_FALSE(Icon(3).ON_Obj->active()) << "the mastery is not learned in the other preset";
  EXPECT_TRUE(page().ResetBtn->object().active());

  page().OnClickMasteryIndex(1);
  Icon(3).OnClickIcon();
  EXPECT_TRUE(MasteryLevelUpPopup::GetPopup()->NowLevelObj->active());
  const int jewels = User().m_iJewel;
  Receive<S2C_User_Mastery_Refresh>(0, 7, std::vector{Record<ItemInfo>(JewelsID, -50)});
  EXPECT_FALSE(MasteryLevelUpPopup::GetPopup()->NowLevelObj->active());
  EXPECT_EQ(User().m_iJewel, jewels - 50);
  EXPECT_EQ(*page().MasteryPoint->text, "7");
  EXPECT_EQ(*page().MasteryDeckNmaeText->text, "Siege") << "a reset keeps the names of the presets";
  EXPECT_FALSE(page().ResetBtn->object().active());
}

TEST_F(MasteryTest, MovingToAnotherServerEnablesTheLearnButtonAgain) {
  User().GetMasteryDeckInfo(0)->MasteryPoint = 4;
  Icon(3).OnClickIcon();
  Button& use_button = *MasteryLevelUpPopup::GetPopup()->useBtn;
  use_button.Click();
  Run(1);
  Icon(4).OnClickIcon();
  EXPECT_FALSE(use_button.interactable);
  // The client moves to another server, which will not answer the request to learn mastery 3.
  Receive<S2C_ReLogin>(5, "127.0.0.1", server.port());
  EXPECT_TRUE(use_button.interactable);
}

// When the player reaches a new level, the lobby first plays an animation. Only then does the client add the mastery
// points of this level. If the server sends the player's number of mastery points during the animation, this number
// already includes the new points. The client must not add them twice.
TEST_F(MasteryTest, PointsOfANewPlayerLevelAreAddedOnceIfAMasteryIsLearnedMeanwhile) {
  User().GetMasteryDeckInfo(0)->MasteryPoint = 3;
  UI().SetCardLevelUpUI(0, 5, /*add_level=*/1, /*add_mastery_point=*/2);
  UI().cardLevelUpUI->OnClickLobby();
  ReceiveLevel(3, 1, 3 + 2 - 1);  // 2 points for the new player level, and 1 spent on the mastery
  EXPECT_EQ(*page().MasteryPoint->text, "2");
  EXPECT_TRUE(WaitUntil([] { return User().m_level == 2; }, 0.05f));
  EXPECT_EQ(*page().MasteryPoint->text, "4");
  EXPECT_EQ(*page().Level->text, "LV2");
}

TEST_F(MasteryTest, TheLastPresetNeedsTheSeasonPass) {
  for (const bool has_pass : {false, true}) {
    User().m_bSeasonPass = has_pass;
    page().Refresh();
    SceneObject& last_preset = *page().DeckToggleList.back();
    EXPECT_EQ(last_preset.Get<Button>()->interactable, has_pass);
    EXPECT_EQ(last_preset.Get<MasteryDeckToggle>()->LockObject->active(), !has_pass);
  }
}

TEST_F(MasteryTest, ThePopupShowsTheEffectsOfTheCurrentAndNextLevel) {
  const struct {
    int mastery, level, points;
    const char *current_effect, *next_effect;  // empty if the effect is hidden
    int cost;
    bool can_learn;
  } cases[] = {
      {1, 0, 1, "", "캐릭터 체력 <color=#FFC600>0.5%</color> 증가", 1, true},
      {1, 2, 0, "캐릭터 체력 <color=#FFC600>1%</color> 증가",
          "캐릭터 체력 <color=#FFC600>1.5%</color> <color=#B4EF00>(+0.5%)</color> 증가", 1, false},
      {4, 3, 9, "캐릭터 스킬 방어력 <color=#FFC600>6</color> 증가",
          "캐릭터 스킬 방어력 <color=#FFC600>8</color> <color=#B4EF00>(+2)</color> 증가", 2, true},
      {9, 10, 99, "보스 방어력 <color=#FFC600>30%</color> 감소", "", 0, false},
  };
  for (const auto& [mastery, level, points, current_effect, next_effect, cost, can_learn] : cases) {
    SCOPED_TRACE(std::to_string(mastery) + " at level " + std::to_string(level));
    ReceiveLevel(mastery, level, points);
    Icon(mastery).OnClickIcon();
    const MasteryLevelUpPopup& popup = *MasteryLevelUpPopup::GetPopup();
    EXPECT_EQ(popup.NowLevelObj->active() ? *popup.NowLevelDec->text : "", current_effect);
    EXPECT_EQ(popup.NextLevelObj->active() ? *popup.NextLevelDec->text : "", next_effect);
    if (*next_effect) EXPECT_EQ(*popup.NextLevelCost->text, engine::Format("소울 에너지 {0} 필요", cost));
    EXPECT_EQ(popup.useBtn->object().active(), can_learn);
  }
}

TEST_F(MasteryTest, ADoublePressRequestsOneResetAndClosingThePageEndsItsTouchLock) {
  UI().MasteryUICanvas->touchable = false;  // the tutorial does this when it opens the page
  const auto popup = MasteryResetPopup::ShowMasteryResetPopup(GoldID, User().m_iGold + 1);
  popup->OnClickReset();
  EXPECT_TRUE(popup->object().active()) << "the reset is too expensive";
  popup->SetPopup(GoldID, 0);
  popup->OnClickReset();
  popup->OnClickReset();
  ASSERT_TRUE(WaitUntil([&] { return server.Names().ends_with(" C2S_User_Mastery_Refresh"); }));
  page().OnClickLobby();
  Run(1);
  EXPECT_EQ(ReceivedRequests<C2S_User_Mastery_Refresh>(server).size(), 1u);
  EXPECT_TRUE(UI().MasteryUICanvas->touchable && UI().currentUI == CurrentUIType::Lobby);
}

}  // namespace
