#pragma once
#include <deque>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "net/session.h"

namespace NetworkVeltrane {

// Holds the connections, tells the player when a connection is lost, and synchronizes a clock with the server's.
class SessionManager : public CSingletonMono<SessionManager> {
 public:
  SessionManager();

  Session Login{"Login"}, Lobby{"Lobby"}, Battle{"Battle"};  // all traffic goes through Login
  Ref<Session> Connected;                                    // the session whose server sets the clock
  bool InitializeComplete = false;
  Event<> OnSessionConnected, OnSessionDisconnected;
  int Latency = 0;                   // milliseconds from the client to the server
  DateTime AccessedTime;             // UTC, from the server's last answer to a time request
  std::int64_t TimeInConnected = 0;  // when that answer arrived, in milliseconds of _timer

  void Init();
  std::optional<Packet> NextPacket();  // the next packet that has arrived, if any
  void OnConnected();
  void OnDisconnected();
  void PushPopup(const std::string& context, ClientConnectionEvent event);
  Session* GetSession(KindofSession session_type);
  std::array<Session*, 3> AllSessions() { return {&Login, &Lobby, &Battle}; }
  bool IsConnect();
  void TestConnection();  // shows a notice if there is no internet connection

  // Call after sending a request that the game can't go on without. Disconnects unless StopAwaitingAnswer is called in
  // time.
  void AwaitAnswer(float seconds = 30);
  void StopAwaitingAnswer() { checks_until_timeout_ = 0; }
  // Call before sending a request whose answer the player waits for. Sends a time request first, since the server
  // answers that at once if it still responds.
  void BeginPlayerWait();
  bool IsAnswerOverdue() const;  // whether the player should be told that the server does not respond

  // Sends a request and stores it until the server has certainly handled it. If the player is moved to another server
  // before that, ResendUnconfirmed sends it to the new server. See net/request.h for the requests that need this.
  void SendReliably(const Packet& packet);
  void ResendUnconfirmed();                    // call when the new server has accepted the player
  void ConfirmRequest(std::uint16_t request);  // an answer has confirmed the oldest request with this packet id

  void ExecuteTimeSync(KindofSession session_type);
  void TimeSync(std::int64_t oldTimeStamp, std::int64_t serverTimeStamp);
  DateTime TimeInSession() const;  // the server's time in UTC; without a connection, the device's

  void OnFrame() override;
  void OnDestroyed() override;

 private:
  struct ClientPopupEventArgs {
    std::string EventContext;
    ClientConnectionEvent Type{};
  };
  struct UnconfirmedRequest {
    Packet packet;
    double sent;  // when it was last sent, in real seconds; infinity during a move, until ResendUnconfirmed sends it
  };
  static void ShowPopup(const ClientPopupEventArgs& popup);  // defined in login/login_packets.cpp
  void SendTimeRequest();
  Routine KeepClockInSync();
  void CheckConnection();
  Routine Ping();

  std::deque<ClientPopupEventArgs> _popupBox;
  List<UnconfirmedRequest> unconfirmed_;  // in the order in which they were first sent
  Stopwatch _timer;
  Ref<RunningRoutine> sync_routine_;
  bool _justOnceFlag = false;     // a time request is unanswered
  double time_request_sent_ = 0;  // when the last time request was sent, in real seconds
  double waiting_since_ = 0;  // when BeginPlayerWait was called, in real seconds; 0 if the server has responded since
  int missed_checks_ = 0;     // number of checks since the last time request that have found it unanswered
  int checks_until_timeout_ = 0;  // number of checks until AwaitAnswer disconnects; 0 if no answer is awaited
};

}  // namespace NetworkVeltrane
