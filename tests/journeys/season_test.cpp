#include "engine/input.h"
#include "progression/class_progress_page.h"
#include "progression/class_progress_ui.h"
#include "progression/season_pass_item.h"
#include "progression/season_pass_ui.h"
#include "tests/journeys/journey.h"
#include "ui/ui_manager.h"

struct SeasonJourney : tests::Journey {};

TEST_F(SeasonJourney, RewardsOfTheSeasonPassAndOfClassesCanBeTaken) {
  game_server.Order("sold 201");     // the player buys the season pass
  game_server.Order("give 21 400");  // 400 trophies
  ASSERT_TRUE(player->program.WaitUntil([&] { return User().m_bSeasonPass && User().m_iTrophy == 400; }, 600));
  ASSERT_TRUE(player->CloseAutomaticPopups());
  const auto takes_reward = [&](const Ref<SceneObject>& take_button, const Ref<SceneObject>& taken_mark) {
    engine::Input::Tap(*take_button);
    return player->program.WaitUntil([&] { return taken_mark->active(); }, 600) && player->CloseRewards();
  };

  ASSERT_TRUE(player->Tap("LobbyUI/Top/Pass"));
  tests::RunFrames(20, 0.05f);
  const SeasonPassItem& tier = *UI().seasonPassUI->itemList[0];
  const int gold = User().m_iGold;
  EXPECT_TRUE(takes_reward(tier.FreeReceiveObj, tier.FreeReceiveComplete));
  EXPECT_EQ(User().m_iGold, gold + tier.data->FreeRewardAmount);
  EXPECT_TRUE(takes_reward(tier.ReceiveObj, tier.ReceiveComplete));
  ASSERT_TRUE(player->Tap("SeasonPassUI/Close") && player->WaitForLobby() && player->CloseAutomaticPopups());

  ASSERT_TRUE(player->Tap("LobbyUI/Pager/Pages/Home/Sides/Class"));
  tests::RunFrames(60, 0.05f);  // until the player's class has scrolled into view
  const ClassProgressCard& card = *UI().classProgressUI->PageList[User().m_iClass - 1]->list[0];
  EXPECT_TRUE(takes_reward(card.ReceiveObj->Find("Button"), card.ReceiveComplete));
  EXPECT_TRUE(player->Tap("ClassProgressUI/Close") && player->WaitForLobby());
}
