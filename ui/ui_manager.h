#pragma once
#include "account/user_item_info.h"
#include "core/singleton_mono.h"
#include "engine/motion.h"
#include "engine/widgets.h"
#include "protocol/enums.h"
#include "ui/reward_action_data.h"

class AttendanceCheckUI;
class AvatarUI;
class BattleRecordUI;
class CardLevelUpUI;
class CardPackOpenPopup;
class ClassProgressUI;
class CooperationUI;
class CreateNicknamePopup;
class DeathMatchEventModeUI;
class DeckNameChangePopup;
class DownloadUI;
class EventModePanel;
class EventModeUI;
class FriendlyMatchingPopup;
class GameOption;
class GuideMissionUI;
class ImageNewsUI;
class InviteFriendUI;
class ItemIcon;
class LineGlow;
class LobbyCharacter;
class LobbyDeckInfo;
class MailUI;
class Mastery;
class Maze;
class NickNameChangePopup;
class NormalNewsUI;
class PageUI;
class PanelHolder;
class ProfilePopup;
class QuestUI;
class RankingUI;
class RewardUI;
class SeasonPassUI;
class ServerNoticeMSG;
class ServiceTermsPopup;
class UIPopupBase;
enum class AttendanceOpenType;
enum class DeckType;
enum class GameOptionTab;
struct AvatarDataInfo;
struct BattleRecordInfoData;
struct Need_DownloadPatch_Result;
struct ProfileDataInfo;
struct SeasonOpenData;

namespace Effects {
class ParticleMovement;
}

enum class CurrentUIType {
  None,
  Login,
  Lobby,
  Maze,
  SeasonPass,
  ClassProgress,
  Cooperation,
  Mastery,
  BattelRecord,
  Battle,
  AvatarInfo,
  Ranking,
  Tutorial,
  GuideMission,
  AIEventMode,
  InviteFriend,
  DeathMatchMode,
};
enum class PlayGameType { None, PVP, MAZE, COOP, RANDOMDECK, DEATHMATCH, MIRRORMODE };
enum class SceneFadeOutState { None, Play, Complete };

// Root of the user interface: canvases, pages, windows, and state that other subsystems share. The members for a page
// and its canvas are empty until the page is opened for the first time, and again after each scene change.
class UIManager : public CSingletonMono<UIManager> {
 public:
  // ---- canvases and layers, built once (ui_manager.cpp) ----
  Ref<Canvas> UnderCanvas;  // in front of the pages, but behind SystemCanvas
  Ref<SceneObject> Ticker_TF, Popup_TF;
  Ref<Picture> PopupBG;
  Ref<Canvas> SystemCanvas;
  Ref<Picture> TopBlack;            // the black cover of transitions
  Ref<SceneObject> Waiting;         // shown while the player must wait; blocks all touches
  Ref<SceneObject> NoAnswerNotice;  // tells the player that the server doesn't answer; does not block touches
  Ref<Label> ServerMSG;             // always hidden, and not used at present: serverNoticeMSG shows the notices
  Ref<Dissolve> dissolveCover;      // a picture of the screen that covers a transition, and then dissolves
  Ref<Picture> PreviousScreen;      // a picture of the screen before a change; see FadeOutPreviousScreen
  Ref<::ServerNoticeMSG> serverNoticeMSG;
  Ref<SceneObject> SystemPopup_TF, LoadingUI_TF;

  // ---- the page in front ----
  CurrentUIType currentUI = CurrentUIType::None;
  Ref<Canvas> NowUICanvas;
  // Not used at present: the canvas that was in front when the last overlay or BattleRecordUI opened.
  Ref<Canvas> PrevUICnavas;
  List<Ref<Canvas>> CoveredCanvases;  // all canvases that are covered by overlays, the lowest first
  Ref<PageUI> CurrentPage;            // empty while the lobby is in front
  bool isUIChange = false;            // true during a transition
  std::string tex2d;                  // name of the sprite with the captured screen, which dissolveCover shows

