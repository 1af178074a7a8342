#include "ui/service_terms_popup.h"

#include "account/user_info_manager.h"
#include "protocol/account_generated.h"
#include "tests/net/network_fixture.h"
#include "tests/ui/user_interface_fixture.h"

using tests::RunFrames;

namespace NetworkVeltrane {
namespace {

struct ServiceTermsTest : tests::UserInterfaceTest {
  void SetUp() override {
    UserInterfaceTest::SetUp();
    Network().InitOnce();
    SessionManager::Instance().Init();
  }
  ~ServiceTermsTest() override {
    NetworkManager::Reset();
    SessionManager::Reset();
  }
};

TEST_F(ServiceTermsTest, TheNotificationsThatThePlayerChoseAreSavedAndSent) {
  const tests::FakeServer server;
  tests::NetworkTest::Connect(server);
  static int finish_count;
  finish_count = 0;
  UI().ShowServiceTermsPopup([] { ++finish_count; });
  const Ref<ServiceTermsPopup> popup = UI().ServiceTermsPopup;
  RunFrames(2, 0.02f);

  // The popup can't be closed before the player has accepted all compulsory terms.
  Escape();
  Touch(popup->StartButton->object());
  EXPECT_EQ(finish_count, 0);
  for (const Ref<Toggle>& box : popup->Compulsory_TermsCheckBox) Touch(box->object());
  Touch(popup->Select_TermsCheckBox[0]->object());
  EXPECT_TRUE(popup->StartButton->interactable);
  Touch(popup->Compulsory_TermsCheckBox[0]->object());
  EXPECT_FALSE(popup->StartButton->interactable);
  Touch(popup->Compulsory_TermsCheckBox[0]->object());
  Touch(popup->StartButton->object());
  EXPECT_EQ(finish_count, 1);
  EXPECT_FALSE(popup->object().active());

  ASSERT_TRUE(tests::NetworkTest::WaitUntil([&] { return server.Received().size() == 3; })) << server.Names();
  EXPECT_EQ(server.Names(), "C2S_Time_Sync C2S_User_TermsOfUse_Update C2S_User_Setting_Change");
  const std::vector<Packet> packets = server.Received();
  const auto changes = packets[2].Read<C2S_User_Setting_Change>();
  std::string sent;
  for (const auto* setting : changes->StSettingInfoList())
    sent += engine::Format("{0}={1} ", static_cast<int>(setting->EPushType()), setting->NValue());
  EXPECT_EQ(sent, "1=1 3=1 2=0 ");  // events (1) and seasons (3) are on, notifications at night (2) are off
  const GameOptionInfo options = User().GetUserGameOptionInfo();
  EXPECT_TRUE(options.Push_Event && options.Push_Season && !options.Push_Night);
}

}  // namespace
}  // namespace NetworkVeltrane
