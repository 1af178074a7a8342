// The account as it is loaded, and notices that change it at any time.
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/card_data_info.h"
#include "account/card_pack_info.h"
#include "account/game_option_info.h"
#include "account/reward_card_info.h"
#include "account/reward_packets.h"
#include "account/user_info_manager.h"
#include "account/user_item_info.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "engine/amount.h"
#include "engine/format.h"
#include "lobby/lobby_card_pack_slot.h"
#include "lobby/panel_holder.h"
#include "net/net_utils.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/class_progress_ui.h"
#include "progression/season_pass_ui.h"
#include "protocol/account_generated.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void NetworkManager::LoadUserData() { SendAwaited<C2S_User_Load_Data>(AccountUID); }
void NetworkManager::SendServiceTermsAgree() { Send<C2S_User_TermsOfUse_Update>(0); }
void NetworkManager::SendZoneReEnterChecker(int isEnter) { Send<C2S_User_Battle_ReEnter>(isEnter); }
void NetworkManager::SendUserTutorialUpdate(int TutorialStep) { Send<C2S_User_Tutorial_Update>(TutorialStep); }

void NetworkManager::SendUserPushOptionInfo(const List<PushOptionInfo>& options) {
  std::vector<Record<SettingInfo>> settings;
  for (const PushOptionInfo& option : options) settings.emplace_back(option.m_ePushType, option.m_bCheck);
  if (!settings.empty()) Send<C2S_User_Setting_Change>(settings);
}

void NetworkManager::ReqSendCommand(const std::string& str) { Send<C2S_User_GM_Command>(str); }
void NetworkManager::SendLoginToken(const std::string& token) { ReqSendCommand(engine::Format("TOKEN : {0}", token)); }

// ---- answers ----

namespace {

constexpr int UsualFace = 1006000;  // card of a player who chose none
constexpr int CooperationTheme = 100;
constexpr size_t DeckSize = 8;

Shared<CardPackInfo> ReadCardPack(const st_cardpack_info& record) {
  const auto pack = std::make_shared<CardPackInfo>();
  pack->SlotId = record.NSlot(), pack->Id = record.NID(), pack->Class = record.NClass();
  pack->openTime(record.TOpenTime()), pack->waitTime(record.TWaitTime()), pack->reserveTime(record.TReserveTime());
  return pack;
}

void ReadTickets(const auto& records) {
  for (const TicketInfo* ticket : records)
    User().AddUserTicketItemInfo(ticket->NID(), ticket->NCount(), ticket->NMaxCount(), ticket->TNextResetTime());
}

// ---- where the player goes ----

void EnterLobby() { Network().AddRecvUserDataStep(NetworkManager::RecvLoadData); }

void AskToContinue(int unfinished) {
  NetworkManager& manager = Network();
  const Action<> go_on{&manager, [&manager, unfinished] {
    manager.SendZoneReEnterChecker(1);
    manager.SendBattleZoneReEnter(unfinished);
  }};
  const Action<> give_up{&manager, [&manager] {
    manager.SendZoneReEnterChecker(0);
    EnterLobby();
  }};
  CommonPopup::ShowCommonPopup(TBL::Text("Popup_Continue_Title", "이어하기"),
      TBL::Text("Popup_Continue_Info", "이어할 수 있는 게임이 있어요. 이어할까요?"),
      TBL::Text("Button_Continue", "이어하기"), TBL::Text("Button_Giveup", "게임포기"), go_on, give_up);
}

void RunLoginProcess(int ReEnterMapID) {
  UI().IsTutorial = !User().CheckTutorial(TutorialID::EndTutorial);
  if (!UI().IsTutorial) return ReEnterMapID > 0 ? AskToContinue(ReEnterMapID) : EnterLobby();
  if (!User().CheckTutorial(TutorialID::CreateNicName)) return UI().CreateNickname();
  if (User().CheckTutorial(TutorialID::SkipTutorial) || User().CheckTutorial(TutorialID::MazeEnd))
    SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
  else
    SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Battle, "MazeMap_01");
}

// ---- the account ----

void ReadCards(const S2C_User_Load_Data& data) {
  User().InitializeCardData();
  User().InitializeAvatarData();
  for (const st_card_info* record : data.CardInfos()) {
    const auto card = User().GetCardDataInfo(record->Index());
    if (!card) continue;
    card->SetCardData(record->Index(), record->Count(), record->Level());
    card->CardDataRefresh();
  }
  User().PreferCardID = data.NPreferCardID() == 0 ? UsualFace : data.NPreferCardID();
}