  // ---- state shared by other subsystems ----
  bool IsTutorial = false;
  bool IsSimulateMode = false;                     // true in the simulator, a tool for balancing the game
  PlayGameType prevGameType = PlayGameType::None;  // the kind of the last battle
  int SendItemIndex = 0;                           // not used at present
  // True during the matchmaking for co-op and events. The lobby shows the rewards of the last battle only afterwards.
  bool IsPlayMatchingUI = false;
  // `Play` while the loading panel disappears after a scene change, and `Complete` afterwards.
  SceneFadeOutState CurrentSceneFadeOutState = SceneFadeOutState::None;
  List<UserItemInfo> LobbyRewardItemList;     // rewards that the lobby will add to the account, and then show
  List<UserItemInfo> UnshownRewards;          // rewards that are already in the account, but not shown yet
  Shared<SeasonOpenData> SeasonOpenRecvData;  // the new season, until the player has been told about it
  Ref<::LineGlow> lineGlow;
  Ref<LobbyCharacter> lobbyCharacter;
  Ref<LobbyDeckInfo> lobbyDeckInfo;
  Ref<EventModePanel> LobbyEventModePanel;
  Ref<Canvas> AvatarCanvas;
  Ref<UIPopupBase> cardInfoPopup, questPopup, mailPopup;

  // ---- rewards that fly to the counters of gold, jewels and so on ----
  List<RewardActionData> rewardActionList;  // items that fly when the reward or attendance page closes
  Vector3 rewardEffectStartPos;             // where rewards start to fly
  // If this list is not empty, rewardEffectStartPos is ignored. Gold then flies from the first gold icon in the list,
  // free jewels from the first icon of free jewels, and all other rewards from (0, 0, 0).
  List<Ref<ItemIcon>> rewardEffectItemIconStartPosList;
  Ref<Motion> TrophyArrivalSequence;
  Vector3 ArrivalStartScale{1, 1, 1}, ArrivalEndScale{2, 2, 1};

  // ---- pages and overlays, each with its canvas ----
  Ref<PanelHolder> LobbyUIPanelHolder;
  Ref<Canvas> LobbyUICanvas;
  Ref<Maze> MazeUI;
  Ref<Canvas> MazeUICanvas;
  Ref<SeasonPassUI> seasonPassUI;
  Ref<Canvas> seasonPassUICanvas;
  Ref<ClassProgressUI> classProgressUI;
  Ref<Canvas> ClassProgressUICanvas;
  Ref<CooperationUI> CooperationModeUI;
  Ref<Canvas> CooperationUICanvas;
  Ref<Mastery> MasteryUI;
  Ref<Canvas> MasteryUICanvas;
  Ref<BattleRecordUI> battleRecordUI;
  Ref<Canvas> battleRecordUIcanvas;
  Ref<AvatarUI> avatarUI;
  Ref<Canvas> avatarInfoUICanvas;
  Ref<RankingUI> rankingUI;
  Ref<Canvas> rankingUICanvas;
  Ref<GuideMissionUI> guideMissionUI;
  Ref<Canvas> GuideMissionUICanvas;
  Ref<EventModeUI> LobbyAIEventModeUI;
  Ref<Canvas> AIEventModeUICanvas;
  Ref<InviteFriendUI> inviteFriendUI;
  Ref<Canvas> InviteFriendUICanvas;
  Ref<DeathMatchEventModeUI> LobbyDeathMatchEventModeUI;
  Ref<Canvas> DeathMatchEventModeUICanvas;
  Ref<CardPackOpenPopup> cardPackOpenPopup;
  Ref<Canvas> CardPackOpenCanvas;
  Ref<RewardUI> rewardUI;
  Ref<Canvas> rewardUICanvas;
  Ref<AttendanceCheckUI> AttendanceUI;
  Ref<Canvas> AttendanceCheckUICanvas;
  Ref<CardLevelUpUI> cardLevelUpUI;
  Ref<Canvas> cardLevelUpUICanvas;

