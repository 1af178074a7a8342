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

// One connection to a game server. All of it belongs to the main thread; only what arrives is cut into packets on the
// thread of the sockets, and put into the queue there.
class Session : public engine::Object {
 public:
  // Remembers a packet for half a second after it was started.
  class DataVerifier {
   public:
    void TimerStart() { stopWatch_.Restart(); }
    void TimerStop() { stopWatch_.Stop(); }
    void Reset() { data_ = {}; }
    void SetData(const Packet& packet) { data_ = packet; }
    bool IsSame(const Packet& packet) const;
    bool IsSkip(const Packet& packet) const { return stopWatch_.Milliseconds() <= skipTime_ && IsSame(packet); }

   private:
    static constexpr int skipTime_ = 500;
    Packet data_;
    Stopwatch stopWatch_;
  };

  explicit Session(std::string title) : SessionTitle(std::move(title)) {}
  ~Session() override { DisconnectFromServer(); }

  const std::string SessionTitle;
  std::string ServerIP;
  int Port = 0;
  Connection IsConnected = Connection::DISCONNECT;
  std::shared_ptr<ReceiveQueue> Received = std::make_shared<ReceiveQueue>();  // on this connection or the last one
  Action<ClientConnectionEvent> OnConnectionChanged;

  // The callback runs when the attempt has ended, whatever came of it, unless another one has taken its place. One that
  // takes too long is given up as lost.
  Routine Connect(int port, std::string ip, Action<> callback);
  // False when it did not leave. What left is still sent if the connection is then closed.
  bool SendToServer(const Packet& packet);
  bool TimeSync(std::int64_t currentTimestamp, int latency);
  void Disconnect();            // tells so, also when there was no connection
  void DisconnectFromServer();  // without a word

  bool IsClientSocketConnected() const;  // as far as the last operation knew
  bool IsSessionConnected() const;       // as far as the system knows
  int SendTimeout() const;               // milliseconds
  int ReceiveTimeout() const;
  void SendTimeout(int milliseconds);
  void ReceiveTimeout(int milliseconds);

  // The last line of each kind is kept.
  static void ServerLog(bool error, const std::string& line);
  static const std::string& LastLog() { return LastLogForNetworking; }
  static const std::string& LastError() { return LastErrorForNetworking; }

 private:
  struct Stream;
  static void Receive(const std::shared_ptr<Stream>& stream);
  void ConnectCallback(engine::SocketError error);

  static inline std::string LastLogForNetworking, LastErrorForNetworking;
  std::shared_ptr<Stream> stream_;  // of this connection or the last one
  DataVerifier certificateBuffer_;
};

}  // namespace NetworkVeltrane
