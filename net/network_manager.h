#pragma once
#include <algorithm>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "net/network_config.h"
#include "protocol/enums.h"
#include "protocol/packet_ids.h"

struct BattleGameUserInfo;

namespace NetworkVeltrane {

class NetworkValidator;
class Packet;
class Session;
class SessionCounter;
struct BattleZoneUserInfo;

// Connects to the servers and sends packets to them, and holds what requests need: the account, the current battle and
// the server's time. The functions that send the individual requests are declared in headers such as
// shop/shop_packets.h, and use net/request.h.
class NetworkManager : public CSingletonMono<NetworkManager> {
 public:
  enum class eReLoginState { None, KeyLogin, ReConnect };
  // After the sign-in, the lobby opens when both bits are set.
  enum RecvUserData {
    RecvLoadData = 1,  // all steps before the lobby are done, such as the terms of use and the tutorial
    RecvSubData = 2,   // the account is loaded
  };

  // ---- the servers and the account ----
  NetworkConfig Config;
  std::string strServerIP;  // the server that the login scene connects to
  int iServerPort = 0;
  std::string VersionInfo;
  int AccountUID = 0;
  // The type of the player's account, such as Guest, and the token with which the client signs in to the account. The
  // members with "Request" in their names hold new values until the server has accepted them.
  AuthType eSocialAuthType{}, eRequestSocialAuthType{};
  std::string strSocialAuthToken, strRequestSocialAuthToken;  // must not be written to the log
  // How the client signs in after a move to another server: with a key from the old server (KeyLogin) or as usual
  // (ReConnect). `None` if the client isn't moving.
  eReLoginState ReLoginState{};
  std::string ReLoginUserID, ReLoginIP;
  int ReLoginKey = 0, ReLoginPort = 0;
  int ServerMoves = 0;  // how often the client has moved to another server since the last successful sign-in

  // ---- the battle ----
  int UniqueMapID = 0;  // id of the current battle; 0 if there is none
  ::BattleZoneType BattleZoneType{}, PrevBattleZoneType{};
  ::BattleTeamType BattleTeamType{};
  ::BattleLocationType BattleLocationType{};
  int BattleMapID = 0;
  bool BattleZoneReEnter = false;
  int EnteredEventModeID = 0;
  int BattleMatchingID = 0;  // id of the current matchmaking; 0 if there is none
  ::BattleZoneType BattleMatchingZoneType{};
  List<Shared<BattleGameUserInfo>> BattleGameUserInfos;

  // ---- the server's time ----
  // The time that the server last sent. Call ServerClock or NowServerTime for the current time.
  DateTime dtNowServerTime = DateTime::Now();
  DateTime AppStartDateTime;        // the server's time at the program's start
  double UpdateServerTime = 0;      // when the server last sent its time, in seconds since the program's start
  std::int64_t lNowServerTime = 0;  // dtNowServerTime in Unix seconds; 0 until the server has sent its time

  Ref<SessionCounter> TimeCounter;
  Ref<NetworkValidator> Validator;

  void InitOnce();
  void OnStart() override;
  void OnFrame() override { HandlePackets(); }
  // Handles the packets that have arrived, in order. Returns true after a packet that ends the frame (see
  // PacketHandler::AddFrameEndingAction). The remaining packets then wait for the next call.
  bool HandlePackets();

  // The following functions keep the client from sending a request again before the server has answered it. The
  // functions that send requests, such as SendUnlessPending, call TryBeginRequest. If the result is false, the previous
  // request of this type is still unanswered, and they don't send the new one. The handler of the answer calls
  // EndRequest.
  template <class Request>
  bool CanBeginRequest() const {  // true if all requests of this type were answered
    return CanBeginRequest(PacketId<Request>);
  }
  // Requests with different keys, such as the ids of different items, may be unanswered at the same time.
  template <class Request>
  bool TryBeginRequest(int key = 0) {
    return TryBeginRequest({PacketId<Request>, key});
  }
  // Marks the oldest unanswered request of this type as answered, since the server answers in order.
  template <class Request>
  void EndRequest() {
    EndRequest(PacketId<Request>);
  }
  // Allows all requests to be sent again. Call this when no answers are expected any more.
  void ClearPacketResponseInfo();
  Event<> AllRequestsEnded;  // raised by ClearPacketResponseInfo, so that screens enable their buttons again

