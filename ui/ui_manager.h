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

// Root of the user interface: the canvases that survive scene changes, the covers of transitions, the pages and windows
// of the scene, and state that other subsystems share. A page is created when it is first opened and destroyed with its
// scene, which empties its fields here.
class UIManager : public CSingletonMono<UIManager> {
 public:
  // ---- canvases and layers, built once (ui_manager.cpp) ----
  Ref<Canvas> UnderCanvas;
  Ref<SceneObject> Ticker_TF, Popup_TF;
  Ref<Picture> PopupBG;
  Ref<Canvas> SystemCanvas;
  Ref<Picture> TopBlack;
  Ref<SceneObject> Waiting;
  Ref<SceneObject> Silence;  // notice that the server doesn't answer; does not block touches
  Ref<Label> ServerMSG;
  Ref<Dissolve> dissolveCover;  // a captured picture of the screen, which dissolves
  Ref<Picture> PreviousScreen;  // the screen before a change, while it fades out
  Ref<::ServerNoticeMSG> serverNoticeMSG;
  Ref<SceneObject> SystemPopup_TF, LoadingUI_TF;

  // ---- the page in front ----
  CurrentUIType currentUI = CurrentUIType::None;
  Ref<Canvas> NowUICanvas;
  Ref<Canvas> PrevUICnavas;           // the canvas below the overlay that was opened last
  List<Ref<Canvas>> CoveredCanvases;  // each canvas that an open overlay covers, the lowest first
  Ref<PageUI> CurrentPage;            // empty for the lobby
  bool isUIChange = false;            // a transition is running
  std::string tex2d;                  // sprite name of the captured screen

  // ---- state shared by other subsystems ----
  bool IsTutorial = false;
  bool IsSimulateMode = false;
  PlayGameType prevGameType = PlayGameType::None;
  int SendItemIndex = 0;  // index of the reward that is being claimed
  bool IsPlayMatchingUI = false;
  SceneFadeOutState CurrentSceneFadeOutState = SceneFadeOutState::None;
  List<UserItemInfo> LobbyRewardItemList;     // rewards that the lobby will add to the account and show
  Shared<SeasonOpenData> SeasonOpenRecvData;  // the new season, until it is announced
  Ref<::LineGlow> lineGlow;
  Ref<LobbyCharacter> lobbyCharacter;
  Ref<LobbyDeckInfo> lobbyDeckInfo;
  Ref<EventModePanel> LobbyEventModePanel;
  Ref<Canvas> AvatarCanvas;
  Ref<UIPopupBase> cardInfoPopup, questPopup, mailPopup;

  // ---- flying rewards ----
  List<RewardActionData> rewardActionList;               // items that fly when the reward page closes
  Vector3 rewardEffectStartPos;                          // where rewards start to fly if the next list is empty
  List<Ref<ItemIcon>> rewardEffectItemIconStartPosList;  // gold and jewels start at the icon of their kind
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

  // ---- loading, download and waiting ----
  Ref<SceneObject> LoadingUI;
  Ref<Picture> LoadingUI_ProgressBar;
  Ref<Label> LoadingUI_LoadingGuageText;
  Ref<Picture> LoadingUI_BlackBG, LoadingUI_BG;
  float StartProgressValue = 0, TargetProgressValue = 0, PrevProgressValue = 0;
  Ref<::DownloadUI> downloadUI;

  void InitManager();
  void CheckCanvas();
  void Clear() override;
  void SetPopup();
  void ClosePopup();
  Routine proc_TopBlackFade(float fade_time, float from_alpha, float to_alpah);
  Routine Capture();
  Routine DissolveImage(float fade_time, float fromValue, float toValue);
  // Call this before a change that has no animation of its own: the previous picture of the screen then fades out over
  // it.
  void SoftenChange();
  void OnEscapeKeyDown();
  void StopTransitions();  // also hides covers and loading panels; for a restart

