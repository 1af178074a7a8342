#pragma once
#include <set>

#include "core/date_time.h"
#include "core/singleton_mono.h"
#include "net/network_config.h"
#include "protocol/enums.h"
#include "protocol/packet_ids.h"

struct BattleGameUserInfo;
struct PushOptionInfo;

namespace NetworkVeltrane {

class NetworkValidator;
class Packet;
class Session;
class SessionCounter;
struct BattleZoneUserInfo;

// The front of the network: what requests need to know, the way they leave, and the clock of the server's world. The
// builders of requests stand with the handlers of their answers; net/request.h says what they are made of.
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

  // A gated request leaves once and then waits for its answer, however often it is pressed.
  bool IsEnableSendPacket(int byteMainCmd, int byteSubCmd) const;
  void SetPacketResponseInfo(int byteMainCmd, int byteSubCmd, bool bResponse);
  void ClearPacketResponseInfo() { closed_.clear(); }
  template <class Request>
  bool IsGateOpen() const {
    return !closed_.contains(PacketId<Request>);
  }
  template <class Request>
  bool PassGate() {  // for who is about to send: closes the gate, or tells that it is closed
    return PassGate(PacketId<Request>);
  }
  template <class Request>
  void OpenGate() {
    closed_.erase(PacketId<Request>);
  }

  // See Session::Connect for the callback. There is no attempt while the session is in use.
  void ReqConnect_ToLoginServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToGameServer(const std::string& ip, int port, Action<> callback);
  void ReqConnect_ToBattleServer(const std::string& ip, int port, Action<> callback);
  void DisconnectLoginServer();
  void DisconnectGameServer();
  void DisconnectBattleServer();
  void TestLogin();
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

  void AddRecvUserDataStep(int AddStep) { RecvUserDataStep |= AddStep; }
  bool CheckRecvUserDataStep(int CheckStep) const { return RecvUserDataStep & CheckStep; }
  void ResetRecvUserDataStep() { RecvUserDataStep = 0; }

  void UpdateNowServerTime(std::int64_t ServerTime);  // Unix seconds
  std::int64_t NowServerTime() const;                 // 0 before the server has told it
  DateTime ServerClock() const;                       // what all of the server's times are compared with
  void SendRequestNowServerTime();

  // ---- signing in (login/login_packets.cpp) ----
  void ReqLogin_ToLoginServer(const std::string& UserID);
  void ReqKeyLogin_ToLoginServer(int nKey, int nUAID);
  void StartSocialLogin();
  void ReqSocialLogin();
  void RequestSocialLogin(AuthType eLoginAuthType, const std::string& strAuthToken, const std::string& strSubAuthToken);
  void UpdateLoginSocialAuthInfo();  // the server accepted the sign-in under way
  void CreateGuest();
  void SendGuestLink(AuthType eAuthType, const std::string& strAuthToken);
  void SendPushToken(const std::string& token);
  void SendRequestAccountDrop();

  // ---- the account at the login (login/loading_packets.cpp) ----
  void LoadUserData();
  void SendServiceTermsAgree();
  void SendZoneReEnterChecker(int isEnter);  // 1 to continue the unfinished battle, 0 to give it up

  // ---- and at any time (lobby/account_packets.cpp) ----
  void SendUserTutorialUpdate(int TutorialStep);
  void SendUserPushOptionInfo(const List<PushOptionInfo>& options);
  void ReqSendCommand(const std::string& str);
  void SendLoginToken(const std::string& token);

  // ---- into a battle and out of it (lobby/matching_packets.cpp) ----
  void SendBattleMatchingEnter(::BattleZoneType eMatchingType, int iID);  // 0, or the number of a friendly room
  void SendBattleMatchingExit();
  void LeaveMatching();  // the server no longer looks for others
  void CreateBattleZone(::BattleZoneType eCreateBattleZoneType, int iMazeID);
  void SendBattleZoneEnter(int uniqueMapID, int iKeyNumber);
  void SendBattleZoneReEnter(int uniqueMapID);
  void SendRequestFriendlyBattleZoneInfo(int iKeyNumber);
  void SendBattleZoneLoadComplete();
  void SendBattleZoneCharacterLoadComplete();
  void SendBattleZoneGiveup();
  void ExitBattleZone();
  void ClearBattleGameUserInfo() { BattleGameUserInfos.clear(); }
  void AddBattleGameUserInfo(const BattleZoneUserInfo* record);  // one that is known is refreshed
  Shared<BattleGameUserInfo> GetBattleGameUserInfo(int UAID) const;
  Shared<BattleGameUserInfo> GetAnotherUserGameUserInfo(int MyUAID) const;
  void ResetBattleInfo();  // for the lobby

