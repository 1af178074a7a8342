#include "engine/services_stand_ins.h"

#include <fmt/format.h>

#include "tests/support.h"

using engine::Analytics, engine::IdentityService, engine::Outcome, engine::Services, engine::StandIns;

struct ServicesTest : testing::Test {
  void SetUp() override { StandIns::Reset(); }
  void TearDown() override { StandIns::Reset(); }
  StandIns& told = StandIns::All();
  engine::Object owner;
  std::string heard;
};

TEST_F(ServicesTest, AnswersComeInTheNextFrame) {
  IdentityService& identity = Services::Identity();
  const Action<> changed{&owner, [&] { heard += identity.CurrentUser() ? "user; " : "nobody; "; }};
  const IdentityService::SignedIn then{&owner,
      [&](Outcome outcome, std::string problem) { heard += outcome == Outcome::Done ? "done; " : problem + "; "; }};
  identity.Listen(changed);
  identity.SignIn({.provider = "google", .token = "secret"}, then);
  EXPECT_EQ(heard, "");
  tests::Frames(1);
  EXPECT_EQ(heard, "nobody; user; done; ");
  EXPECT_EQ(identity.CurrentUser()->providers, List<std::string>{"google.com"});

  told.sign_in = Outcome::Failed;
  identity.SignOut();
  identity.SignIn({.provider = "twitter", .token = "secret"}, then);
  told.silent = true;
  identity.SignIn({.provider = "facebook", .token = "secret"}, then);
  tests::Frames(1);
  EXPECT_EQ(heard, "nobody; user; done; nobody; refused; ");
  EXPECT_EQ(told.calls, (List<std::string>{"Identity: sign in with google", "Identity: sign out",
                            "Identity: sign in with twitter", "Identity: sign in with facebook"}));
  identity.Ignore(changed);
}

TEST_F(ServicesTest, AnAdvertIsLoadedWatchedAndRewarded) {
  auto video = Services::AdMob().Create("unit");
  video->Loaded.Add({&owner, [&] { heard += "loaded; "; }});
  video->Earned.Add({&owner, [&](std::optional<double> amount) { heard += fmt::format("earned {}; ", *amount); }});
  video->Closed.Add({&owner, [&] { heard += "closed; "; }});
  video->Load();
  tests::Frames(1);
  EXPECT_TRUE(video->loaded());
  video->Show();
  tests::Frames(1);
  EXPECT_EQ(heard, "loaded; earned 1; closed; ");
  video->Show();
  video = nullptr;  // destroyed while it plays
  tests::Frames(1);
  EXPECT_EQ(heard, "loaded; earned 1; closed; ");
}

TEST_F(ServicesTest, EventsAreNotedWithTheirParameters) {
  Services::Analytics().Log(Analytics::LevelUp, {{Analytics::Level, 3}, {"mode", "pvp"}});
  Services::Attribution().Send("af_login");
  EXPECT_EQ(told.calls, (List<std::string>{"Analytics: level_up level=3 mode=pvp", "Attribution: af_login"}));
  const auto data = Services::Attribution().ParseData(R"({"is_first_launch": true, "deep_link_value": "goto_shop"})");
  EXPECT_EQ(data, (Members<std::string>{{"is_first_launch", "true"}, {"deep_link_value", "goto_shop"}}));
}
