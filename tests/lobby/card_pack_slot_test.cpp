// Tests the lobby's slots for card packs, and the avatar above these slots, which holds one of the packs.
#include "engine/services_stand_ins.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/lobby_card_pack_spine.h"
#include "lobby/lobby_character.h"
#include "protocol/account_generated.h"
#include "tests/lobby/screens.h"
#include "ui/countdown.h"

using tests::RunFrames;
using State = LobbyCardPackSlot::CaraPackState;

static constexpr int Pouch = 9001000, Satchel = 9002000, Trunk = 9003000;

struct CardPackSlotTest : tests::Lobby {
  static LobbyCardPackSlot& Slot(int index) { return *lobby().LobbyCardPackSlotList[index]; }
  static LobbyCharacter& character() { return *UI().lobbyCharacter; }
};

TEST_F(CardPackSlotTest, ASlotShowsTheStateOfItsPack) {
  AddPack(Pouch);
  AddPack(Satchel, Now - 100, Now + 3700);
  AddPack(Trunk, Now - 9000, Now - 10);
  AddPack(Trunk, Now - 100, Now + 100, Now);  // a reserved pack is shown as reserved, whatever its other times are
  Open();
  const State states[] = {State::NeedOpen, State::WaitTime, State::CompleteOpen, State::Reserve};
  for (int i = 0; i < 4; ++i) {
    LobbyCardPackSlot& slot = Slot(i);
    EXPECT_EQ(slot.CurState, states[i]) << i;
    EXPECT_EQ(slot.NeedOpen->active(), states[i] == State::NeedOpen);
    EXPECT_EQ(slot.WaitTimeOBJ->active(), states[i] == State::WaitTime);
    EXPECT_EQ(slot.CompleteOpen->active(), states[i] == State::CompleteOpen);
    EXPECT_EQ(slot.ReserveOn->active(), states[i] == State::Reserve);
  }
  EXPECT_EQ(*Slot(0).OpenTime->text, "1시간");
  EXPECT_EQ(*Slot(1).WatiTime->text, "1시간 1분");
  EXPECT_EQ(Slot(1).LobbyCardPackSpineComponent->skeleton->skin, "Bag_Satchel");
  EXPECT_EQ(character().slotIndex, 1);
  EXPECT_TRUE(character().CardPackObj->active());
}

TEST_F(CardPackSlotTest, ANewPackJumpsOnceWhenTheHomePageIsShown) {
  using namespace NetworkVeltrane;
  AddPack(0);  // an empty slot
  Open();
  const SceneObject& pack = *Slot(0).LobbyCardPackSpineObject;
  const float ground_y = pack.position->y;
  const auto highest_jump = [&] {
    float highest = 0;
    for (int i = 0; i < 40; ++i) {
      RunFrames(1, 0.02f);
      highest = std::max(highest, pack.position->y - ground_y);
    }
    return highest;
  };
  ShowPage(PanelHolder::Shop);
  // The first message says that the player has won the pack, and the second one that its unlocking has begun.
  for (const auto unlock_start : {std::int64_t(0), Now})
    tests::Screens::Receive<S2C_User_Data_Changed>(0, nullptr, nullptr,
        RecordList<st_cardpack_info>{{.NID = Pouch,
            .NClass = 1,
            .TOpenTime = unlock_start,
            .TWaitTime = unlock_start ? unlock_start + 100 : 0}});
  EXPECT_EQ(highest_jump(), 0);
  ShowPage(PanelHolder::Home);
  EXPECT_GT(highest_jump(), 50);
  EXPECT_EQ(pack.position->y, ground_y);
  EXPECT_EQ(highest_jump(), 0) << "the pack only jumps once";
}

TEST_F(CardPackSlotTest, TheServersClockDecidesWhenAPackIsReady) {
  AddPack(Pouch, Now - 100, Now + 5);
  Open();
  UI().SetRewardUI({{1, 5}}, Vector3(), nullptr);  // the reward page covers the lobby; the slot must still change
  Slot(0).UpdateCardPackSlot();
  EXPECT_EQ(Slot(0).CurState, State::WaitTime);
  EXPECT_TRUE(character().activeGetBag);
  engine::Device::SetUnixTime(static_cast<double>(Now) - 5000);  // the device's clock is wrong
  RunFrames(60, 0.1f);
  EXPECT_EQ(Slot(0).CurState, State::CompleteOpen);
  EXPECT_FALSE(character().activeGetBag);
}

TEST_F(CardPackSlotTest, AReadyPackDoesNotCancelTheNotificationOfAnotherPack) {
  engine::StandIns::Reset();
  AddPack(Pouch, Now - 100, Now + 3700);
  AddPack(Trunk, Now - 9000, Now - 10);
  Open();
  EXPECT_EQ(engine::StandIns::Instance().notifications.size(), 1u);
}

TEST_F(CardPackSlotTest, TheRemainingTimeDecidesTheTextAndThePrice) {
  const std::pair<int, std::string> times[] = {{7530, "2시간 5분"}, {3620, "1시간"}, {60, "1분"}, {59, "59초"}};
  for (const auto& [seconds, text] : times) EXPECT_EQ(Countdown::TimeSTR(TimeSpan::FromSeconds(seconds)), text);

  // Each period of 600 seconds that has begun costs 10 jewels. Fractions of a second don't count.
  User().CardPackDirectCashOpenTime = 600;
  User().CardPackOpenCashAmount = 10;
  const std::pair<double, int> prices[] = {
      {3601, 70}, {3600.4, 60}, {600, 10}, {1, 10}, {0.5, 0}, {2.5e11, std::numeric_limits<int>::max()}};
  for (const auto& [seconds, price] : prices) EXPECT_EQ(LobbyCardPackSlot::OpenNowPrice(seconds), price) << seconds;
  User().CardPackDirectCashOpenTime = 0;
  EXPECT_EQ(LobbyCardPackSlot::OpenNowPrice(7200), 10) << "a period of 0 seconds must not cause a division by 0";
}

TEST_F(CardPackSlotTest, TouchesPlayTheAvatarsAnimationsInTurnExceptDuringMatchmaking) {
  Open();
  const auto touch = [&] {
    Tap(character().Face->object());
    std::string state = character().animator->state();
    RunFrames(100, 0.02f);
    return state;
  };
  EXPECT_EQ(touch(), "Hop");
  EXPECT_EQ(touch(), "Spin");
  EXPECT_EQ(touch(), "Bow");
  EXPECT_EQ(touch(), "Hop");
  character().SetMatchingAnimation(true);
  EXPECT_EQ(touch(), "Search");
  character().SetMatchingAnimation(false);
  RunFrames(1);
  EXPECT_EQ(character().animator->state(), "Stand");
}

TEST_F(CardPackSlotTest, ASwipeOnTheAvatarTurnsThePage) {
  Open();
  const Vector2 start = UI().LobbyUICanvas->ToScreen(engine::WorldPosition(character().Face->object()));
  engine::Input::Press(start);
  RunFrames(1, 0.02f);
  for (int i = 1; i <= 3; ++i) {
    engine::Input::Move(start - Vector2{60.f * static_cast<float>(i), 0});
    RunFrames(1, 0.02f);
  }
  engine::Input::Release(start - Vector2{180, 0});
  RunFrames(100, 0.02f);
  EXPECT_EQ(lobby().curIndex, PanelHolder::Events);
  EXPECT_FALSE(character().isDrag);
}
