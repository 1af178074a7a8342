#include "engine/input.h"
#include "progression/guide_mission_ui.h"
#include "progression/mail_ui.h"
#include "progression/sub_mission_slot.h"
#include "tests/journeys/journey.h"
#include "ui/ui_manager.h"

struct GuideJourney : tests::Journey {};

TEST_F(GuideJourney, AFinishedMissionAndAMailGiveTheirRewards) {
  tests::Program& program = player->program;

  ASSERT_TRUE(player->Tap("LobbyUI/Pager/Pages/Home/Sides/Guide"));
  for (size_t step = 0; step < 4; ++step) {
    game_server.Order("step");  // completes the current step of the mission
    const SubMissionSlot& slot = *UI().guideMissionUI->slotList[step];
    ASSERT_TRUE(program.WaitUntil([&] { return slot.RewardReciveOn->Shown(); }, 5)) << step;
    tests::RunFrames(10);
    engine::Input::Tap(*slot.RewardReciveOn);
    ASSERT_TRUE(program.WaitUntil([&] { return slot.ReceiveComplete->Shown(); }, 5)) << step;
    ASSERT_TRUE(player->CloseRewards());
  }
  ASSERT_TRUE(player->Tap("GuideMissionUI/Mission/Reward/Take"));
  ASSERT_TRUE(player->CloseRewards());
  ASSERT_TRUE(player->Tap("MissionClearPopup/Card/Ok"));
  EXPECT_EQ(User().MissionID, 2);
  EXPECT_TRUE(program.WaitUntil([&] { return UI().guideMissionUI->slotList[0]->Active->Shown(); }, 5));
  ASSERT_TRUE(player->Tap("GuideMissionUI/Close") && player->WaitForLobby());
  tests::RunFrames(40, 0.05f);

  game_server.Order("mail 1 777 For you");  // a mail with 777 gold and the title "For you"
  ASSERT_TRUE(program.WaitUntil([&] { return User().UserPostInfoList.size() == 2; }, 5));
  ASSERT_TRUE(player->Tap("LobbyUI/Pager/Pages/Home/Sides/Mail"));
  tests::RunFrames(10);
  const int gold = User().m_iGold;
  engine::Input::Tap(UI().mailUI->slotList[1]->object());
  ASSERT_TRUE(player->Tap("MailBoxPopup/Card/Take"));
  EXPECT_TRUE(program.WaitUntil([&] { return User().m_iGold == gold + 777; }, 5));
  ASSERT_TRUE(player->CloseRewards());
  EXPECT_EQ(User().UserPostInfoList.size(), 1u);
}
