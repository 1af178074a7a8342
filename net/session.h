#pragma once
#include <span>

#include "engine/engine.h"
#include "engine/format.h"
#include "engine/socket.h"
#include "net/receive_queue.h"
#include "net/stopwatch.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {

enum class Connection { DISCONNECT, REQUEST, CONNECT };
enum class KindofSession { Login, OutGame, InGame };
enum class ClientConnectionEvent { Connect, Disconnect, NotInternet };

// One connection to a game server, for use on the main thread. The I/O thread cuts the received bytes into packets and
// puts these into the queue `Received`.
class Session : public engine::Object {
 public:
  // Recognises a packet that is sent twice in a row. Session doesn't use the result at present: it sends all packets.
  class DataVerifier {
   public:
    void TimerStart() { stopWatch_.Restart(); }
    void TimerStop() { stopWatch_.Stop(); }
    void Reset() { data_ = {}; }
    void SetData(const Packet& packet) { data_ = packet; }
    bool IsSame(const Packet& packet) const;
    bool IsSkip(const Packet& packet) const { return stopWatch_.Milliseconds() <= skipTime_ && IsSame(packet); }

   private:
    static constexpr int skipTime_ = 500;  // milliseconds after TimerStart during which IsSkip can return true
    Packet data_;
    Stopwatch stopWatch_;
  };

  explicit Session(std::string title) : SessionTitle(std::move(title)) {}
  ~Session() override { DisconnectFromServer(); }

  const std::string SessionTitle;
  std::string ServerIP;
  int Port = 0;
  Connection IsConnected = Connection::DISCONNECT;
  // Packets that have arrived. They can still be read when the connection has ended.
  std::shared_ptr<ReceiveQueue> Received = std::make_shared<ReceiveQueue>();
  Action<ClientConnectionEvent> OnConnectionChanged;

  // `on_attempt_ended` runs when the attempt to connect has succeeded or failed. It doesn't run if another call of
  // Connect has replaced the attempt.
  Routine Connect(int port, std::string ip, Action<> on_attempt_ended);
  // Returns false if the packet can't be sent. If the result is true, the packet is sent even if the connection is
  // closed right afterwards.
  bool SendToServer(const Packet& packet);
  // Asks the server for its time. The answer repeats `current_timestamp`, so that the client can calculate how long the
  // answer took. Also tells the server the `latency` that the client has measured before, in milliseconds.
  bool TimeSync(std::int64_t current_timestamp, int latency);
  void Disconnect();            // raises OnConnectionChanged, even if there was no connection
  void DisconnectFromServer();  // does not raise OnConnectionChanged

  bool IsClientSocketConnected() const;  // can stay true for a while after the connection has ended
  bool IsSessionConnected() const;       // exact, since it asks the operating system
  int SendTimeout() const;               // milliseconds
  int ReceiveTimeout() const;
  void SendTimeout(int milliseconds);
  void ReceiveTimeout(int milliseconds);

  // Logs the line, and stores it as LastError or LastLog.
  static void ServerLog(bool error, const std::string& line);
  static const std::string& LastLog() { return LastLogForNetworking; }
  static const std::string& LastError() { return LastErrorForNetworking; }

 private:
  struct Stream;
  static void Receive(const std::shared_ptr<Stream>& stream);
  void ConnectCallback(engine::SocketError error);

  static inline std::string LastLogForNetworking, LastErrorForNetworking;
  std::shared_ptr<Stream> stream_;  // null when disconnected
  DataVerifier verifier_;
};

}  // namespace NetworkVeltrane
