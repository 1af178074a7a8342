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
    RecvLoadData = 1,  // nothing else has to come before the lobby, such as the terms of use or the tutorial
    RecvSubData = 2,   // the account is loaded
  };

  // ---- the servers and the account ----
  NetworkConfig Config;
  std::string strServerIP;  // the server that the login scene connects to
  int iServerPort = 0;
  std::string VersionInfo;
  int AccountUID = 0;
  // The player's kind of account, and its token. The members with "Request" in their names hold the values that the
  // server has not accepted yet.
  AuthType eSocialAuthType{}, eRequestSocialAuthType{};
  std::string strSocialAuthToken, strRequestSocialAuthToken;  // must not be written to the log
  // How the client signs in while it moves to another server: with a key from the old server (KeyLogin) or as usual
  // (ReConnect). If the client is not moving, this is `None`. Only then is the player told of a lost connection.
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
  double UpdateServerTime = 0;      // when the server last sent its time, in real seconds since the program's start
  std::int64_t lNowServerTime = 0;  // dtNowServerTime in Unix seconds; 0 until the server has sent its time

  Ref<SessionCounter> TimeCounter;
  Ref<NetworkValidator> Validator;

  void InitOnce();
  void OnStart() override;
  void OnFrame() override;  // handles packets that have arrived

  // A gate keeps the client from sending a request again before the answer has arrived. TryCloseGate closes the gate,
  // and the handler of the answer must call OpenGate.
  template <class Request>
  bool IsGateOpen() const {
    return IsGateOpen(PacketId<Request>);
  }
  // Each `key`, such as the id of an item, has its own gate, so that several items can be requested at the same time.
  template <class Request>
  bool TryCloseGate(int key = 0) {  // call before sending: closes the gate, or returns false if it is already closed
    return TryCloseGate({PacketId<Request>, key});
  }
  template <class Request>
  void OpenGate() {  // if the gates of several keys are closed, opens the one that was closed first
    OpenGate(PacketId<Request>);
  }
  void ClearPacketResponseInfo();  // opens all gates; call when no answers are expected any more
  Event<> AllGatesOpened;          // raised by ClearPacketResponseInfo, so that screens enable their buttons again

  // These functions use the same gates, but get the request as the two bytes of its packet id. SetPacketResponseInfo
  // opens the gate if `is_answered` is true, and closes it otherwise.
  bool IsEnableSendPacket(int byteMainCmd, int byteSubCmd) const;
  void SetPacketResponseInfo(int byteMainCmd, int byteSubCmd, bool is_answered);

  // If the packet can't be sent, returns false and opens the gates of this type of request.
  bool SendToServer(const Packet& packet);

  // The ReqConnect functions do nothing if their connection already exists or is being established. `callback` also
  // runs if the attempt fails (see Session::Connect).
  void ReqConnect_ToLoginServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToGameServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToBattleServer(const std::string& ip, int port, Action<> callback);
  void DisconnectLoginServer();
  void DisconnectGameServer();
  void DisconnectBattleServer();
  void TestLogin();                  // connects to Config.DeveloperServerIP
  void UpdateLoginSocialAuthInfo();  // call when the server has accepted strRequestSocialAuthToken
  bool IsConnectLiveServer() const { return Config.ServerIPList.IsLiveServer(strServerIP); }

  void SetUAID(int nUAID) { AccountUID = nUAID; }
  void SetReLoginState(eReLoginState state) { ReLoginState = state; }
  void SetReLoginUserID(const std::string& strUserID) { ReLoginUserID = strUserID; }
  void SetReLoginInfo(int nKey, const std::string& sIP, int nPort) {
    ReLoginKey = nKey;
    ReLoginIP = sIP;
    ReLoginPort = nPort;
  }
  void SetUniqueMapID(int mapID) { UniqueMapID = mapID; }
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
  Shared<BattleGameUserInfo> GetBattleGameUserInfo(int UAID) const;
  Shared<BattleGameUserInfo> GetAnotherUserGameUserInfo(int MyUAID) const;
  void ResetBattleInfo();  // call when the lobby opens

  void AddRecvUserDataStep(int AddStep) { RecvUserDataStep |= AddStep; }
  bool CheckRecvUserDataStep(int CheckStep) const { return RecvUserDataStep & CheckStep; }
  void ResetRecvUserDataStep() { RecvUserDataStep = 0; }

  void UpdateNowServerTime(std::int64_t ServerTime);  // Unix seconds
  std::int64_t NowServerTime() const;                 // Unix seconds; 0 until the server has sent its time
  DateTime ServerClock() const;  // the server's current time in UTC+9, like the dates from ConvertFromUnixTimestamp
  void SendRequestNowServerTime();

 private:
  struct Gate {
    std::uint16_t request;  // packet id
    int key;
    bool operator==(const Gate&) const = default;
  };
  bool IsGateOpen(std::uint16_t request) const { return !std::ranges::count(closed_gates_, request, &Gate::request); }
  bool TryCloseGate(const Gate& gate);
  void OpenGate(std::uint16_t request);
  void Connect(Session& session, const std::string& ip, int port, Action<> callback);

  int RecvUserDataStep = 0;
  bool IsInit = false;
  List<Gate> closed_gates_;
};

}  // namespace NetworkVeltrane

inline NetworkVeltrane::NetworkManager& Network() { return NetworkVeltrane::NetworkManager::Instance(); }
