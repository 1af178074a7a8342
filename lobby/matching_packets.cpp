// Matchmaking, and entering and leaving battles. A battle zone is a battle on the server.
#include "lobby/matching_packets.h"

#include "account/analytics_event_manager.h"
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "battle_view/battle_game_user_info.h"
#include "core/coroutine_ex.h"
#include "core/sound_manager.h"
#include "lobby/cooperation_ui.h"
#include "lobby/friendly_matching_popup.h"
#include "lobby/lobby_bgm_sound.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "net/net_utils.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/maze.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/records_generated.h"
#include "tables/battle_tables.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"
#include "ui/common_popup.h"
#include "ui/popup_manager.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

namespace NetworkVeltrane {

// ---- requests ----

bool HasBattle() { return Network().UniqueMapID != 0; }

void SendBattleMatchingEnter(BattleZoneType type, int room_number) {
  if (!HasBattle() && Network().TryBeginRequest<C2S_Matching_Enter>())
    SendAwaited<C2S_Matching_Enter>(static_cast<int>(type), room_number);
}
void SendBattleMatchingExit() {
  if (Network().TryBeginRequest<C2S_Matching_Exit>()) SendAwaited<C2S_Matching_Exit>(Network().BattleMatchingID);
}

void CreateBattleZone(BattleZoneType type, int stage_id) {
  if (type != BattleZoneType::None && !HasBattle())
    SendUnlessPending<C2S_Battle_Zone_Create>(Network().AccountUID, stage_id, type);
}
void SendBattleZoneEnter(int battle_id, int key_number) {
  SendReliably<C2S_Battle_Zone_Enter>(Network().AccountUID, battle_id, key_number);
  SessionManager::Instance().StartAnswerTimeout();
}
void SendBattleZoneReEnter(int battle_id) {
  SendReliably<C2S_Battle_Zone_ReEnter>({.UAID = Network().AccountUID, .UniqueMapID = battle_id});
  SessionManager::Instance().StartAnswerTimeout();
}
void SendRequestFriendlyBattleZoneInfo(int key_number) {
  Send<C2S_Battle_Zone_Get_Room_Info>(Network().AccountUID, key_number);
}
// After this message, the client waits for the first round. It allows more time than for other answers, since the round
// only begins when all players have loaded the battle.
void SendBattleZoneLoadComplete() {
  constexpr float Timeout = 90;  // seconds
  if (Send<C2S_Battle_Zone_Load_Complete>(Network().AccountUID)) SessionManager::Instance().StartAnswerTimeout(Timeout);
}
void SendBattleZoneCharacterLoadComplete() { Send<C2S_Battle_Zone_CharacterLoad_Complete>(Network().AccountUID); }
void SendBattleZoneGiveup() { SendAwaited<C2S_Battle_Zone_Giveup>(0); }
void ExitBattleZone() {
  if (Network().TryBeginRequest<C2S_Battle_Zone_Exit>())
    SendAwaited<C2S_Battle_Zone_Exit>(Network().AccountUID, Network().UniqueMapID);
}

// ---- the players of the current battle ----

void NetworkManager::AddBattleGameUserInfo(const BattleZoneUserInfo* record) {
  if (!record) return;
  if (const auto user = GetBattleGameUserInfo(record->UAID()))
    user->UpdateData(*record);
  else
    BattleGameUserInfos.push_back(std::make_shared<BattleGameUserInfo>(*record));
}

Shared<BattleGameUserInfo> NetworkManager::GetBattleGameUserInfo(int uaid) const {
  return First(BattleGameUserInfos, &BattleGameUserInfo::UserUAID, uaid);
}
Shared<BattleGameUserInfo> NetworkManager::GetAnotherUserGameUserInfo(int my_uaid) const {
  return First(BattleGameUserInfos, [=](const BattleGameUserInfo& user) { return user.UserUAID != my_uaid; });
}

void NetworkManager::ResetBattleInfo() {
  UniqueMapID = 0;
  BattleZoneType = ::BattleZoneType::None;
  BattleTeamType = ::BattleTeamType::None;
  BattleMapID = 0;
  BattleZoneReEnter = false;
  ClearBattleGameUserInfo();
  ClearPacketResponseInfo();
}

// ---- answers ----

namespace {

constexpr int ClassTooLow = 33;  // result of S2C_Matching_Enter
constexpr int NoSuchBattle = static_cast<int>(SERVER_ERROR::FAILED_ENTER_NO_ROOM);
constexpr int WrongUserState = static_cast<int>(SERVER_ERROR::FAILED_MATCHING_WRONG_USER_STATE);
constexpr int MatchFoundSound = 100013;
constexpr float AnnouncementDelay = 2;  // seconds between the announcement of a match and the battle

// Returns the popup in which friends meet for a battle, or an empty Ref if the popup is not open.
Ref<FriendlyMatchingPopup> FindOpenFriendlyPopup() {
  const auto popup = GetWindow<FriendlyMatchingPopup>("FriendlyMatchingPopup");
  return popup && popup->IsOpen() ? popup : nullptr;
}

void ShowMatchmaking(BattleZoneType type) {
  PanelHolder& lobby = *UI().LobbyUIPanelHolder;
  lobby.DirectSetIndex(PanelHolder::Home, /*keeps_layout=*/false);  // the player may have opened another page
  // These panels would cover the waiting screen.
  lobby.menu->Close();
  lobby.CloseEtcLobbyUI();
  lobby.ShowRandomDeckModePopup(/*is_shown=*/false, nullptr);
  lobby.StartMatchingEffect(type);
}

// Must be called before the page is closed. Otherwise, its windows would be hidden, but would still count as open.
void CloseWindowsOn(const PageUI& page) {
  const Ref canvas = page.object().Get<Canvas>();
  const auto windows = Popups().PopupList;  // a copy, since RemoveSelf changes the list
  for (const Ref<UIPopupBase>& window : windows)
    if (window && window->object().GetInParent<Canvas>() == canvas) window->RemoveSelf();
}

bool IsOpen(const Ref<PageUI>& page) { return page && page->shown() && !page->IsLeaving(); }

// Whether the player starts this kind of matchmaking on a page of its own, and not in the lobby.
bool HasModePage(BattleZoneType type) { return type == BattleZoneType::Coop_Matching || IsEventMode(type); }

void ShowOrLeaveFriendlyRoom(BattleZoneType type, int room_number) {
  const auto popup = FindOpenFriendlyPopup();
  // The player may have closed the popup before this answer arrived, or may have opened it again for another type of
  // battle. In both cases, the client leaves the new room.
  if (!popup || popup->MatchingBattleZoneType != type) {
    SendBattleMatchingExit();
    return;
  }
  if (type == BattleZoneType::PVP_Friendly)
    popup->SetCreateMatchRoom(room_number);
  else
    UI().SetCooperationFriendlyMatchingCreateRoomID(room_number);
}

void ShowRefusedMatchmaking(int result) {
  switch (result) {
    case ClassTooLow: CommonPopup::ShowNotice(TBL::Text("Popup_Mode_Title"), TBL::Text("Deathmatch_Error")); break;
    case WrongUserState:  // for example, the event has ended, or the player has no tries left
      CommonPopup::ShowNotice(TBL::Text("Popup_Mode_Title"), TBL::Text("Matching_Refused"));
      break;
    default: CommonPopup::ShowNotice(TBL::Text("Coop_PopUp_Error01_Title"), TBL::Text("Coop_PopUp_Error01_Text"));
  }
}

void OnRecvBattleMatchingEnter(const S2C_Matching_Enter& answer) {
  NetworkManager& manager = Network();
  manager.EndRequest<C2S_Matching_Enter>();
  if (answer.Result() != 0 && HasBattle()) return;  // no message, since another battle is about to begin
  if (answer.Result() != 0) {
    ShowRefusedMatchmaking(answer.Result());
    return;
  }

  const auto type = static_cast<BattleZoneType>(answer.Type());
  if (!UsesMatchmaker(type)) return;
  manager.SetBattleMatchingZoneType(type);
  manager.SetBattleMatchingID(answer.NID());
  manager.SetUniqueMapID(0);
  if (HasModePage(type)) UI().IsPlayMatchingUI = true;  // the lobby shows no rewards until the matchmaking ends

  const Ref<CooperationUI> coop_page = UI().CooperationModeUI;
  const Ref<DeathMatchEventModeUI> death_match_page = UI().LobbyDeathMatchEventModeUI;
  if (IsFriendly(type)) {
    ShowOrLeaveFriendlyRoom(type, answer.NID());
  } else if (type == BattleZoneType::Coop_Matching && IsOpen(coop_page)) {
    CloseWindowsOn(*coop_page);
    coop_page->ShowCooperationMatchingUI(type);
  } else if (type == BattleZoneType::DeathMatchMode && IsOpen(death_match_page)) {
    CloseWindowsOn(*death_match_page);
    death_match_page->ShowDeathMatchMatchingUI(type);
  } else {
    ShowMatchmaking(type);
  }
}

// Returns to the page from which the player started this kind of matchmaking, unless the player has opened something
// else.
void ReturnToPageFor(BattleZoneType type) {
  PanelHolder& lobby = *UI().LobbyUIPanelHolder;
  if (!lobby.IsUncovered()) return;
  if (type == BattleZoneType::Coop_Matching) {
    lobby.OnClickCooperation();
    return;
  }
  lobby.OnClick(PanelHolder::Events, /*skips_motion=*/true);
  if (type == BattleZoneType::DeathMatchMode) lobby.OnClickDeathMatchEventMode();
}

void OnRecvBattleMatchingExit(const S2C_Matching_Exit& answer) {
  NetworkManager& manager = Network();
  const bool has_player_cancelled = !manager.CanBeginRequest<C2S_Matching_Exit>();
  manager.EndRequest<C2S_Matching_Exit>();
  if (answer.Result() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Search", "Matching Request Cancel Fail - [{0}]", answer.Result()));
    if (HasBattle()) return;  // the server had already found an opponent, so the battle begins
  } else if (!has_player_cancelled && IsEventMode(manager.BattleMatchingZoneType)) {
    Popups().ShowRefusal(TBL::Text("EventMode_End"));  // the server has ended the search together with the event
  }
  // Even after an error, the matchmaking is over: the error means that the server isn't looking for an opponent.
  EndMatchingWithoutBattle();
}

void OnRecvBattleMatchingComplete(const S2C_Matching_Complete& notice) {
  if (notice.Result() != 0) {
    SystemPopup::ShowPopup(TBL::MessageWithResult("Fault_Battle", "Matching Complete Fail - [{0}]", notice.Result()));
    return;
  }
  if (const auto popup = FindOpenFriendlyPopup()) {
    popup->SetMatchingComplete();
    return;
  }
  const bool is_coop_page_open = UI().SetCooperationFriendlyMatchingComplete();
  if (!is_coop_page_open) UI().CloseMatchingWaitUI(nullptr);
}

// Called when a battle can't begin. Unlocks everything that was locked for the battle, so that the player can start
// another one.
void ResetAfterFailedStart(BattleZoneType type) {
  Network().EndRequest<C2S_Battle_Zone_Create>();
  // If BattleMatchingID stayed set, the next battle would begin with the announcement that an opponent was found, even
  // if it is a maze.
  Network().SetBattleMatchingID(0);
  Network().SetUniqueMapID(0);
  UI().CloseMatchingWaitUI(nullptr);
  UI().ShowTouchBlock(type, false);
  UI().IsPlayMatchingUI = false;
  if (const auto popup = FindOpenFriendlyPopup()) popup->SetPopup(Network().BattleMatchingZoneType);
}

// The waiting screen says that the search goes on, so the notice only appears when this screen has disappeared.
Routine ShowMatchFoundNotice() {
  const auto is_waiting_screen_visible = [] {
    const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
    return lobby && lobby->MatchingWaitObject && lobby->MatchingWaitObject->Shown();
  };
  while (is_waiting_screen_visible()) co_await NextFrame{};
  Popups().ShowTicker(TBL::Text("Matching_Found"));
}

// Tells the player that the server has found a match, and enters the battle a moment later.
void AnnounceAndEnterBattle(BattleZoneType type, int battle_id, int key_number) {
  UI().CloseMatchingWaitUI(nullptr);
  UI().ShowTouchBlock(type, true);  // blocks touches: the battle would close any window that the player opens now
  Network().StartRoutine(ShowMatchFoundNotice());
  Sounds().PlaySound(MatchFoundSound);  // in case the player isn't looking at the screen
  const int matching_id = Network().BattleMatchingID;
  CoroutineEx::StartWaitThenCallback(AnnouncementDelay, {&Network(), [matching_id, battle_id, key_number] {
    // If the match was cancelled meanwhile, BattleMatchingID has changed.
    if (Network().BattleMatchingID == matching_id) SendBattleZoneEnter(battle_id, key_number);
  }});
}

// Whether the maze page still shows the old theme. When a new day brings a new theme, the page changes only after the
// player has closed a notice.
bool IsMazePageOutdated() {
  const Ref<Maze> page = UI().MazeUI;
  return page && page->mazeData && page->mazeData->MazeThemeID != User().MazeThemeID;
}

// The answer to CreateBattleZone. Players who were matched get this message without a request.
void OnBattleZoneCreate(const S2C_Battle_Zone_Create& zone) {
  if (zone.Result() != 0 && HasBattle()) {  // no message, since another battle is about to begin
    Network().EndRequest<C2S_Battle_Zone_Create>();
    return;
  }
  if (zone.Result() != 0) {
    ResetAfterFailedStart(zone.ZoneType());
    // The maze's theme has changed, but the player has chosen a stage of the old theme. This needs no error message,
    // since a notice tells the player about the new theme.
    if (IsMaze(zone.ZoneType()) && IsMazePageOutdated()) return;
    const char* const text_key = IsEventMode(zone.ZoneType()) ? "Matching_Refused" : "Fault_Battle";
    SystemPopup::ShowPopup(TBL::MessageWithResult(text_key, "Battle Zone Create Fail - [{0}]", zone.Result()));
    return;
  }
  NetworkManager& manager = Network();
  manager.SetUniqueMapID(zone.UniqueMapID());
  manager.SetBattleZoneType(zone.ZoneType());
  User().BattleMatchCardList.clear();
  if (manager.BattleMatchingID == 0)
    SendBattleZoneEnter(zone.UniqueMapID(), zone.KeyNumber());
  else
    AnnounceAndEnterBattle(zone.ZoneType(), zone.UniqueMapID(), zone.KeyNumber());
}

// ---- entering the battle ----

void CloseMatchmakingInLobby() {
  if (UI().currentUI == CurrentUIType::Lobby) UI().CloseMatchingWaitUI(nullptr);
}

template <class Answer>
void StoreBattleZone(const Answer& zone, bool is_reentry) {
  NetworkManager& manager = Network();
  manager.SetUniqueMapID(zone.UniqueMapID());
  manager.SetBattleZoneType(zone.ZoneType());
  manager.SetBattleTeamType(zone.TeamType());
  manager.SetLocationType(zone.LocationType());
  manager.SetBattleMapID(zone.BattleMapID());
  manager.SetBattleMatchingID(0);
  if (is_reentry) manager.SetBattleZoneReEnter(true);

  List<BattleMatchCardInfo>& cards = User().BattleMatchCardList;
  cards.clear();
  for (const BattleZoneUserInfo* user : zone.UserInfo()) {
    manager.AddBattleGameUserInfo(user);
    for (const auto* card : user->DeckInfo()) cards.push_back({card->Index(), card->Level()});
  }
}

bool HasAiPlayer(const S2C_Battle_Zone_Enter& zone) {
  for (const BattleZoneUserInfo* user : zone.UserInfo())
    if (user->AIDataID() != 0) return true;
  return false;
}

void ReportBattleToAnalytics(const S2C_Battle_Zone_Enter& zone) {
  AnalyticsEventManager& analytics = AnalyticsEventManager::Instance();
  const BattleZoneType type = zone.ZoneType();
  const bool has_ai_player = HasAiPlayer(zone);
  const bool is_ordinary_duel = IsDuel(type) && !IsEventMode(type);
  if (!is_ordinary_duel) analytics.SendAE_BattleEvent(type, has_ai_player);
  const auto maze = IsMaze(type) ? TBL::MAZEMAPDATA_TABLE::FindById(zone.BattleMapID()) : nullptr;
  const int maze_stage = maze ? maze->Lv : 0;
  const int maze_theme = IsMaze(type) ? User().MazeThemeID : 0;
  analytics.SendAE_BattleEnter(type, has_ai_player, maze_stage, maze_theme);
}

// Returns the map's id in BATTLEMAPCOMMONDATA. The maps of mazes and co-op battles are in other tables, whose rows
// contain this id.
int CommonMapID(BattleZoneType type, int map_id) {
  if (IsMaze(type)) {
    if (const auto maze = TBL::MAZEMAPDATA_TABLE::FindById(map_id)) return maze->CommonID;
  } else if (IsCoop(type)) {
    if (const auto coop = TBL::COOPMAPDATA_TABLE::FindById(map_id)) return coop->CoopThemeID;
  }
  return map_id;
}

void LoadBattleScene(BattleZoneType type, int map_id) {
  const auto common_data = TBL::BATTLEMAPCOMMONDATA_TABLE::FindById(CommonMapID(type, map_id));
  SceneChangeManager& scenes = SceneChangeManager::Instance();
  if (common_data)
    scenes.LoadScene(SceneChangeManager::SceneName_Battle, common_data->BattleMapSceneName);
  else
    scenes.LoadScene(SceneChangeManager::SceneName_Battle);  // without scenery, since the map is unknown
}

void OnBattleZoneEnter(const S2C_Battle_Zone_Enter& zone) {
  if (zone.Result() != 0) {
    ResetAfterFailedStart(Network().BattleZoneType);
    LobbyBGMSound::EnsurePlaying();
    if (zone.Result() == NoSuchBattle) {  // not an error: the opponent gave up while the match was announced
      CommonPopup::ShowNotice(TBL::Text("Popup_Shortage_Title"), TBL::Text("Popup_FailToContine_Info_1"));
      return;
    }
    SystemPopup::ShowPopup(TBL::MessageWithResult("Fault_Battle", "Battle Zone Enter Fail - [{0}]", zone.Result()));
    return;
  }
  CloseMatchmakingInLobby();
  StoreBattleZone(zone, /*is_reentry=*/false);
  if (const auto ticket = zone.StTicketInfo()) User().UpdateUserTicketItemCount(ticket->NID(), ticket->NCount());
  ReportBattleToAnalytics(zone);
  LoadBattleScene(zone.ZoneType(), zone.BattleMapID());
}

// Called after the sign-in if the player can't return to an unfinished battle.
void ShowErrorAndEnterLobby(const std::string& title, const std::string& text) {
  // When the step RecvLoadData is done, the login scene opens the lobby.
  const Action<> enter_lobby = [] { Network().AddRecvUserDataStep(NetworkManager::RecvLoadData); };
  CommonPopup::ShowCommonPopup(title, text, TBL::Text("Button_Ok"), enter_lobby, enter_lobby);
}

void OnBattleZoneReEnter(const S2C_Battle_Zone_ReEnter& zone) {
  const std::string title = TBL::Text("Popup_FailToContine_Title");
  if (zone.Result() == NoSuchBattle) {
    ShowErrorAndEnterLobby(title, TBL::Text("Popup_FailToContine_Info_1"));
    return;
  }
  if (zone.Result() != 0) {
    ShowErrorAndEnterLobby(title, engine::Format(TBL::Text("Popup_FailToContine_Info_2"), zone.Result()));
    return;
  }
  CloseMatchmakingInLobby();
  StoreBattleZone(zone, /*is_reentry=*/true);
  LoadBattleScene(zone.ZoneType(), zone.BattleMapID());
}

void OnRecvRequestFriendlyBattleZoneInfo(const S2C_Battle_Zone_Get_Room_Info& room) {
  if (room.Result() != 0) return;
  Network().SetUniqueMapID(room.UniqueMapID());
  SendBattleZoneEnter(room.UniqueMapID(), room.KeyNumber());
}

// Ignores the result, since the battle is over in any case.
void OnBattleZoneExit(const S2C_Battle_Zone_Exit&) {
  Network().SetPrevBattleZoneType(Network().BattleZoneType);
  // After the battle, UniqueMapID must be 0. Otherwise, OnKeyLogin would assume that the player is still in the battle,
  // and would disconnect the client after its next move to another server.
  Network().SetUniqueMapID(0);
  SceneChangeManager::Instance().LoadScene(SceneChangeManager::SceneName_Lobby);
}

}  // namespace

void EndMatchingWithoutBattle() {
  Network().SetUniqueMapID(0);
  Network().SetBattleMatchingID(0);
  const BattleZoneType type = std::exchange(Network().BattleMatchingZoneType, BattleZoneType::None);
  UI().IsPlayMatchingUI = false;
  UI().ShowTouchBlock(type, false);
  if (type == BattleZoneType::Coop_Friendly)
    UI().SetCooperationFriendlyMatchingExit();
  else if (const auto popup = FindOpenFriendlyPopup())
    popup->RecvCancelMatching(type);
  Action<> return_to_page;
  if (HasModePage(type)) return_to_page = {&UI(), [type] { ReturnToPageFor(type); }};
  UI().CloseMatchingWaitUI(return_to_page);
  // If a battle had already been announced, the waiting screen closed without resuming the lobby's music. This battle
  // won't take place, so the music must resume now.
  LobbyBGMSound::EnsurePlaying();
}

void PacketHandler::AddMatchingHandlers() {
  AddAwaitedAction(OnRecvBattleMatchingEnter, OnRecvBattleMatchingExit, OnRecvBattleMatchingComplete,
      OnBattleZoneCreate, OnBattleZoneEnter, OnBattleZoneReEnter, OnBattleZoneExit);
  AddAction(OnRecvRequestFriendlyBattleZoneInfo);
}

}  // namespace NetworkVeltrane
