#include "backend/game/account_store.h"
#include "protocol/profile_generated.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using backend::AccountStore;

TEST(AccountStore, KeepsWhatWasCommittedAndNothingElse) {
  const tests::Folder folder;
  const std::string files = folder.At("accounts");
  int dropped = 0, kept = 0;
  {
    AccountStore store(files);
    const auto anna = store.Create();
    anna->level = 3;
    store.Commit();
    store.Change(*anna);
    anna->level = 4;
    const int failed = store.Create()->uaid;
    store.RollBack();
    EXPECT_EQ(anna->level, 3);
    EXPECT_EQ(store.Find(failed), nullptr);

    const auto bert = store.Create();
    store.Commit();
    store.Save();
    store.Drop(*bert);
    store.Save();
    kept = anna->uaid, dropped = bert->uaid;
  }
  AccountStore store(files);
  EXPECT_EQ(store.Find(kept)->level, 3);
  EXPECT_EQ(store.Find(dropped), nullptr);
  EXPECT_GT(store.Create()->uaid, dropped);  // friends' lists still name it
}

TEST(AccountStore, AFailedRequestIsAnswered) {
  using namespace NetworkVeltrane;
  const tests::Folder folder;
  const tests::GameServer server{folder.At("accounts")};
  tests::GameClient anna(server.port());
  anna.SignIn("anna");
  EXPECT_TRUE((anna.Ask<S2C_User_Profile_Load, C2S_User_Profile_Load>(1, 0)));  // of nobody
}