  // These functions do the same for a request that is given by the two bytes of its packet id: IsEnableSendPacket tells
  // whether it can be sent, and SetPacketResponseInfo marks it as answered or unanswered.
  bool IsEnableSendPacket(int main_command, int sub_command) const;
  void SetPacketResponseInfo(int main_command, int sub_command, bool is_answered);

  // Returns false if the packet can't be sent. In this case, TryBeginRequest allows the same request again at once.
  bool SendToServer(const Packet& packet);

  // These functions connect to a server. `callback` runs when the attempt has succeeded or failed (see
  // Session::Connect). If the connection already exists or is being established, they do nothing, and `callback` never
  // runs.
  void ReqConnect_ToLoginServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToGameServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToBattleServer(const std::string& ip, int port, Action<> callback);
  void DisconnectLoginServer();
  void DisconnectGameServer();
  void DisconnectBattleServer();
  void TestLogin();                  // connects to Config.DeveloperServerIP
  void UpdateLoginSocialAuthInfo();  // makes the requested account type and token the current ones
  bool IsConnectLiveServer() const { return Config.ServerIPList.IsLiveServer(strServerIP); }

  void SetUAID(int uaid) { AccountUID = uaid; }
  void SetReLoginState(eReLoginState state) { ReLoginState = state; }
  void SetReLoginUserID(const std::string& user_id) { ReLoginUserID = user_id; }
  void SetReLoginInfo(int key, const std::string& ip, int port) {
    ReLoginKey = key;
    ReLoginIP = ip;
    ReLoginPort = port;
  }
  void SetUniqueMapID(int map_id) { UniqueMapID = map_id; }
  void SetBattleZoneType(::BattleZoneType type) { BattleZoneType = type; }
  void SetPrevBattleZoneType(::BattleZoneType type) { PrevBattleZoneType = type; }
  void SetBattleTeamType(::BattleTeamType type) { BattleTeamType = type; }
  void SetLocationType(::BattleLocationType type) { BattleLocationType = type; }
  void SetBattleMapID(int id) { BattleMapID = id; }
  void SetBattleMatchingID(int id) { BattleMatchingID = id; }
  void SetBattleMatchingZoneType(::BattleZoneType type) { BattleMatchingZoneType = type; }
  void SetBattleZoneReEnter(bool reenter) { BattleZoneReEnter = reenter; }

  // Functions for the players of the current battle, mostly defined in lobby/matching_packets.cpp.
  void ClearBattleGameUserInfo() { BattleGameUserInfos.clear(); }
  void AddBattleGameUserInfo(const BattleZoneUserInfo* record);  // if the player is listed already, updates the entry
  Shared<BattleGameUserInfo> GetBattleGameUserInfo(int uaid) const;
  Shared<BattleGameUserInfo> GetAnotherUserGameUserInfo(int my_uaid) const;
  void ResetBattleInfo();  // call when the lobby opens

  void AddRecvUserDataStep(int add_step) { RecvUserDataStep |= add_step; }
  bool CheckRecvUserDataStep(int check_step) const { return RecvUserDataStep & check_step; }
  void ResetRecvUserDataStep() { RecvUserDataStep = 0; }

  void UpdateNowServerTime(std::int64_t server_time);  // Unix seconds
  std::int64_t NowServerTime() const;                  // Unix seconds; 0 until the server has sent its time
  DateTime ServerClock() const;  // the server's current time in UTC+9, the time zone that ConvertFromUnixTimestamp uses
  void SendRequestNowServerTime();

 private:
  struct PendingRequest {
    std::uint16_t packet_id;
    int key;
    bool operator==(const PendingRequest&) const = default;
  };
  bool CanBeginRequest(std::uint16_t packet_id) const {
    return !std::ranges::count(pending_requests_, packet_id, &PendingRequest::packet_id);
  }
  bool TryBeginRequest(const PendingRequest& request);
  void EndRequest(std::uint16_t packet_id);
  void Connect(Session& session, const std::string& ip, int port, Action<> callback);

  int RecvUserDataStep = 0;
  bool IsInit = false;
  List<PendingRequest> pending_requests_;  // requests that the server has not answered yet, the oldest first
};

}  // namespace NetworkVeltrane

inline NetworkVeltrane::NetworkManager& Network() { return NetworkVeltrane::NetworkManager::Instance(); }