  // ---- screens in front of everything (ui_manager_loading.cpp) ----
  void LoadingUI_Init();
  void DownloadUI_Init();
  Routine SceneLoadingUI();
  Routine SceneLoadingUIFadeOut();
  Routine SceneLoadingUIBattleIn();
  bool SetPrepareProgressStep(float nowProgressValue);
  void SetLoadingProgress(float t);
  float GetProgress() const;
  void ProgressValueDisplay(float value);
  bool IsGuageActive() const;
  void OnDownloadUI(const Need_DownloadPatch_Result& result, Action<> click);
  Routine CompleteDownload();
  bool IsWaiting() const { return Waiting && Waiting->active(); }
  void IsWaiting(bool shown) { Waiting->SetActive(shown); }
  void SetServerMSG(const std::string& msg, float speed, int playcount);

  // ---- pages (ui_manager_pages.cpp); if the content lacks one, this is logged and the current page stays ----
  void SetLobbyUI();
  void SetMazeUI(bool DisableLobbyUICanvas);
  void SetSeasonPassUI();
  void SetClassProgressUI();
  void SetCooperationUI(bool DisableLobbyUICanvas);
  void SetMasteryUI();
  void SetBattleRecordUI(const List<Shared<BattleRecordInfoData>>& list);
  void SetAvatarInfoUI(Shared<AvatarDataInfo> info);
  void SetRankingUI(bool ShowAction);
  void SetGuideMissionUI();
  void SetAIEventModeUI(int EventModeID, bool DisableLobbyUICanvas);
  void SetInviteFriendUI();
  void SetDeathMatchEventModeUI(int EventModeID, bool DisableLobbyUICanvas);
  bool IsCurrentShowAttendanceCheckUI() const;

  // ---- overlays on the page in front (ui_manager_overlays.cpp) ----
  void Uncover(Ref<Canvas> closed);  // shows the canvas that `closed` has covered
  // Whether an overlay, a popup or the matchmaking lies over the page in front, or that page is about to change.
  // Nothing may open by itself then, since it would hide the window that the Escape key closes.
  bool IsCovered() const;
  void SetCardPackOpenUI(int cardpackID, const List<UserItemInfo>& list, Action<> CloseActionCallback);
  // The rewards fly from one position, or each from the icon of its kind.
  void SetRewardUI(const List<UserItemInfo>& list, Vector3 pos, Action<> callback);
  void SetRewardUI(const List<UserItemInfo>& list, const List<Ref<ItemIcon>>& iconList, Action<> callback);
  void ShowAttendanceCheckUI(AttendanceOpenType OpenType);
  void SetCardLevelUpUI(int cardIndex, int addEXP, int addLevel, int addMasteryPoint);
  void ShowSeasonOpenData();

  // ---- transitions between pages (ui_manager_transitions.cpp) ----
  void UIChange(Action<> at_start, Action<> while_black, Action<> at_end);
  // With the effect, a picture of the screen covers the change and then dissolves.
  void UIChangeEffect(Action<> change, Action<> at_end, bool PlayTransitionEffect);
  void OnLobbyLoadComplete();  // goes back to the page from which the last battle was entered
  void DeleteLobbyUI();
  void ReleaseUI();

  // ---- windows of the lobby (ui_manager_windows.cpp) ----
  void CreateNickname();
  void ShowNickNameChangePopup();
  void ShowDeckNameChangePopup(DeckType _ChangeDeckType);
  void ShowServiceTermsPopup(Action<> AfterFinishCallback);
  void ShowUserProfilePopup(Shared<ProfileDataInfo> ProfileInfo);
  void ShowQuestUI();
  void SetMailUI();
  void ShowGameImageNewsUI();
  void ShowGameNormalNewsUI();
  void ShowGameOptionUI(GameOptionTab gameOptionTab);
  void SetFriendlyMatchingPopup();
  void OnRecvGuestLinkResult(int RecvResult);
  void OnRecvUseCouponResult(int Result);
  void CheckInviteFriend();  // suggests inviting friends, once per account on a device