  // ---- windows ----
  Ref<CreateNicknamePopup> CreateNickNamePopup;
  Ref<::NickNameChangePopup> NickNameChangePopup;
  Ref<::DeckNameChangePopup> DeckNameChangePopup;
  Ref<::ServiceTermsPopup> ServiceTermsPopup;
  Ref<ProfilePopup> UserProfilePopup;
  Ref<QuestUI> questUI;
  Ref<MailUI> mailUI;
  Ref<ImageNewsUI> GameImageNewsUI;
  Ref<NormalNewsUI> GameNormalNewsUI;
  Ref<GameOption> GameOptionUI;
  Ref<FriendlyMatchingPopup> friendlyMatchingPopup;

  // ---- loading and download ----
  Ref<SceneObject> LoadingUI;
  Ref<Picture> LoadingUI_ProgressBar;
  Ref<Label> LoadingUI_LoadingGuageText;
  Ref<Picture> LoadingUI_BlackBG, LoadingUI_BG;
  // The current loading step fills the progress bar from StartProgressValue to TargetProgressValue. 1 is the full bar.
  float StartProgressValue = 0, TargetProgressValue = 0;
  float PrevProgressValue = 0;  // what the progress bar shows
  Ref<::DownloadUI> downloadUI;

  void InitManager();
  void CheckCanvas();
  void Clear() override;
  void SetPopup();    // shows PopupBG
  void ClosePopup();  // hides PopupBG
  Routine proc_TopBlackFade(float fade_time, float from_alpha, float to_alpha);
  Routine Capture();
  Routine DissolveImage(float fade_time, float from_value, float to_value);
  // Takes a picture of the current screen, and fades it out in front of the next screen. Call this before the screen
  // changes, if the change has no animation of its own.
  void FadeOutPreviousScreen();
  void OnEscapeKeyDown();
  void StopTransitions();  // ends all transitions, and hides loading panels; call this before the game restarts

  // ---- loading, download, waiting and notices (ui_manager_loading.cpp) ----
  void LoadingUI_Init();
  void DownloadUI_Init();
  Routine SceneLoadingUI();
  Routine SceneLoadingUIFadeOut();
  Routine SceneLoadingUIBattleIn();
  // Begins a step that fills the progress bar up to `target`. Returns false if the bar already shows `target` or more.
  bool SetPrepareProgressStep(float target);
  void SetLoadingProgress(float step_progress);  // how much of the current step is done, 0 ... 1
  float GetProgress() const;
  void ProgressValueDisplay(float value);
  bool IsGuageActive() const;
  // Asks the player to start the download, and calls `start` if the player agrees. If there is nothing to download,
  // calls `start` at once.
  void OnDownloadUI(const Need_DownloadPatch_Result& result, Action<> start);
  Routine CompleteDownload();
  bool IsWaiting() const { return Waiting && Waiting->active(); }
  void IsWaiting(bool shown) { Waiting->SetActive(shown); }
  void SetServerMSG(const std::string& msg, float flow_time, int play_count);  // shows a notice from the operators

  // ---- pages (ui_manager_pages.cpp) ----
  // These functions open a page. If the game's assets contain no template for it, the current page stays open.
  void SetLobbyUI();
  void SetMazeUI(bool hides_lobby);
  void SetSeasonPassUI();
  void SetClassProgressUI();
  void SetCooperationUI(bool hides_lobby);
  void SetMasteryUI();
  void SetBattleRecordUI(const List<Shared<BattleRecordInfoData>>& list);
  void SetAvatarInfoUI(Shared<AvatarDataInfo> info);
  void SetRankingUI(bool announces_new_rank_range);
  void SetGuideMissionUI();
  void SetAIEventModeUI(int event_mode_id, bool hides_lobby);
  void SetInviteFriendUI();
  void SetDeathMatchEventModeUI(int event_mode_id, bool hides_lobby);

  bool IsCurrentShowAttendanceCheckUI() const;

