#include "progression/create_nickname_popup.h"

#include "protocol/login_generated.h"
#include "protocol/profile_generated.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;
using namespace tests;

namespace {

struct NicknameTest : Screens {
  Peer peer;
  Ref<CreateNicknamePopup> popup;

  void SetUp() override {
    Screens::SetUp();
    Connect(peer);
    UI().currentUI = CurrentUIType::Login;
    UI().CreateNickname();
    popup = UI().CreateNickNamePopup;
    Run(0.1f);
  }
  void Ask(const std::string& name) {
    popup->input->Set(name);
    popup->btn->Press();
    Run(0.1f);
    CommonPopup* question = Popups().PopupList.back().As<CommonPopup>().get();
    if (question) question->btn_2_ok->Press();
    Run(0.5f);
  }
  size_t Asked() const {
    return std::ranges::count(
        peer.Received(), PacketId<C2S_User_Nickname_Change>, [](const auto& one) { return one.Id(); });
  }
};

TEST_F(NicknameTest, TakesWhatFitsAndNothingElse) {
  const std::pair<const char*, bool> cases[] = {{"", false}, {"abc", false}, {"abcd", true}, {"abcdefghijklmnop", true},
      {"abcdefghijklmnopq", false}, {"가나", true}, {"가나다라마바사아", true}, {"가나다라마바사아자", false},
      {"가나다abc", true}, {"ab cd", false}, {"ab\tcd", false}, {"ab\u00a0cd", false}, {"ab_cd", false},
      {"ab\"cd", false}, {"🦊", true}};
  for (const auto& [name, fits] : cases) {
    popup->input->Set(name);
    EXPECT_EQ(popup->btn->interactable, fits) << name;
  }
}

TEST_F(NicknameTest, ARefusedNameCanBeChangedAndAnAcceptedOneLeadsToTheFirstBattle) {
  UI().OnEscapeKeyDown();
  Run(0.5f);
  ASSERT_TRUE(popup->object().active()) << "nobody leaves without a name";
  Ask("Willow");
  ASSERT_TRUE(Until([&] { return Asked() == 1; }));
  Ask("Willow");
  Receive<S2C_User_Nickname_Change>(2, "", nullptr);
  EXPECT_EQ(User().UserName, "필경사");
  EXPECT_FALSE(User().CheckTutorial(TutorialID::CreateNicName));
  CloseNotice();
  Run(0.5f);
  Ask("Rowan");
  ASSERT_TRUE(Until([&] { return Asked() == 2; })) << "and the press in between was not heard";
  Receive<S2C_User_Nickname_Change>(0, "Rowan", nullptr);
  EXPECT_EQ(User().UserName, "Rowan");
  EXPECT_TRUE(User().CheckTutorial(TutorialID::CreateNicName));
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
}

TEST_F(NicknameTest, CanBeAskedForAgainWhenNobodyAnswers) {
  Ask("Willow");
  ASSERT_TRUE(Until([&] { return Asked() == 1; }));
  for (int second = 0; second < 16; ++second) {  // the connection works
    Run(1);
    Receive<S2C_Time_Sync>(0, 0, Now);
  }
  Ask("Willow");
  EXPECT_TRUE(Until([&] { return Asked() == 2; }));
}

}  // namespace