  // ---- calls that are passed on to the lobby (ui_manager_lobby.cpp) ----
  void UpdateUserData();
  void UpdateCardPackData() { UpdateUserData(); }
  bool IsCurrentShowShopPage() const;
  void CloseMatchingWaitUI(Action<> CloseCompleteAction);
  void DestroyMatchingWaitObject(BattleZoneType eBattleZoneType);
  void ShowTouchBlock(BattleZoneType eBattleZoneType, bool bShow);
  void SetCooperationFriendlyMatchingCreateRoomID(int RoomID);
  void SetCooperationFriendlyMatchingExit();
  bool SetCooperationFriendlyMatchingComplete();
  void RefreshEventModeTicketInfo();
  void ClearLog() {}
  void ProcessClientCommand(const std::string& Command);  // for developers

  // ---- rewards that fly to their counters (ui_manager_rewards.cpp) ----
  void PlayItemRewardActionEffect(const UserItemInfo& RewardItem, Vector3 Position, Action<> Callback);
  Routine PlayItemRewardActionEffect(RewardActionData actionData, Action<> Callback);
  void RewardAction();  // starts everything in rewardActionList
  bool IsRewardFlying() const { return engine::Clock::now < flights_end_; }
  void MakePassingEffect(const std::string& name, const Vector3& pos);
  void AddLobbyRewardItem(const List<UserItemInfo>& AddItemList);
  void LobbyItemRewardAction();
  void ReservedSetRewardUI(const List<RewardActionData>& AddRewardActionData,
      const List<Ref<ItemIcon>>& ItemIconPosList, Action<> then = nullptr);
  bool IsShowLobbyRewardActionUI() const;
  void CardLevelUpAction(int addEXP, int addLevel, int addMasteryPoint);
  Routine BounsRewardAction(UserItemInfo info, Vector3 pos);

  // ---- texts (ui_manager_texts.cpp) ----
  static std::string GetCardSkillDescription(int CardID, int CardStatsID);
  static bool IsContainGlobalizationText(std::string_view strOrigin);  // has letters without case, such as Hangul
  static std::string TrimStringWithLengthOfByte(const std::string& strOrigin, int Start, int ByteLength);
  static int GetSeasonPassBonusCardPackOpenTime(int OriginOpenTime);

  void OnLateFrame() override;

 private:
  struct FlightEffect;
  void Fly(const FlightEffect& flight, Vector3 from, Ref<SceneObject> to, bool stop_at_target, Action<> first_arrival,
      Action<> later_arrival);
  void EndFlights();
  void PulseTrophy();
  Vector3 LobbyRewardStart() const;
  void HideDissolveCover();
  void HidePreviousScreen();
  void ShowCapture(Picture& picture, const std::string& captured) const;
  void RefreshRedDots();
  bool IsLastPopupCovered() const;
  Ref<Motion> fade_of_previous_;
  bool save_failed_ = false;  // saving the player's settings failed
  double flights_end_ = 0;    // game time at which the last flight has ended
  List<Ref<Effects::ParticleMovement>> flights_;

  template <class Page>
  bool Open(const char* name, Ref<Page>& page, Ref<Canvas>& canvas);
  template <class Page>
  void SetInFront(CurrentUIType type, Ref<Page> page, Ref<Canvas> canvas);
  template <class From>
  void OpenRewardPage(const List<UserItemInfo>& list, const From& from, const Action<>& callback);
  void Cover(Ref<Canvas> canvas, bool disable = false);
  void HideLobby(bool disable = false);
  Routine ChangeBehindBlack(Action<> at_start, Action<> while_black, Action<> at_end);
  Routine ChangeBehindPicture(Action<> change, Action<> at_end, bool PlayTransitionEffect);
  Ref<PanelHolder> LobbyInFront() const;  // empty while another page is in front
  Ref<PanelHolder> LobbyOf(BattleZoneType zone) const;
};

inline UIManager& UI() { return UIManager::Instance(); }
