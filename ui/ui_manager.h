#pragma once
#include "account/user_item_info.h"
#include "core/singleton_mono.h"
#include "engine/widgets.h"

class DownloadUI;
class LobbyDeckInfo;
class PageUI;
class PanelHolder;
class ServerNoticeMSG;

enum class CurrentUIType {
  None, Login, Lobby, Maze, SeasonPass, ClassProgress, Cooperation, Mastery, BattelRecord, Battle, AvatarInfo,
  Ranking, Tutorial, GuideMission, AIEventMode, InviteFriend, DeathMatchMode,
};
enum class PlayGameType { None, PVP, MAZE, COOP, RANDOMDECK, DEATHMATCH, MIRRORMODE };
enum class SceneFadeOutState { None, Play, Complete };

// Root of the user interface: the canvases that survive scene changes, the covers of transitions, the page in front,
// and what other subsystems leave here for each other.
class UIManager : public CSingletonMono<UIManager> {
 public:
  // ---- canvases and layers, built once
  Ref<Canvas> UnderCanvas;
  Ref<SceneObject> Ticker_TF, Popup_TF;
  Ref<Picture> PopupBG;
  Ref<Canvas> SystemCanvas;
  Ref<Picture> TopBlack;
  Ref<SceneObject> Waiting;
  Ref<Label> ServerMSG;
  Ref<Dissolve> dissolveCover;  // over the last picture of the screen
  Ref<::ServerNoticeMSG> serverNoticeMSG;
  Ref<SceneObject> SystemPopup_TF, LoadingUI_TF;

  // ---- the page in front
  CurrentUIType currentUI = CurrentUIType::None;
  Ref<Canvas> NowUICanvas;
  Ref<Canvas> PrevUICnavas;  // what an overlay covers
  Ref<PageUI> CurrentPage;   // none for the lobby
  bool isUIChange = false;   // a transition runs
  std::string tex2d;         // the picture that was captured

  // ---- left here by others
  bool IsTutorial = false;
  bool IsSimulateMode = false;
  PlayGameType prevGameType = PlayGameType::None;
  int SendItemIndex = 0;  // of the reward whose claim is under way
  bool IsPlayMatchingUI = false;
  SceneFadeOutState CurrentSceneFadeOutState = SceneFadeOutState::None;
  Ref<PanelHolder> LobbyUIPanelHolder;
  Ref<LobbyDeckInfo> lobbyDeckInfo;
  List<UserItemInfo> LobbyRewardItemList;  // earned away from the lobby, which gives them to the player

  // ---- loading, download and waiting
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
  void OnEscapeKeyDown();
  void StopTransitions();  // before a restart: covers, panels and overlays go with them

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
  Routine CompleteDownload();
  bool IsWaiting() const { return Waiting && Waiting->active(); }
  void IsWaiting(bool shown) { Waiting->SetActive(shown); }
  void CreateNickname() {}
  void ShowServiceTermsPopup(Action<> /*AfterFinishCallback*/) {}
  void UpdateUserData() {}
  void RefreshEventModeTicketInfo() {}
  void AddLobbyRewardItem(const List<UserItemInfo>& AddItemList);
  void OnRecvGuestLinkResult(int) { IsWaiting(false); }
  void SetServerMSG(const std::string& msg, float speed, int playcount);

  void OnLateFrame() override;

 private:
  void HideDissolveCover();
};
