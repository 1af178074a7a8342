#include "progression/create_nickname_popup.h"

#include "protocol/login_generated.h"
#include "protocol/profile_generated.h"
#include "tests/lobby/screens.h"

using namespace NetworkVeltrane;
using namespace tests;

namespace {

struct NicknameTest : Screens {
  FakeServer server;
  Ref<CreateNicknamePopup> popup;

  void SetUp() override {
    Screens::SetUp();
    Connect(server);
    UI().currentUI = CurrentUIType::Login;
    UI().CreateNickname();
    popup = UI().CreateNickNamePopup;
    Run(0.1f);
  }
  void Submit(const std::string& name) {
    popup->input->Set(name);
    popup->btn->Click();
    Run(0.1f);
    CommonPopup* confirmation = Popups().PopupList.back().As<CommonPopup>().get();
    if (confirmation) confirmation->btn_2_ok->Click();
    Run(0.5f);
  }
  size_t RequestCount() const {
    return std::ranges::count(
        server.Received(), PacketId<C2S_User_Nickname_Change>, [](const auto& packet) { return packet.Id(); });
  }
};

// The length of a name must be from 4 to 16. A Latin letter counts as 1, a Korean syllable as 2, and an emoji as 4.
TEST_F(NicknameTest, OnlyNamesOfValidLengthAndCharactersAreAccepted) {
  const std::pair<const char*, bool> cases[] = {{"", false}, {"abc", false}, {"abcd", true}, {"abcdefghijklmnop", true},
      {"abcdefghijklmnopq", false}, {"가나", true}, {"가나다라마바사아", true}, {"가나다라마바사아자", false},
      {"가나다abc", true}, {"ab cd", false}, {"ab\tcd", false}, {"ab\u00a0cd", false}, {"ab_cd", false},
      {"ab\"cd", false}, {"🦊", true}};
  for (const auto& [name, is_valid] : cases) {
    popup->input->Set(name);
    EXPECT_EQ(popup->btn->interactable, is_valid) << name;
  }
  popup->input->Set("가");
  popup->input->OnCompose("나");
  Run(0.1f);
  EXPECT_TRUE(popup->btn->interactable) << "the name includes the syllable that is still being composed";
}

TEST_F(NicknameTest, ARefusedNameCanBeChangedAndAnAcceptedOneLeadsToTheFirstBattle) {
  constexpr int Accepted = 0, Refused = 2;
  const std::string old_name = User().UserName;
  UI().OnEscapeKeyDown();
  Run(0.5f);
  ASSERT_TRUE(popup->object().active()) << "the Escape key must not close the popup";
  Submit("Willow");
  ASSERT_TRUE(WaitUntil([&] { return RequestCount() == 1; }));
  Submit("Willow");  // must not send a request, since the server has not answered the first one
  Receive<S2C_User_Nickname_Change>(Refused, "", nullptr);
  EXPECT_EQ(User().UserName, old_name);
  EXPECT_FALSE(User().CheckTutorial(TutorialID::CreateNicName));
  CloseNotice();
  Run(0.5f);
  Submit("Rowan");
  ASSERT_TRUE(WaitUntil([&] { return RequestCount() == 2; })) << "one request for Willow, and one for Rowan";
  Receive<S2C_User_Nickname_Change>(Accepted, "Rowan", nullptr);
  EXPECT_EQ(User().UserName, "Rowan");
  EXPECT_TRUE(User().CheckTutorial(TutorialID::CreateNicName));
  EXPECT_TRUE(SceneChangeManager::Instance().IsLoading());
}

TEST_F(NicknameTest, ANameCanBeSentAgainIfNoAnswerComes) {
  Submit("Willow");
  ASSERT_TRUE(WaitUntil([&] { return RequestCount() == 1; }));
  // The player can retry after 15 seconds. During this time, the server must answer the client's time requests.
  // Otherwise, the client would disconnect.
  for (int second = 0; second < 16; ++second) {
    Run(1);
    Receive<S2C_Time_Sync>(0, 0, Now);
  }
  Submit("Willow");
  EXPECT_TRUE(WaitUntil([&] { return RequestCount() == 2; }));

  // The server tells the client to move to another server. After the move, the player can retry at once.
  Receive<S2C_ReLogin>(5, "127.0.0.1", server.port());
  ASSERT_TRUE(WaitUntil([&] { return server.Names().ends_with("C2S_KeyLogin"); }));
  Submit("Willow");
  EXPECT_TRUE(WaitUntil([&] { return RequestCount() == 3; }));
}

}  // namespace
