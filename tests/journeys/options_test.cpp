#include "account/user_post_info.h"
#include "engine/input.h"
#include "net/network_manager.h"
#include "tests/journeys/journey.h"

struct OptionsJourney : tests::Journey {};

// A guest links the account, changes options, and finally deletes the account.
TEST_F(OptionsJourney, LinkedAccountAndOptionsAreKeptUntilTheAccountIsDeleted) {
  tests::Program& program = player->program;
  const auto opens_account_options = [&] {
    return player->Tap("Sides/Menu") && player->Tap("MenuList/Settings") && player->Tap("GameOption/Card/AuthTab");
  };
  const int account_id = Network().AccountUID;

  ASSERT_TRUE(
      opens_account_options() && player->Tap("GameOption/Card/Account/Apple") && player->Tap("GameOption/Link/Ok"));
  ASSERT_TRUE(player->Tap("GameOption/Message/Ok"));
  EXPECT_EQ(program.Text("GameOption/Card/Account/Apple"), "애플로 로그인중");
  ASSERT_TRUE(player->Tap("GameOption/Card/PushTab") && player->Tap("GameOption/Card/Push/Season/On"));
  ASSERT_TRUE(player->Tap("GameOption/Card/Close") && opens_account_options());

  ASSERT_TRUE(player->Tap("GameOption/Card/Account/Language/Change"));
  engine::Input::Tap(*program.Find("GameOption/Languages/List")->children()[1]);  // English
  ASSERT_TRUE(player->Tap("GameOption/Languages/Ok") && player->Tap("CommonPopup/btn_2_ok"));
  ASSERT_TRUE(player->GetsToPrompt() && player->Tap("TouchStartEventButton") && player->GetsToLobby());
  EXPECT_EQ(Network().AccountUID, account_id);
  EXPECT_TRUE(User().UserGameOptionInfo.Push_Season);
  ASSERT_TRUE(player->ClosesFirstDayPopups() && opens_account_options());
  EXPECT_EQ(program.Text("GameOption/Card/Account/Apple"), "Signed in with Apple");
  EXPECT_EQ(User().UserPostInfoList[0]->Title, "Welcome to Quillmarch") << "mails from before are translated, too";

  ASSERT_TRUE(player->Tap("GameOption/Card/Account/More/Leave") && player->Tap("GameOption/Leave/Ok"));
  ASSERT_TRUE(player->GetsToPrompt() && player->SignsInAsGuest() && player->GetsToLobby());
  EXPECT_NE(Network().AccountUID, account_id);
}
