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

  Session Login{"Login"}, Lobby{"Lobby"}, Battle{"Battle"};  // the client only uses Login, even in battles
  Ref<Session> Connected;                                    // the session that is used for synchronizing the clock
  bool InitializeComplete = false;
  Event<> OnSessionConnected, OnSessionDisconnected;
  int Latency = 0;                   // how long a packet takes to the server, in milliseconds
  DateTime AccessedTime;             // the server's time (UTC) when its last answer to a time request arrived
  std::int64_t TimeInConnected = 0;  // what the stopwatch _timer showed at AccessedTime, in milliseconds

  void Init();
  std::optional<Packet> NextPacket();  // the next packet that has arrived, if any
  void OnConnected();
  void OnDisconnected();
  // Shows a notice. When the player closes it, the game restarts, unless `event` is Connect.
  void PushPopup(const std::string& text, ClientConnectionEvent event);
  Session* GetSession(KindofSession session_type);
  std::array<Session*, 3> AllSessions() { return {&Login, &Lobby, &Battle}; }
  bool IsConnect();
  void TestConnection();  // shows a notice if there is no internet connection

  // Call this after sending a request if the game can't go on without the answer. Disconnects if StopAnswerTimeout
  // isn't called in time.
  void StartAnswerTimeout(float seconds = 30);
  void StopAnswerTimeout() { checks_until_timeout_ = 0; }
  // Call this when the player begins to wait for an answer. Sends a time request to test whether the server responds.
  // If the server takes too long, IsAnswerOverdue returns true.
  void BeginPlayerWait();
  bool IsAnswerOverdue() const;  // whether the player should be told that the server does not respond

  // Sends a request that must not get lost (see net/request.h), and stores it until the server has handled it. After a
  // move to another server, ResendUnconfirmed sends the stored requests again.
  void SendReliably(const Packet& packet);
  void ResendUnconfirmed();                      // call when the new server has accepted the player
  void ConfirmRequest(std::uint16_t packet_id);  // removes the oldest request with this id, which was answered
  Routine WaitUntilConfirmed();                  // ends when the server has handled all requests from SendReliably

  void ExecuteTimeSync(KindofSession session_type);  // begins to send time requests through this session
  // Handles the answer to a time request. `old_timestamp` is the time on the stopwatch _timer when the request was
  // sent, in milliseconds; `server_timestamp` is the server's time in Unix seconds.
  void TimeSync(std::int64_t old_timestamp, std::int64_t server_timestamp);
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
    double sent;  // when the packet was sent to the current server, by Clock::real; infinity if it was not sent yet
  };
  static void ShowPopup(const ClientPopupEventArgs& popup);  // defined in login/login_packets.cpp
  void SendTimeRequest();
  Routine KeepClockInSync();
  void CheckConnection();
  Routine Ping();

  std::deque<ClientPopupEventArgs> _popupBox;
  List<UnconfirmedRequest> unconfirmed_;  // in the order of the calls of SendReliably
  // True after a move to another server, until that server has accepted the key with which the client signs in.
  bool awaits_key_login_ = false;
  Stopwatch _timer;
  Ref<RunningRoutine> sync_routine_;
  bool _justOnceFlag = false;     // true while a time request is unanswered
  double time_request_sent_ = 0;  // when the latest time request was sent, by Clock::real
  double waiting_since_ = 0;  // when BeginPlayerWait was called, by Clock::real; 0 if the server has responded since
  int checks_without_answer_ = 0;  // how often CheckConnection has found the latest time request unanswered
  // Set by StartAnswerTimeout: CheckConnection disconnects after this many calls. 0 if no answer is awaited.
  int checks_until_timeout_ = 0;
};

}  // namespace NetworkVeltrane