  // ---- overlays on the page in front (ui_manager_overlays.cpp) ----
  void RemoveOverlay(Ref<Canvas> closed);  // call this when an overlay closes; shows the canvas below it
  // Whether an overlay, a popup, the matchmaking or a transition covers the current page. If so, a window may open
  // when the player presses a button, but not by itself.
  bool IsPageCovered() const;
  void SetCardPackOpenUI(int card_pack_id, const List<UserItemInfo>& list, Action<> close_callback);
  // Opens the reward page, and calls `callback` when the player closes the page. If `callback` calls RewardAction, the
  // rewards fly from `pos` to the counters of gold, jewels and so on. If the list is empty, no page opens, and
  // `callback` is not called.
  void SetRewardUI(const List<UserItemInfo>& list, Vector3 pos, Action<> callback);
  // Like the function above, but gold and free jewels fly from their icons in `icon_list`, and all other rewards from
  // (0, 0, 0).
  void SetRewardUI(const List<UserItemInfo>& list, const List<Ref<ItemIcon>>& icon_list, Action<> callback);
  void ShowAttendanceCheckUI(AttendanceOpenType open_type);
  void SetCardLevelUpUI(int card_id, int add_exp, int add_level, int add_mastery_point);
  void ShowSeasonOpenData();  // tells the player about the new season, if SeasonOpenRecvData contains one

  // ---- transitions between pages (ui_manager_transitions.cpp) ----
  // Calls `at_start`, fades the screen to black, calls `while_black`, fades the screen in again, and calls `at_end`.
  void UIChange(Action<> at_start, Action<> while_black, Action<> at_end);
  // Calls `change`. If play_transition_effect is true, a picture of the previous screen covers the change, and then
  // dissolves.
  void UIChangeEffect(Action<> change, Action<> at_end, bool play_transition_effect);
  void OnLobbyLoadComplete();  // sets up the lobby; after a battle, reopens the page where the battle was started
  void DeleteLobbyUI();
  void ReleaseUI();

  // ---- windows of the lobby (ui_manager_windows.cpp) ----
  void CreateNickname();
  void ShowNickNameChangePopup();
  void ShowDeckNameChangePopup(DeckType change_deck_type);
  void ShowServiceTermsPopup(Action<> after_finish_callback);
  void ShowUserProfilePopup(Shared<ProfileDataInfo> profile_info);
  void ShowQuestUI();
  void SetMailUI();
  void ShowGameImageNewsUI();
  void ShowGameNormalNewsUI();
  void ShowGameOptionUI(GameOptionTab game_option_tab);
  void SetFriendlyMatchingPopup();
  void OnRecvGuestLinkResult(int result);
  void OnRecvUseCouponResult(int result);
  void CheckInviteFriend();  // suggests inviting friends, unless this account was already asked on this device

  // ---- updates of the lobby and other pages (ui_manager_lobby.cpp) ----
  void UpdateUserData();
  void UpdateCardPackData() { UpdateUserData(); }
  bool IsCurrentShowShopPage() const;
  void CloseMatchingWaitUI(Action<> close_complete_action);
  void DestroyMatchingWaitObject(BattleZoneType battle_zone_type);
  void ShowTouchBlock(BattleZoneType battle_zone_type, bool show);
  void SetCooperationFriendlyMatchingCreateRoomID(int room_id);
  void SetCooperationFriendlyMatchingExit();
  bool SetCooperationFriendlyMatchingComplete();
  void RefreshEventModeTicketInfo();
  void ClearLog() {}  // called at the start of a battle; there is no log to clear at present
  void ProcessClientCommand(const std::string& command);  // runs a command from the developers' console

