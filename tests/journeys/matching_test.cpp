#include "backend/patch/patch_server.h"
#include "core/scene_change_manager.h"
#include "net/network_manager.h"
#include "protocol/battle_zone_generated.h"
#include "tests/backend/game_client.h"
#include "tests/journeys/program.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;

struct MatchingJourney : testing::Test {
  tests::Folder folder;
  tests::GameServer game{folder.At("accounts.json")};
  backend::PatchServer patches{tests::PackedFolder()};
  std::optional<tests::Program> program;

  void SetUp() override {
    patches.SetGameServer(game.Address());
    program.emplace(patches.VersionFileAddress());
  }
  bool Tap(const std::string& path) {
    return program->Until([&] { return program->Shows(path); }) && (program->Tap(path), true);
  }
  bool InLobby() {
    return program->Until([&] {
      return UIManager::Instance().currentUI == CurrentUIType::Lobby && !SceneChangeManager::Instance().IsLoading();
    });
  }
  // What opens by itself on the first day is closed again, until the battle's button can be pressed.
  bool Rests() {
    for (int quiet = 0, tries = 0; quiet < 3; ++tries) {
      if (tries > 60) return false;
      tests::Frames(20, 0.05f);
      ++quiet;
      if (program->Shows("AttendanceCheckUI")) program->Tap("AttendanceCheckUI/Touch"), quiet = 0;
      if (!PopupManager::Instance().PopupList.empty()) PopupManager::Instance().CloseLastPopup(), quiet = 0;
    }
    return true;
  }
};

TEST_F(MatchingJourney, PlayersMeetOrGiveUpWaiting) {
  ASSERT_TRUE(Tap("CommonPopup/btn_1_ok")) << "the content";
  ASSERT_TRUE(program->Until([&] { return program->Shows("TouchStartText"); }, 120));
  program->Tap("TouchStartEventButton");
  ASSERT_TRUE(Tap("GuestLoginBtn") && Tap("GuestLoginNotice/Panel/Ok"));
  ASSERT_TRUE(Tap("ServiceTermsPopup/Paper/AllAgree"));
  ASSERT_TRUE(InLobby());
  ASSERT_TRUE(Rests());

  ASSERT_TRUE(Tap("Battle/Duel"));
  ASSERT_TRUE(Tap("Matching_NEW/Cancel"));
  ASSERT_TRUE(program->Until([&] { return !program->Shows("Matching_NEW"); }));
  EXPECT_EQ(NetworkManager::Instance().BattleMatchingID, 0);
  tests::Frames(30, 0.05f);

  ASSERT_TRUE(Tap("Battle/Duel"));
  ASSERT_TRUE(program->Until([&] { return program->Shows("Matching_NEW"); }));
  tests::GameClient other(game.port());
  other.SignIn("other");
  other.Ask<S2C_User_Load_Data, C2S_User_Load_Data>(0);
  other.Ask<S2C_Matching_Enter, C2S_Matching_Enter>(static_cast<int>(BattleZoneType::PVP_Matching), 0);
  EXPECT_FALSE(other.Next<S2C_Matching_Complete>()->IsBot());
  EXPECT_TRUE(program->Until([] { return NetworkManager::Instance().BattleGameUserInfos.size() == 2; }));
  EXPECT_EQ(NetworkManager::Instance().BattleZoneType, BattleZoneType::PVP_Matching);
}
