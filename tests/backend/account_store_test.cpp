#include "backend/game/account_store.h"

#include <gmock/gmock.h>

#include "engine/files.h"
#include "protocol/collection_generated.h"
#include "tests/backend/game_client.h"
#include "tests/content.h"
#include "tests/support.h"

using backend::AccountStore;

TEST(AccountStore, OnlyCommittedChangesAreStored) {
  const tests::TemporaryFolder folder;
  int uaid = 0;
  {
    AccountStore store(folder.At("accounts"));
    const auto anna = store.Create();
    uaid = anna->uaid;
    anna->level = 3;
    store.Commit();
    store.BeginChange(*anna);
    anna->level = 4;
    const int rolled_back_uaid = store.Create()->uaid;
    store.RollBack();
    EXPECT_EQ(anna->level, 3);
    EXPECT_EQ(store.Find(rolled_back_uaid), nullptr);
    store.Save();
  }
  EXPECT_EQ(AccountStore(folder.At("accounts")).Find(uaid)->level, 3);
}

TEST(AccountStore, DeletedAccountsStayDeletedAndTheirIdsAreNotUsedAgain) {
  const tests::TemporaryFolder folder;
  int deleted_uaid = 0;
  {
    AccountStore store(folder.At("accounts"));
    const auto bert = store.Create();
    deleted_uaid = bert->uaid;
    store.Commit();
    store.Save();
    store.Delete(*bert);
    store.Save();
  }
  AccountStore store(folder.At("accounts"));
  EXPECT_EQ(store.Find(deleted_uaid), nullptr);
  EXPECT_GT(store.Create()->uaid, deleted_uaid) << "other accounts may still refer to the deleted uaid";
}

TEST(AccountStore, ANameWithInvalidUtf8CanBeReadAgain) {
  const tests::TemporaryFolder folder;
  int uaid = 0;
  {
    AccountStore store(folder.At("accounts"));
    const auto anna = store.Create();
    // The name contains an invalid byte, a truncated sequence, an overlong quotation mark, a surrogate, and a code
    // point above U+10FFFF.
    anna->nickname = "An\xff\xc3na \xe0\x80\xa2 \xed\xa0\x80 \xf4\x90\x80\x80";
    uaid = anna->uaid;
    store.Commit();
    store.Save();
  }
  const AccountStore store(folder.At("accounts"));
  EXPECT_TRUE(store.Find(uaid)->nickname.starts_with("An"));
}

// The folder may contain copies of account files that somebody has made. The store must only load files whose names are
// numbers.
TEST(AccountStore, CopiesAreIgnoredAndErrorsNameTheDamagedFile) {
  const tests::TemporaryFolder folder;
  const std::string accounts_folder = folder.At("accounts");
  const std::string path_without_extension = accounts_folder + "/1001";  // 1001 is the id of the first account
  {
    AccountStore store(accounts_folder);
    const auto anna = store.Create();
    store.Commit();
    store.Save();
    for (const char* copy : {" (copy).json", "-old.json", " a.json", ".1.json"})
      std::filesystem::copy_file(path_without_extension + ".json", path_without_extension + copy);
    store.BeginChange(*anna);
    anna->level = 9;
    store.Commit();
    store.Save();
  }
  EXPECT_EQ(AccountStore(accounts_folder).Find(1001)->level, 9);
  const auto expect_error_about = [&](const std::string& damaged_file) {
    EXPECT_THAT([&] { AccountStore{accounts_folder}; },
        testing::ThrowsMessage<std::exception>(testing::StartsWith(damaged_file)));
  };
  // This copy is damaged, since it has the name of account 1002, but contains account 1001.
  std::filesystem::copy_file(path_without_extension + ".json", accounts_folder + "/1002.json");
  expect_error_about(accounts_folder + "/1002.json");
  std::filesystem::resize_file(path_without_extension + ".json", 100);
  expect_error_about(path_without_extension);
}

TEST(AccountStore, FilesOfEarlierBuildsAreKeptUnderAnotherNameAndNotRead) {
  const tests::TemporaryFolder folder;
  const std::string path = folder.At("accounts/1001.json");
  // The second file has the same name as the first one, as if somebody had put it there later.
  const std::string old_files[] = {
      R"({"uaid":1001,"nickname":"Anna","created":5})", R"({"uaid":1001,"nickname":"Bert","created":6})"};
  for (const std::string& old_file : old_files) {
    engine::ReplaceFile(path, old_file);
    AccountStore store(folder.At("accounts"));
    EXPECT_TRUE(store.All().empty());
    store.Save();
  }
  EXPECT_EQ(engine::ReadFile(path + ".old"), old_files[0]);
  EXPECT_EQ(engine::ReadFile(path + ".old.old"), old_files[1]);
  EXPECT_EQ(AccountStore(folder.At("accounts")).Create()->uaid, 1002) << "other accounts may refer to 1001";
}

TEST(AccountStore, TheNextSaveRepeatsAFailedWrite) {
  const tests::TemporaryFolder folder;
  AccountStore store(folder.At("accounts"));
  const int uaid = store.Create()->uaid;
  // If Save writes more than 10 files, it syncs the whole disk instead of each file. A failed write must be noticed in
  // this case, too.
  for (int i = 0; i < 20; ++i) store.Create();
  store.Commit();
  const std::string blocked = folder.At("accounts/") + std::to_string(uaid) + ".json.new";
  std::filesystem::create_directories(blocked);  // Save can't write a file where there is a folder
  tests::ExpectFault(blocked);
  store.Save();
  EXPECT_EQ(store.unsaved(), std::set{uaid})
      << "until the account is saved, the server must hold back its answers to the player";
  std::filesystem::remove(blocked);
  store.Save();
  EXPECT_TRUE(store.unsaved().empty());
  EXPECT_TRUE(AccountStore(folder.At("accounts")).Find(uaid));
}

TEST(AccountStore, ASecondServerCannotOpenTheSameAccounts) {
  const tests::TemporaryFolder folder;
  tests::GameServer server{folder.At("accounts")};
  EXPECT_THROW(tests::GameServer{folder.At("accounts")}, std::runtime_error);
  server.Kill();
  server.Start();  // fails if the killed server still blocks the accounts
}

TEST(GameServer, ADamagedRequestIsAnsweredWithAnError) {
  using namespace NetworkVeltrane;
  const tests::TemporaryFolder folder;
  const tests::GameServer server{folder.At("accounts")};
  tests::GameClient anna(server.port());
  anna.SignIn("anna");
  anna.Send(Packet(PacketId<C2S_User_Card_Upgrade>, std::array<std::uint8_t, 4>{9, 9, 9, 9}));  // no valid message
  EXPECT_NE(anna.Next<S2C_User_Card_Upgrade>()->NResult(), 0);
}
