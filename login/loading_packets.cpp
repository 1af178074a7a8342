// The server sends the account in two messages after the player has signed in. This file reads the first one, and then
// opens the lobby, the tutorial or an unfinished battle.
#include "login/loading_packets.h"

#include "account/analytics_event_manager.h"
#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "core/device_config_manager.h"
#include "lobby/matching_packets.h"
#include "net/net_utils.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/account_generated.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void LoadUserData() { SendAwaited<C2S_User_Load_Data>(Network().AccountUID); }
void SendZoneReEnterChecker(int is_enter) { SendReliably<C2S_User_Battle_ReEnter>(is_enter); }

namespace {

constexpr int CooperationTheme = 100;
constexpr size_t DeckSize = 8;

// ---- after the account is loaded ----

// Tells the login scene that it may open the lobby. The scene opens the lobby when S2C_User_Load_SubData, the second
// message with the account, has also arrived.
void AllowLobby() { Network().AddRecvUserDataStep(NetworkManager::RecvLoadData); }

void AskToResumeBattle(int battle_id) {
  const Action<> resume{&Network(), [battle_id] {
    SendZoneReEnterChecker(/*is_enter=*/1);
    SendBattleZoneReEnter(battle_id);
  }};
  const Action<> give_up{&Network(), [] {
    SendZoneReEnterChecker(/*is_enter=*/0);
    AllowLobby();
  }};
  CommonPopup::ShowDecision(TBL::Text("Popup_Continue_Title"), TBL::Text("Popup_Continue_Info"),
      TBL::Text("Button_Continue"), TBL::Text("Button_Giveup"), resume, give_up);
}

void ContinueTutorial() {
  if (!User().CheckTutorial(TutorialID::CreateNicName)) {
    UI().CreateNickname();
    return;
  }
  if (User().CheckTutorial(TutorialID::SkipTutorial) || User().CheckTutorial(TutorialID::MazeEnd))
    AllowLobby();
  else
    SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Battle, "MazeMap_01");
}

void RunLoginProcess(int unfinished_battle) {
  UI().IsTutorial = !User().CheckTutorial(TutorialID::EndTutorial);
  if (UI().IsTutorial) {
    ContinueTutorial();
  } else if (unfinished_battle > 0) {
    AskToResumeBattle(unfinished_battle);
  } else {
    AllowLobby();
  }
}

// ---- the account ----

void ReadCards(const S2C_User_Load_Data& data) {
  User().InitializeCardData();
  User().InitializeAvatarData();
  for (const st_card_info* record : data.CardInfos()) {
    const auto card = User().GetCardDataInfo(record->Index());
    if (card) card->SetCardData(record->Index(), record->Count(), record->Level());
  }
  User().PreferCardID = data.NPreferCardID() == 0 ? UserInfoManager::DefaultPreferCard : data.NPreferCardID();
}

void ReadNameAndDecks(const S2C_User_Load_Data& data) {
  List<List<int>> decks;
  for (const st_deck_info* deck : data.DeckInfos())
    if (deck->Deck().size() == DeckSize) decks.push_back(deck->Deck());
  User().SetUserData(data.NickName(), Network().AccountUID, /*win=*/0, /*lose=*/0, decks);
  if (data.NUseDeckID() < User().UserDeckCard.size()) User().CurDeckCardIndex = data.NUseDeckID();
}

void OnUserLoadData(const S2C_User_Load_Data& data) {
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_LOAD_DATA);
  if (data.Result() != 0) {
    SystemPopup::ShowPopup(TBL::MessageWithResult("Fault_Login", "Login Fail : {0}", data.Result()),
        [] { VeltraneApp::Instance().RebootApp(""); });
    return;
  }
  User().Init();
  UI().ForgetLobbyRewards();
  ReadCards(data);
  User().CreateUserMasteryList();
  User().m_level = data.NUserLevel();
  ReadNameAndDecks(data);
  User().m_iClass = data.Userclass();
  User().MazeThemeID = data.NMazeThemeID();
  User().MazeThemeChangeRemainCount = data.NMazeChangeCount();
  User().MazeThemeChangeChargeRemainCount = data.NMazeChargeRemain();
  User().MazeThemeChangeChargeMaxCount = data.NMazeChargeMax();
  User().SetCooperationThemeID(CooperationTheme);
  User().CurrentCooperationClearedRound = data.NMaxCoopRound();
  User().UserUID = data.SUID();
  AnalyticsEventManager::Instance().SetUserInfo(User().UserUID, Network().IsConnectLiveServer());
  for (const MazeClearInfo* clear : data.NClearedMazeIDList())
    User().UpdateUserMazeClearedInfo(clear->NThemeID(), clear->NClearedLevel());
  User().CardPackInfoList.clear();
  for (const st_cardpack_info* slot : data.CardpackInfos())
    User().CardPackInfoList.push_back(std::make_shared<CardPackInfo>(CardPackInfo::FromRecord(*slot)));
  User().AddUserItemInfo(ItemsOf(data.Iteminfos()));
  // The lobby announces a class that is higher than PrevUpdateClass.
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  User().PrevUpdateClass = std::min(device.GetInt(User().AnnouncedClassKey(), User().m_iClass), User().m_iClass);
  device.SetInt(User().AnnouncedClassKey(), User().PrevUpdateClass);
  User().PrevUpdateClassGaugeAmount = User().GetClassGaugeAmount();
  AnalyticsEventManager::Instance().SetSeasonPassProperty(User().m_bSeasonPass);
  for (const TicketInfo* ticket : data.StTicketInfoList()) User().AddUserTicketItemInfo(*ticket);
  User().tutorialStep = data.NTutorial();

  const int unfinished_battle = data.UniqueMapID();
  if (data.NTermsOfUseFlag() != 0) {
    RunLoginProcess(unfinished_battle);
    return;
  }
  UI().ShowServiceTermsPopup({&User(), [unfinished_battle] { RunLoginProcess(unfinished_battle); }});
}

}  // namespace

void OnRecvUserLoadSubData(const S2C_User_Load_SubData& data);  // in loading_details_packets.cpp

void PacketHandler::AddLoadingHandlers() { AddAwaitedAction(OnUserLoadData, OnRecvUserLoadSubData); }

}  // namespace NetworkVeltrane
