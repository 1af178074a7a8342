// A player climbs: through the tiers of the season pass, and up the ladder of the classes.
#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "engine/input.h"
#include "progression/class_progress_page.h"
#include "progression/class_progress_ui.h"
#include "progression/season_pass_item.h"
#include "progression/season_pass_ui.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"
#include "ui/ui_manager.h"

TEST(SeasonJourney, RewardsOfTheClimbAreTaken) {
  const tests::Folder server;
  const tests::GameServer game{server.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  patches.SetGameServer(game.Address());
  tests::Player player{patches.VersionFileAddress()};
  ASSERT_TRUE(player.GetsReady());
  const UserInfoManager& account = UserInfoManager::Instance();
  const UIManager& ui = UIManager::Instance();
  game.Order("sold 201"), game.Order("give 21 400");
  ASSERT_TRUE(player.program.Until([&] { return account.m_bSeasonPass && account.m_iTrophy == 400; }, 600));
  ASSERT_TRUE(player.Rests());
  const auto takes = [&](const Ref<SceneObject>& ready, const Ref<SceneObject>& taken) {
    engine::Input::Tap(*ready);
    return player.program.Until([&] { return taken->active(); }, 600) && player.Settles();
  };

  ASSERT_TRUE(player.Tap("LobbyUI/Top/Pass"));
  tests::Frames(20, 0.05f);
  const SeasonPassItem& tier = *ui.seasonPassUI->itemList[0];
  const int gold = account.m_iGold;
  EXPECT_TRUE(takes(tier.FreeReceiveObj, tier.FreeReceiveComplete));
  EXPECT_EQ(account.m_iGold, gold + tier.data->FreeRewardAmount);
  EXPECT_TRUE(takes(tier.ReceiveObj, tier.ReceiveComplete));
  ASSERT_TRUE(player.Tap("SeasonPassUI/Close") && player.GetsToLobby() && player.Rests());

  ASSERT_TRUE(player.Tap("LobbyUI/Pager/Pages/Home/Sides/Class"));
  tests::Frames(60, 0.05f);  // until the player's place is in view
  const ClassProgressCard& card = *ui.classProgressUI->PageList[static_cast<size_t>(account.m_iClass - 1)]->list[0];
  EXPECT_TRUE(takes(card.ReceiveObj, card.ReceiveComplete));
  EXPECT_TRUE(player.Tap("ClassProgressUI/Close") && player.GetsToLobby());
}
