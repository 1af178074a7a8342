#pragma once
#include <gmock/gmock.h>

#include "app/scene_change_manager.h"
#include "engine/main_thread.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "net/session_manager.h"
#include "protocol/login_generated.h"
#include "tests/net/fake_server.h"
#include "tests/support.h"
#include "tests/wait_until.h"
#include "ui/common_popup.h"
#include "ui/popup_manager.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace tests {

// Sets up the network and the user interface for one test, as the start scene does.
struct NetworkTest : testing::Test {
  using NetworkManager = NetworkVeltrane::NetworkManager;
  using SessionManager = NetworkVeltrane::SessionManager;

  static SessionManager& sessions() { return SessionManager::Instance(); }
  static NetworkVeltrane::Session& session() { return sessions().Login; }

  void SetUp() override {
    Network().InitOnce();
    sessions().Init();
    UI().InitManager();
    UI().NowUICanvas = UI().UnderCanvas;
    RunFrames(1);
  }

  // Returns the text of the SystemPopup or CommonPopup on top, or an empty string if there is none.
  static std::string Notice() {
    if (!Popups().SystemStack.empty()) return Popups().SystemStack.back().As<SystemPopup>()->SystemText->text;
    const auto popup = Popups().PopupList.empty() ? nullptr : Popups().PopupList.back().As<CommonPopup>();
    return popup ? *popup->Msg->text : "";
  }
  static void CloseNotice() { Popups().CloseLastPopup(); }
  static bool IsLoadingScene() { return SceneChangeManager::Instance().IsLoading(); }

  static void Connect(const FakeServer& server, Action<> then) {
    Network().ReqConnect_ToLoginServer("127.0.0.1", server.port(), std::move(then));
  }
  // Returns when the connection is established and the client's first request for the time has arrived.
  static void Connect(const FakeServer& server) {
    Connect(server, nullptr);
    ASSERT_TRUE(WaitUntil([&] { return session().IsSessionConnected() && !server.Received().empty(); }, 0));
  }
  // Runs frames until `condition` holds. Returns false if it still doesn't hold after three minutes.
  static bool WaitUntil(const std::function<bool()>& condition, float seconds_per_frame = 0.001f) {
    return tests::WaitUntil(condition, [&] {
      // With the real clock, another thread receives the packets, and this pause gives it time to do so. With the
      // simulated clock, RunFrames receives them itself.
      if (!engine::Clock::simulated) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      RunFrames(1, seconds_per_frame);
    });
  }
  // Returns all requests of this type that the client has sent.
  template <class Message>
  static std::vector<FakeServer::Packet> ReceivedRequests(const FakeServer& server) {
    const auto with_id = [&](int id) {
      std::vector<FakeServer::Packet> found = server.Received();
      std::erase_if(found, [id](const FakeServer::Packet& packet) { return packet.Id() != id; });
      return found;
    };
    // Requests arrive in order. So when the additional request below has arrived, the server has all earlier ones.
    const int marker_id = NetworkVeltrane::PacketId<NetworkVeltrane::C2S_User_Now>;
    const size_t markers = with_id(marker_id).size();
    Network().SendRequestNowServerTime();
    EXPECT_TRUE(WaitUntil([&] { return with_id(marker_id).size() > markers; }));
    return with_id(NetworkVeltrane::PacketId<Message>);
  }
};

}  // namespace tests
