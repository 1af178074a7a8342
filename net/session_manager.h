#pragma once
#include <deque>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "net/session.h"

namespace NetworkVeltrane {

// The connections, what the player hears when one is lost, and a clock that follows the server's.
class SessionManager : public CSingletonMono<SessionManager> {
 public:
  SessionManager();

  Session Login{"Login"}, Lobby{"Lobby"}, Battle{"Battle"};  // all traffic goes through the first
  Ref<Session> Connected;                                    // whose clock runs
  bool InitializeComplete = false;
  Event<> OnSessionConnected, OnSessionDisconnected;
  int Latency = 0;                   // milliseconds one way
  DateTime AccessedTime;             // the server's time at its last answer, UTC
  std::int64_t TimeInConnected = 0;  // when that was, on the session's stopwatch

  void Init();
  std::optional<Packet> NextPacket();  // of those that have arrived
  void OnConnected();
  void OnDisconnected();
  void PushPopup(const std::string& context, ClientConnectionEvent inevent);
  Session* GetSession(KindofSession session_type);
  std::array<Session*, 3> All() { return {&Login, &Lobby, &Battle}; }
  bool IsConnect();
  void TestConnection();  // whether the world answers at all; the player hears if it does not

  // The game can't go on without the answer to what was sent: a server that keeps it is lost.
  void AwaitAnswer(float seconds = 30);
  void Answered() { awaited_ = 0; }
  // The player waits for an answer. A question for the time goes before what he asked, and comes back as soon.
  void PlayerWaits();
  bool IsSilent() const;  // he has waited for long, or the server says nothing at all

  void ExecuteTimeSync(KindofSession session_type);
  void TimeSync(std::int64_t oldTimeStamp, std::int64_t serverTimeStamp);
  DateTime TimeInSession() const;  // UTC; the device's time without a connection

  void OnFrame() override;
  void OnDestroyed() override;

 private:
  struct ClientPopupEventArgs {
    std::string EventContext;
    ClientConnectionEvent Type{};
  };
  static void Show(const ClientPopupEventArgs& popup);  // login/login_packets.cpp
  void Ask();
  Routine KeepInTime();
  Routine Ping();

  std::deque<ClientPopupEventArgs> _popupBox;
  Stopwatch _timer;
  Ref<Running> keeping_;
  bool _justOnceFlag = false;  // the server was asked for its time, and has not answered yet
  double asked_ = 0;           // when it was asked, in real seconds
  double waits_since_ = 0;     // when the player began to wait for an answer, in real seconds; 0 while he doesn't
  int unanswered_ = 0;         // checks that have found the question for the time unanswered
  int awaited_ = 0;            // checks left for the answer that AwaitAnswer waits for; 0 when there is none
};

}  // namespace NetworkVeltrane
