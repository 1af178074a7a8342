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

// The front of the network: what requests need to know, the way they leave, and the clock of the server's world. It
// knows no single request: each stands with the handler of its answer, as in shop/shop_packets.h, and is made of what
// net/request.h has.
class NetworkManager : public CSingletonMono<NetworkManager> {
 public:
  enum class eReLoginState { None, KeyLogin, ReConnect };
  enum RecvUserData { RecvLoadData = 1, RecvSubData = 2 };

  // ---- the servers, and who plays ----
  NetworkConfig Config;
  std::string strServerIP;  // where the login scene connects
  int iServerPort = 0;
  std::string VersionInfo;
  int AccountUID = 0;
  AuthType eSocialAuthType{}, eRequestSocialAuthType{};       // of the account, and of the sign-in under way
  std::string strSocialAuthToken, strRequestSocialAuthToken;  // never logged
  eReLoginState ReLoginState{};  // a server sent us to another one: that the connection ends is no news
  std::string ReLoginUserID, ReLoginIP;
  int ReLoginKey = 0, ReLoginPort = 0;
  int Moves = 0;  // from server to server, since one of them took the sign-in

  // ---- the battle ----
  int UniqueMapID = 0;  // of the battle zone
  ::BattleZoneType BattleZoneType{}, PrevBattleZoneType{};
  ::BattleTeamType BattleTeamType{};
  ::BattleLocationType BattleLocationType{};
  int BattleMapID = 0;
  bool BattleZoneReEnter = false;
  int EnteredEventModeID = 0;
  int BattleMatchingID = 0;
  ::BattleZoneType BattleMatchingZoneType{};
  List<Shared<BattleGameUserInfo>> BattleGameUserInfos;

  // ---- the server's time ----
  DateTime dtNowServerTime = DateTime::Now(), AppStartDateTime;
  double UpdateServerTime = 0;  // when it was told, in real seconds since the start
  std::int64_t lNowServerTime = 0;

  Ref<SessionCounter> TimeCounter;
  Ref<NetworkValidator> Validator;

  void InitOnce();
  void OnStart() override;
  void OnFrame() override;  // handles what has arrived

  // False when it could not leave. Its gate is open then.
  bool SendToServer(const Packet& packet);

  // A gated request leaves once and then waits for its answer, however often it is pressed. Of things that can be asked
  // for at once, each has a gate of its own; answers open them in the order of their requests.
  bool IsEnableSendPacket(int byteMainCmd, int byteSubCmd) const;
  void SetPacketResponseInfo(int byteMainCmd, int byteSubCmd, bool bResponse);
  void ClearPacketResponseInfo() { closed_.clear(); }
  template <class Request>
  bool IsGateOpen() const {
    return IsGateOpen(PacketId<Request>);
  }
  template <class Request>
  bool PassGate(int thing = 0) {  // for who is about to send: closes the gate, or tells that it is closed
    return PassGate({PacketId<Request>, thing});
  }
  template <class Request>
  void OpenGate() {
    OpenGate(PacketId<Request>);
  }

  // See Session::Connect for the callback. There is no attempt while the session is in use.
  void ReqConnect_ToLoginServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToGameServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToBattleServer(const std::string& ip, int port, Action<> callback);
  void DisconnectLoginServer();
  void DisconnectGameServer();
  void DisconnectBattleServer();
  void TestLogin();
  void UpdateLoginSocialAuthInfo();  // the server accepted the sign-in under way (login/login_packets.cpp)
  bool IsConnectLiveServer() const { return Config.ServerIPList.IsLiveServer(strServerIP); }

  void SetUAID(int nUAID) { AccountUID = nUAID; }
  void SetReLoginState(eReLoginState state) { ReLoginState = state; }
  void SetReLoginUserID(const std::string& strUserID) { ReLoginUserID = strUserID; }
  void SetReLoginInfo(int nKey, const std::string& sIP, int nPort) {
    ReLoginKey = nKey, ReLoginIP = sIP, ReLoginPort = nPort;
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

  // Who plays there (lobby/matching_packets.cpp).
  void ClearBattleGameUserInfo() { BattleGameUserInfos.clear(); }
  void AddBattleGameUserInfo(const BattleZoneUserInfo* record);  // one that is known is refreshed
  Shared<BattleGameUserInfo> GetBattleGameUserInfo(int UAID) const;
  Shared<BattleGameUserInfo> GetAnotherUserGameUserInfo(int MyUAID) const;
  void ResetBattleInfo();  // for the lobby

  void AddRecvUserDataStep(int AddStep) { RecvUserDataStep |= AddStep; }
  bool CheckRecvUserDataStep(int CheckStep) const { return RecvUserDataStep & CheckStep; }
  void ResetRecvUserDataStep() { RecvUserDataStep = 0; }

  void UpdateNowServerTime(std::int64_t ServerTime);  // Unix seconds
  std::int64_t NowServerTime() const;                 // 0 before the server has told it
  DateTime ServerClock() const;                       // what all of the server's times are compared with
  void SendRequestNowServerTime();

 private:
  struct Gate {
    std::uint16_t request;  // its packet id
    int thing;
    bool operator==(const Gate&) const = default;
  };
  bool IsGateOpen(std::uint16_t request) const { return !std::ranges::count(closed_, request, &Gate::request); }
  bool PassGate(const Gate& gate);
  void OpenGate(std::uint16_t request);
  void Connect(Session& session, const std::string& ip, int port, Action<> callback);

  int RecvUserDataStep = 0;
  bool IsInit = false;
  List<Gate> closed_;
};

}  // namespace NetworkVeltrane

inline NetworkVeltrane::NetworkManager& Network() { return NetworkVeltrane::NetworkManager::Instance(); }
