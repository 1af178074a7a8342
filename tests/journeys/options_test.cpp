#include "account/user_post_info.h"
#include "engine/input.h"
#include "lobby/game_option.h"
#include "net/network_manager.h"
#include "tests/journeys/journey.h"
#include "ui/ui_manager.h"

struct OptionsJourney : tests::Journey {};

TEST_F(OptionsJourney, OptionsChangedAfterALostConnectionAreKept) {
  ASSERT_TRUE(player->Tap("Sides/Menu") && player->Tap("MenuList/Settings"));
  game_server.Order("cut");
  ASSERT_TRUE(player->program.WaitUntil([&] { return player->program.Shows("SystemPopup"); }));
  GameOptionInfo options = User().UserGameOptionInfo;
  options.Game_EffectSoundVolume = 7;
  options.Push_Season = !options.Push_Season;  // the server stores this option, but not the volume
  UI().GameOptionUI->CurrentOptionInfo = options;
  ASSERT_TRUE(player->Tap("SystemPopup/OkBtn") && player->GetToStartPrompt() && player->Tap("TouchStartEventButton"));
  ASSERT_TRUE(player->WaitForLobby());
  EXPECT_EQ(User().UserGameOptionInfo.Game_EffectSoundVolume, 7);
  EXPECT_EQ(User().UserGameOptionInfo.Push_Season, options.Push_Season);
  ASSERT_TRUE(RestartToLobby());
  EXPECT_EQ(User().UserGameOptionInfo.Push_Season, options.Push_Season)
      << "the server has stored the change, and sends it at each sign-in";
}

// A guest links the account with Apple, changes options, and finally deletes the account.
TEST_F(OptionsJourney, LinkedAccountAndOptionsAreKeptUntilTheAccountIsDeleted) {
  tests::Program& program = player->program;
  const auto opens_account_options = [&] {
    return player->Tap("Sides/Menu") && player->Tap("MenuList/Settings") && player->Tap("GameOption/Card/AuthTab");
  };
  const int account_id = Network().AccountUID;

  ASSERT_TRUE(
      opens_account_options() && player->Tap("GameOption/Card/Account/Apple") && player->Tap("GameOption/Link/Ok"));
  ASSERT_TRUE(player->Tap("GameOption/Message/Ok"));
  EXPECT_EQ(program.Text("GameOption/Card/Account/Apple"), "애플로 로그인 중");
  ASSERT_TRUE(player->Tap("GameOption/Card/PushTab") && player->Tap("GameOption/Card/Push/Season/On"));
  ASSERT_TRUE(player->Tap("GameOption/Card/Close") && opens_account_options());

  ASSERT_TRUE(player->Tap("GameOption/Card/Account/Language/Change"));
  engine::Input::Tap(*program.Find("GameOption/Languages/List")->children()[1]);  // English
  ASSERT_TRUE(player->Tap("GameOption/Languages/Ok") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(player->GetToStartPrompt() && player->Tap("TouchStartEventButton") && player->WaitForLobby());
  EXPECT_EQ(Network().AccountUID, account_id);
  EXPECT_TRUE(User().UserGameOptionInfo.Push_Season);
  ASSERT_TRUE(player->CloseAutomaticPopups() && opens_account_options());
  EXPECT_EQ(program.Text("GameOption/Card/Account/Apple"), "Signed in with Apple");
  EXPECT_EQ(User().UserPostInfoList[0]->Title, "Welcome to Quillmarch")
      << "mails that arrived before the change of language are translated, too";

  ASSERT_TRUE(player->Tap("GameOption/Card/Account/More/Leave") && player->Tap("GameOption/Leave/Ok"));
  ASSERT_TRUE(player->GetToStartPrompt() && player->SignInAsGuest() && player->WaitForLobby());
  EXPECT_NE(Network().AccountUID, account_id);
}
