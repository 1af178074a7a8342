#include "engine/services_stand_ins.h"

#include <fmt/format.h>

#include "tests/support.h"

using engine::Analytics, engine::IdentityService, engine::Outcome, engine::Services, engine::StandIns;

struct ServicesTest : testing::Test {
  void SetUp() override { StandIns::Reset(); }
  void TearDown() override { StandIns::Reset(); }
  StandIns& stand_ins = StandIns::Instance();
  engine::Object owner;
  std::string callbacks;
};

TEST_F(ServicesTest, ServicesAnswerInTheNextFrame) {
  IdentityService& identity = Services::Identity();
  const Action<> changed{&owner, [&] { callbacks += identity.CurrentUser() ? "user; " : "nobody; "; }};
  const IdentityService::SignedIn signed_in{&owner,
      [&](Outcome outcome, std::string problem) { callbacks += outcome == Outcome::Done ? "done; " : problem + "; "; }};
  identity.AddListener(changed);
  identity.SignIn({.provider = "google", .token = "secret"}, signed_in);
  EXPECT_EQ(callbacks, "");
  tests::RunFrames(1);
  EXPECT_EQ(callbacks, "nobody; user; done; ");
  EXPECT_EQ(identity.CurrentUser()->providers, List<std::string>{"google.com"});

  callbacks.clear();
  stand_ins.sign_in_outcome = Outcome::Failed;
  identity.SignOut();
  identity.SignIn({.provider = "twitter", .token = "secret"}, signed_in);
  stand_ins.never_answers = true;
  identity.SignIn({.provider = "facebook", .token = "secret"}, signed_in);
  tests::RunFrames(1);
  EXPECT_EQ(callbacks, "nobody; refused; ") << "only the sign-in with twitter is answered";
  EXPECT_EQ(stand_ins.calls, (List<std::string>{"Identity: sign in with google", "Identity: sign out",
                                 "Identity: sign in with twitter", "Identity: sign in with facebook"}));
  identity.RemoveListener(changed);
}

TEST_F(ServicesTest, AnAdvertIsLoadedWatchedAndRewarded) {
  auto video = Services::AdMob().Create("unit");
  video->Loaded.Add({&owner, [&] { callbacks += "loaded; "; }});
  video->Earned.Add({&owner, [&](std::optional<double> amount) { callbacks += fmt::format("earned {}; ", *amount); }});
  video->Closed.Add({&owner, [&] { callbacks += "closed; "; }});
  video->Load();
  tests::RunFrames(1);
  EXPECT_TRUE(video->loaded());
  video->Show();
  tests::RunFrames(1);
  EXPECT_EQ(callbacks, "loaded; earned 1; closed; ");
  video->Show();
  video = nullptr;  // destroyed while it plays
  tests::RunFrames(1);
  EXPECT_EQ(callbacks, "loaded; earned 1; closed; ");
}

TEST_F(ServicesTest, RecordsCallsWithTheirParametersAndParsesAttributionData) {
  Services::Analytics().Log(Analytics::LevelUp, {{Analytics::Level, 3}, {"mode", "pvp"}});
  Services::Attribution().Send("af_login");
  EXPECT_EQ(stand_ins.calls, (List<std::string>{"Analytics: level_up level=3 mode=pvp", "Attribution: af_login"}));
  const auto data = Services::Attribution().ParseData(R"({"is_first_launch": true, "deep_link_value": "goto_shop"})");
  EXPECT_EQ(data, (StringMap<std::string>{{"is_first_launch", "true"}, {"deep_link_value", "goto_shop"}}));
}
