#pragma once
#include <deque>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "net/session.h"

namespace NetworkVeltrane {

// Keeps the connections, tells the player when one is lost, and keeps a clock in step with the server's.
class SessionManager : public CSingletonMono<SessionManager> {
 public:
  SessionManager();

  Session Login{"Login"}, Lobby{"Lobby"}, Battle{"Battle"};  // all traffic goes through Login
  Ref<Session> Connected;                                    // the session whose server sets the clock
  bool InitializeComplete = false;
  Event<> OnSessionConnected, OnSessionDisconnected;
  int Latency = 0;                   // milliseconds one way
  DateTime AccessedTime;             // the server's time at its last answer, UTC
  std::int64_t TimeInConnected = 0;  // when that answer came, in milliseconds of _timer

  void Init();
  std::optional<Packet> NextPacket();  // the next one that has arrived, if any
  void OnConnected();
  void OnDisconnected();
  void PushPopup(const std::string& context, ClientConnectionEvent inevent);
  Session* GetSession(KindofSession session_type);
  std::array<Session*, 3> All() { return {&Login, &Lobby, &Battle}; }
  bool IsConnect();
  void TestConnection();  // tests the internet connection, and tells the player if there is none

  // Call after sending a request that the game can't go on without. Disconnects if no answer comes in time.
  void AwaitAnswer(float seconds = 30);
  void StopAwaitingAnswer() { checks_until_timeout_ = 0; }
  // Call before sending a request whose answer the player waits for. Sends a time request first, whose answer shows
  // that the server still responds.
  void BeginPlayerWait();
  bool IsAnswerOverdue() const;  // the answer to a time request

  // Sends a request and keeps it until the server has certainly handled it. If the player is moved to another server
  // before, ResendUnconfirmed repeats it there. See net/request.h for the requests that need this.
  void SendReliably(const Packet& packet);
  void ResendUnconfirmed();                    // call when the new server has accepted the player
  void ConfirmRequest(std::uint16_t request);  // for an answer: the oldest request with this packet id was handled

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
  struct UnconfirmedRequest {
    Packet packet;
    double sent;  // in real seconds; infinity until ResendUnconfirmed has sent it to the new server
  };
  static void Show(const ClientPopupEventArgs& popup);  // defined in login/login_packets.cpp
  void SendTimeRequest();
  Routine KeepClockInSync();
  Routine Ping();

  std::deque<ClientPopupEventArgs> _popupBox;
  List<UnconfirmedRequest> unconfirmed_;  // in the order in which they were first sent
  Stopwatch _timer;
  Ref<Running> sync_routine_;
  bool _justOnceFlag = false;     // a time request is unanswered
  double time_request_sent_ = 0;  // time of the last time request, in real seconds
  double waiting_since_ = 0;      // time of BeginPlayerWait, in real seconds; 0 once a later time request is answered
  int missed_checks_ = 0;         // checks in a row that have found the time request unanswered
  int checks_until_timeout_ = 0;  // checks left until AwaitAnswer gives up; 0 when no answer is awaited
};

}  // namespace NetworkVeltrane
