#include "account/user_info_manager.h"
#include "backend/patch/patch_server.h"
#include "tests/game_server.h"
#include "tests/journeys/player.h"

// A player fights a whole duel against a computer, by auto play, and is back in the lobby with what it brought.
TEST(BattleJourney, ADuelLeadsBackToTheLobby) {
  const tests::Folder folder;
  const tests::GameServer game{folder.At("accounts")};
  backend::PatchServer patches{tests::PackedFolder()};
  patches.SetGameServer(game.Address());
  tests::Player player{patches.VersionFileAddress()};
  ASSERT_TRUE(player.GetsToPrompt() && player.ChoosesGuest() && player.GetsToLobby() && player.Rests());

  // The server's clock keeps up with the client's, which runs as fast as it can.
  const auto sees = [&](const std::string& path, int seconds) {
    for (int second = 0; second < seconds && !player.program.Shows(path); ++second)
      tests::Frames(30, 1 / 30.f), game.Order("advance 1");
    return player.program.Shows(path);
  };
  ASSERT_TRUE(player.Tap("Battle/Duel") && sees("Matching_NEW", 5));
  game.Order("match");
  ASSERT_TRUE(sees("AutoButton", 30) && player.Tap("AutoButton"));
  ASSERT_TRUE(sees("BattleResultPopup/Button/CloseBtn", 1000));
  ASSERT_TRUE(player.Tap("BattleResultPopup/Button/CloseBtn") && sees("Battle/Duel", 30));
  EXPECT_TRUE(player.program.Until([] { return UserInfoManager::Instance().m_iRoyalPass == 20; }));  // they fly there
}