  // ---- rewards that fly to their counters (ui_manager_rewards.cpp) ----
  void PlayItemRewardActionEffect(const UserItemInfo& reward_item, Vector3 position, Action<> unused);
  Routine PlayItemRewardActionEffect(RewardActionData action_data, Action<> unused);
  void RewardAction();  // makes all items of rewardActionList fly
  bool IsRewardFlying() const { return engine::Clock::now < flights_end_; }
  void PlayShortEffect(const std::string& name, const Vector3& pos);
  void AddLobbyRewardItem(const List<UserItemInfo>& add_item_list);
  void AddLobbyRewardsToAccount();  // moves the items of LobbyRewardItemList to the account and to UnshownRewards
  void LobbyItemRewardAction();     // calls AddLobbyRewardsToAccount, and makes all items of UnshownRewards fly
  // Clears LobbyRewardItemList and UnshownRewards. Call this when the account is loaded from the server again, since
  // the loaded account already contains these rewards.
  void ForgetLobbyRewards();
  // Opens the reward page for the items of LobbyRewardItemList. These and `extra_items` fly when the page closes.
  void ReservedSetRewardUI(
      const List<RewardActionData>& extra_items, const List<Ref<ItemIcon>>& icons, Action<> on_closed = nullptr);
  bool IsShowLobbyRewardActionUI() const;  // whether the current page is one on which rewards fly
  void CardLevelUpAction(int add_exp, int add_level, int add_mastery_point);
  Routine BounsRewardAction(UserItemInfo info, Vector3 pos);

  // ---- texts (ui_manager_texts.cpp) ----
  static std::string GetCardSkillDescription(int card_id, int card_stats_id);
  // Whether the text contains letters that have no upper case, such as Hangul.
  static bool IsContainGlobalizationText(std::string_view text);
  // Returns byte_length bytes of the text, beginning with the byte `start`. If the whole text has at most byte_length
  // bytes, returns all of it, and ignores `start`.
  static std::string TrimStringWithLengthOfByte(const std::string& text, int start, int byte_length);
  static int GetSeasonPassBonusCardPackOpenTime(int original_open_time);

  void OnLateFrame() override;

 private:
  struct FlightEffect;
  void Fly(const FlightEffect& flight, Vector3 from, Ref<SceneObject> to, bool vanish_on_arrival,
      Action<> on_first_arrival, Action<> on_later_arrival);
  struct MoneyReward;
  void FlyMoney(const FlightEffect& flight, Vector3 from, const MoneyReward& reward);
  Action<> Flash(Ref<Picture> image);
  void EndFlights();
  void PulseTrophyCounter();
  Vector3 LobbyRewardStartPosition() const;
  void HideDissolveCover();
  void HidePreviousScreen();
  void ShowCapture(Picture& picture, const std::string& captured) const;
  void RefreshRedDots();
  bool IsLastPopupCovered() const;
  Ref<Motion> previous_screen_fade_;
  bool save_failed_ = false;  // true while the player's settings can't be saved
  double flights_end_ = 0;    // game time at which the last flying reward will arrive
  List<Ref<Effects::ParticleMovement>> flights_;

  template <class Page>
  bool OpenPage(const char* name, Ref<Page>& page, Ref<Canvas>& canvas);
  template <class Page>
  void SetFrontPage(CurrentUIType type, Ref<Page> page, Ref<Canvas> canvas);
  template <class From>
  void OpenRewardPage(const List<UserItemInfo>& list, const From& from, const Action<>& callback);
  void AddOverlay(Ref<Canvas> overlay, bool hides_covered_canvas = false);
  void HideLobby(bool disables_canvas = false);
  void ReopenBattlePage(BattleZoneType zone);
  void ReopenPage(CurrentUIType type, Action<> open, Action<> on_opened);
  Routine ChangeBehindBlack(Action<> at_start, Action<> while_black, Action<> at_end);
  Routine ChangeBehindPicture(Action<> change, Action<> at_end, bool play_transition_effect);
  Ref<PanelHolder> LobbyIfInFront() const;  // empty while another page is in front
  Ref<PanelHolder> LobbyForMatchmaking(BattleZoneType zone) const;
};

inline UIManager& UI() { return UIManager::Instance(); }