  // ---- the battle's cards, soul points and rounds (battle_view/battle_packets.cpp) ----
  bool SendBattleZoneCardSwap(
      CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex);
  void SendBattleZoneCardAddSupport(
      CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex);
  void SendBattleZoneCardCombine(
      CardSlotType eDestSlotType, int iDestSlotIndex, CardSlotType eSrcSlotType, int iSrcSlotIndex);
  void SendBattleZoneCardDelete(CardSlotType eDeleteSlotType, int iDeleteSlotIndex);
  void SendBattleZonePlacementTrap(CardSlotType eTrapCardSlotType, int iTrapCardSlotIndex, int iPositionIndex);
  void SendBattleZonePlacementUtil(CardSlotType eUtilCardSlotType, int iUtilCardSlotIndex, int iPositionIndex);
  void SendRequestCardCreate();
  void SendBattleZoneSoulPointCharge();
  void SendBattleZoneEmoticonUse(int EmoticonID);
  void SendBattleZoneSkipWaitTime(bool bWantSkip);
  void SendBattleZoneDrawCardEffectComplete();
  void SendBattleRoundResultComplete();
  void SendBattleRoundEndComplete(int);
  void SendPVEBattleRoundEndResult(
      ::BattleTeamType eWinTeam, bool bDraw, bool IsPerfectWin, std::uint8_t LiveCharacterCount);
  void SendGetUserSoulPoint(int iSoulPoint);

  // ---- profiles and names (lobby/profile_packets.cpp) ----
  void SendUserProfileLoad(int UAID, int ShardID);
  void SendUserPreferCardID(int CardID);
  void SendChangeNickname(const std::string& nickname);
  void SendBattleRecordLoad();

  // ---- cards, decks, avatars, emoticons and masteries (lobby/collection_packets.cpp) ----
  void UpdateUserDeck(int slot_index, int deck_index, int card_id);
  void SendUserDeckChange(int deckID);
  void SendUserCardDeckNameChange(int DeckID, const std::string& NewDeckName);
  void SendCardUpgrade(int card_id);
  void SendChangeAvatar(int id);
  void SendEmoticonSetUse(int scrID, int destID);
  void SendMasterLevelUp(int index, int id);
  void SendMasteryRefresh();
  void SendMasteryChangeIndex(int index);
  void SendUserMasteryDeckNameChange(int DeckID, const std::string& NewDeckName);

  // ---- card packs (shop/card_pack_packets.cpp) ----
  void SendOpenCardPack(int slotID, std::uint8_t UseCash);
  void SendReserveOpenCardPack(int slotID);

  // ---- the shop (shop/shop_packets.cpp) ----
  void SendUserShopBuyItem(int shopID, int itemID, ShopType shopType, PackageType packageType);
  void SendUserShopRotate(ShopType shopType, PackageType packageType, std::uint8_t IsCash);
  void SendRequestCouponUse(const std::string& CouponString);

  // ---- quests (progression/quest_packets.cpp) ----
  void SendGetCardPack();
  void SendGetDailyReward(int slotID);
  void SendGetQuestReward(int slotID);
  void SendGetChangeQuest(int slotID);
  void SendGetAddQuest(int slotID);
  void SendGetRefreshQuest(int slotID);
  void SendGetUnlockSlot(int slotID);

  // ---- season pass and class rewards (progression/season_packets.cpp) ----
  void SendCollrectRewardGet(int ID);
  void SendSeasonPassUnlock();
  void SendSeasonPassGet(int tier, bool free, bool reward);
  void SendSeasonPassGetGold();

  // ---- event modes, maze and co-op (progression/{mode,ranking}_packets.cpp) ----
  void SendAIEventModeGetReward(int AIEventModeID);
  void SendDeathMatchRankingLoad(bool IsEnter);
  void SendMazeThemeChange();
  void SendMazeThemeChangeCountCharge();
  void SendMazeMonsterKill();
  void SendRequestCoopReward();

  // ---- missions, invitations and rankings (progression/{mission,invite,ranking}_packets.cpp) ----
  void SendSubMissionReward(int SubMissionID);
  void SendMissionReward();
  void SendInviteSetFirend(const std::string& friendID);
  void SendInviteFriendReward(const std::string& friendID, int inviteRewardID);
  void SendLoadRanking();

  // ---- mail (progression/mail_packets.cpp) ----
  void SendMailRead(int MailID);
  void GetMailItem(int MailID);

 private:
  bool PassGate(std::uint16_t request);
  void Connect(Session& session, const std::string& ip, int port, Action<> callback);

  int RecvUserDataStep = 0;
  bool IsInit = false;
  std::set<std::uint16_t> closed_;  // gates, by the request's packet id
};

}  // namespace NetworkVeltrane

inline NetworkVeltrane::NetworkManager& Network() { return NetworkVeltrane::NetworkManager::Instance(); }
