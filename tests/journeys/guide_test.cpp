// A player follows the guide to the end of a mission, and finds a present in the mail.
#include "account/sub_mission_info.h"
#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "progression/guide_mission_ui.h"
#include "progression/mail_ui.h"
#include "progression/sub_mission_slot.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "ui/ui_manager.h"

TEST(GuideJourney, AMissionIsFinishedAndAMailTaken) {
  const tests::Folder server;
  const tests::GameServer game{server.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  patches.SetGameServer(game.Address());
  tests::Player player{patches.VersionFileAddress()};
  tests::Program& program = player.program;
  ASSERT_TRUE(player.GetsReady());
  const UserInfoManager& account = UserInfoManager::Instance();
  const UIManager& ui = UIManager::Instance();

  ASSERT_TRUE(player.Tap("LobbyUI/Pager/Pages/Home/Sides/Guide"));
  for (size_t step = 0; step < 4; ++step) {
    game.Order("step");
    const SubMissionSlot& slot = *ui.guideMissionUI->slotList[step];
    ASSERT_TRUE(program.Until([&] { return slot.RewardReciveOn->Shown(); }, 5)) << step;
    tests::Frames(10);
    engine::Input::Tap(*slot.RewardReciveOn);
    ASSERT_TRUE(program.Until([&] { return slot.ReceiveComplete->Shown(); }, 5)) << step;
    ASSERT_TRUE(player.Settles());
  }
  ASSERT_TRUE(player.Tap("GuideMissionUI/Mission/Reward/Take"));
  ASSERT_TRUE(player.Settles());
  ASSERT_TRUE(player.Tap("MissionClearPopup/Card/Ok"));
  EXPECT_EQ(account.MissionID, 2);
  EXPECT_TRUE(program.Until([&] { return ui.guideMissionUI->slotList[0]->Active->Shown(); }, 5));
  ASSERT_TRUE(player.Tap("GuideMissionUI/Close") && player.GetsToLobby());
  tests::Frames(40, 0.05f);

  game.Order("mail 1 777 For you");
  ASSERT_TRUE(program.Until([&] { return account.UserPostInfoList.size() == 2; }, 5));
  ASSERT_TRUE(player.Tap("LobbyUI/Pager/Pages/Home/Sides/Mail"));
  tests::Frames(10);
  const int gold = account.m_iGold;
  engine::Input::Tap(ui.mailUI->slotList[1]->object());
  ASSERT_TRUE(player.Tap("MailBoxPopup/Card/Take"));
  EXPECT_TRUE(program.Until([&] { return account.m_iGold == gold + 777; }, 5));
  ASSERT_TRUE(player.Settles());
  EXPECT_EQ(account.UserPostInfoList.size(), 1u);
}