void ReadDecks(const S2C_User_Load_Data& data) {
  List<List<int>> decks;
  for (const st_deck_info* deck : data.DeckInfos())
    if (deck->Deck().size() == DeckSize) decks.push_back(deck->Deck());
  User().SetUserData(data.NickName(), Network().AccountUID, 0, 0, decks);
  if (data.NUseDeckID() < User().UserDeckCard.size()) User().CurDeckCardIndex = data.NUseDeckID();
}

void OnUserLoadData(const S2C_User_Load_Data& data) {
  NetUtils::Validate().ValidateSign(NetworkValidator::USER_LOAD_DATA);
  if (data.Result() != 0)
    return SystemPopup::ShowPopup(
        engine::Format("Login Fail : {0}", data.Result()), [] { VeltraneApp::Instance().RebootApp(""); });
  User().Init();
  ReadCards(data);
  User().CreateUserMasteryList();
  User().m_level = data.NUserLevel();
  ReadDecks(data);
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
  for (const st_cardpack_info* slot : data.CardpackInfos()) User().CardPackInfoList.push_back(ReadCardPack(*slot));
  User().AddUserItemInfo(ItemsOf(data.Iteminfos()));
  AnalyticsEventManager::Instance().SetSeasonPassProperty(User().m_bSeasonPass);
  ReadTickets(data.StTicketInfoList());
  User().tutorialStep = data.NTutorial();

  const int unfinished = data.UniqueMapID();
  if (data.NTermsOfUseFlag() != 0) return RunLoginProcess(unfinished);
  UI().ShowServiceTermsPopup({&User(), [unfinished] { RunLoginProcess(unfinished); }});
}

// ---- notices ----

void ChangeClass(int change) {
  if (change == 0) return;
  const int now = User().m_iClass = Sum(User().m_iClass, change);
  AnalyticsEventManager::Instance().SetGrowthProperty(now);
  AnalyticsEventManager::Instance().SendAE_ClassLevelUp(now);
  if (now == 5 || now == 10)
    AppsFlyerManager::Instance().SendAFEvent(AFEvent::CLASS_LEVELUP, {{"af_param_1", std::to_string(now)}});
}

void OnUserDataChanged(const S2C_User_Data_Changed& notice) {
  ChangeClass(notice.Userclass());
  const List<UserItemInfo> items = ItemsOf(notice.StChangedItemInfoList());
  List<RewardCardInfo> cards;
  for (const st_card_info* card : notice.StChangedCardInfoList())
    if (User().GetCardDataInfo(card->Index())) cards.emplace_back(card->Index(), card->Count(), card->Level());
  if (UI().currentUI == CurrentUIType::Battle) {
    UI().AddLobbyRewardItem(items);  // the lobby gives them to the player
    User().AddRewardCard(cards);
  } else {
    User().AddReward(items, cards);
    UI().UpdateUserData();
    if (UI().currentUI == CurrentUIType::SeasonPass) UI().seasonPassUI->Refresh();
    if (UI().currentUI == CurrentUIType::ClassProgress && notice.Userclass() != 0) UI().classProgressUI->FollowClass();
  }
  for (const st_cardpack_info* slot : notice.StChangedCardPackInfoList()) PacketHandler::UpdateCardPackSlot(*slot);
}

void OnRecvUserTicketUpdate(const S2C_User_Ticket_Update& notice) {
  ReadTickets(notice.StTicketInfoList());
  UI().RefreshEventModeTicketInfo();
}

}  // namespace

void PacketHandler::UpdateCardPackSlot(const st_cardpack_info& slot) {
  List<Shared<CardPackInfo>>& slots = User().CardPackInfoList;
  if (slot.NSlot() >= slots.size()) return;
  const auto pack = slots[slot.NSlot()] = ReadCardPack(slot);
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;  // hidden when a page lies over it
  if (!lobby || slot.NSlot() >= lobby->LobbyCardPackSlotList.size()) return;
  LobbyCardPackSlot& place = *lobby->LobbyCardPackSlotList[slot.NSlot()];
  place.info = pack;
  place.SetCardPack();
}

void OnRecvUserLoadSubData(const S2C_User_Load_SubData& data);  // in account_details_packets.cpp

void PacketHandler::AddAccountHandlers() {
  AddAwaitedAction(OnUserLoadData, OnRecvUserLoadSubData);
  AddAction(OnUserDataChanged, OnRecvUserTicketUpdate);
}

}  // namespace NetworkVeltrane
