#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/toggle.h"
#include "engine/widgets.h"
#include "protocol/enums.h"
#include "ui/today.h"

class LobbyCardPackSlot;
class LobbyCharacter;
class LobbyMenu;
class RedDot;
class TweenGroup;
enum class RedDotType;
struct EventModeGameInfo;

namespace TBL {
struct NOLLOLEVELDATA;
}

// Groups of the lobby's badges (red dots), as bits. A set of them says which badges must be redrawn.
enum class RedDotContentsType {
  None = 0,
  Quest = 1,
  Mail = 2,
  Hamburger = 4,
  DeckPage = 8,
  SeasonPass = 16,
  ClassProgress = 32,
  GameNews = 64,
  ShopPage = 128,
  GuideMission = 256,
  InviteFriend = 512,
  All = 1023
};

// The lobby's main screen: a pager with the shop, the deck editor, the home page and the events, the top bar with the
// player's amounts and level, and the buttons that lead into battles. All other screens reach the lobby through
// UIManager::LobbyUIPanelHolder.
class PanelHolder : public Component, public ShowsToday {
 public:
  enum Page { Shop, Deck, Home, Events };
  static constexpr int MenuCount = 5;

  // ---- the pager (panel_holder.cpp) ----
  float Pos[MenuCount] = {};  // scrollbar position of each page
  float gap = 0.25f;          // between the scrollbar positions of two pages
  float easing = 0.5f;        // seconds for the way to a page whose tab was pressed
  Ref<Scrollbar> scrollbar;
  Ref<Slider> tabSlider;
  Ref<ScrollView> scrollRect;
  Ref<Rectangle> layout;
  List<Ref<Rectangle>> panels;
  List<Ref<Rectangle>> rectList;      // the tabs
  List<Ref<SceneObject>> checkMark;   // one per tab
  List<Ref<TweenGroup>> tweenGroups;  // one per tab; an entry may be empty
  float curPos = 0, targetPos = 0;
  int curIndex = 0, targetIndex = 0;
  bool isDrag = false;
  bool ButtonPanelMoveOn = false;  // the pager is moving to another page
  Ref<Running> swipeCo;
  Ref<Picture> TouchBlock;
  Ref<SceneObject> LobbyMenuObject;
  Ref<LobbyMenu> menu;

  void OnClick(int index) { OnClick(index, false); }
  void OnClick(int index, bool force);  // `force`: without motion, and even if it is the current page
  void DirectSetIndex(int index, bool PlayScrollEffect);
  void OnBeginDrag(const engine::PointerEvent& event);
  void OnDrag(const engine::PointerEvent& event);
  void OnEndDrag(const engine::PointerEvent& event);
  void OnToggle(int index);
  void SetLobbyMenuToggle(int MenuIndex);
  void SetHolder();
  // The player sees the lobby, without a page, window or matchmaking in front of it. Only then may a page open when its
  // data arrives.
  bool IsUncovered() const;
  void UpdateUI();
  void InitUIScale();

  void OnClickQuest();
  void OnClickGuideMission();
  void OnClickMail();
  void OnClickProfile();
  void OnClickClassProgress();
  void OnClickSeasonPass();
  void OnClickBuyNolloPass();
  void OnClickCash();
  void OnClickGold();

  // For developers.
  void OnClickTestTutorial();
  void OnClickShowFrameLog();
  void OnClickMazeTestEnter1() { TestMaze(201); }
  void OnClickMazeTestEnter2() { TestMaze(202); }
  void OnClickMazeTestEnter3() { TestMaze(203); }
  void OnClickMazeTestEnter4() { TestMaze(204); }
  void OnClickMazeTestEnter5() { TestMaze(205); }
  void OnClickMazeTestEnter6() { TestMaze(206); }
  void LoginTest() {}
  void Test();

  // ---- the top bar and the avatar (panel_holder_top_bar.cpp) ----
  Ref<Label> NickNameText, cashText, goldText, trophyText, royalPassText, levelText, expText, classText;
  Ref<Label> GuideMissionClearText;
  Ref<Picture> royalPassGauge, seasonPassIcon, levelGauge, levelFrame;
  Ref<Picture> characterIcon, characterIconBG, characterIconDeco;
  Ref<Picture> questIcon, questGauge, classGuage, classIcon, classLevelUpMark, guideMissionGauge;
  Ref<SceneObject> seasonPassGoldRecevieObj, seasonPassRewardRecevieObj, NolloPassCheck, NolloPassNotice;
  Ref<SceneObject> guideMissionClearObj, guideMissionGaugeObj, GuideMissionTweenObj;
  Ref<Rectangle> GuideMissionActionTween;
  Ref<SceneObject> CharacterPos, AvatarEffectPos;
  Ref<SceneObject> LobbyCharacter, LobbyAvatarEffect;  // created at CharacterPos and AvatarEffectPos
  List<Ref<LobbyCardPackSlot>> LobbyCardPackSlotList;
  Ref<Picture> GoldArrivalImage, CashArrivalImage, TrophyArrivalImage;  // light up when rewards arrive
  Ref<SceneObject> Gold_ParticleEnd, Cash_ParticleEnd, Trophy_ParticleEnd, Stamp_ParticleEnd, NolloLevel_ParticleEnd;

  void UpdateUserInfo();
  void UpdateProfileAndProgress();  // name, portrait, level, quests and guide
  void SetPreferCard();
  void UpdateLobbyQuestIconUI();
  void UpdateLobbyClassInfoUI();
  void SetVisibleClassLevelUPMark(bool Visible);
  void UpdateLobbyGuideMissionIcon();
  void MissionAction();
  void SeasonPassUpdate();
  void SetLobbyAvatar(int AvatarID);
  void SetLobbyAvatarEffect(int Class, bool IsClassLevelUp);
  void SetAvatarCardPack();

  // ---- amounts that count up to their new value (panel_holder_counts.cpp) ----
  Routine UpdateCountAction(
      float duration, int startCount, int addCount, Ref<Label> text, bool goods, Action<> endAction);
  Routine UpdateExpAction(
      float duration, int addEXP, int addLevel, Ref<Label> text, Ref<Picture> fillGauge, Action<> endAction);
  void GoldUpdateAction(int addGold, int nowGold, Action<> endAction);
  void CashUpdateAction(int addCash, int nowCash, Action<> endAction);
  void GoldTextUpdate(int GoldValue);
  void CashTextUpdate(int CashValue);
  void TrophyUpdateAction(int addTrophy, int nowTrophy, Action<> endAction);
  void StampUpdateAction(int addStamp, int nowPass, Action<> endAction);
  void NolloEXPUpdateAction(int addExp, int AddLevel, int AddMasteryPoint, Action<> endAction);

  // ---- badges (panel_holder_red_dots.cpp) ----
  RedDotContentsType RedDotContentsUpdateType{};  // badges to redraw
  double PrevRedDotContentsUpdateTime = 0;        // game time of the last redraw
  List<Ref<RedDot>> RedDotList;

  void AddRedDotContentsUpdateInfo(RedDotContentsType RedDotUpdateType);
  void ClearRedDotContentsUpdateInfo();
  bool CheckRedDotContentsUpdateInfo(RedDotContentsType RedDotUpdateType) const;
  void ProcessRedDotContentsUpdateInfo();
  void RedDotUpdate();

  // ---- the queue of windows that open by themselves, one after the other (panel_holder_queue.cpp) ----
  bool EnableLobbyProcess = false;
  bool CheckLobbyRewardItemProcess = false;  // the rewards of the last battle were shown, or there were none
  bool NeedShowClassLevelup = false;
  bool NeedInviteReminder = false;
  Ref<SceneObject> PVPBtn, PVP_GMEventEffect;
  Ref<Picture> PVP_GMEvent_RewardIcon;
  Ref<Label> PVP_GMEvent_RewardCount, PVP_GMEvent_Duration;
  Ref<Running> PVPGMEventUpdate;

  void ProcessLobbyGMEventUpdate();
  Routine RefreshPVPGMEventInfo();

  // ---- the buttons that lead into battles (panel_holder_battle.cpp) ----
  Ref<SceneObject> ModeUI;
  Ref<Label> Maze_InfoText, COOP_InfoText;
  Ref<Picture> Maze_Block, COOP_Block;
  Ref<SceneObject> RandomDeckModeUI;
  Ref<Label> RandomDeckModeTitle, RandomDeckModeDesc;
  Ref<Picture> RandomDeckModeBanner;
  bool IsRandomDeck_MirrorMode = false;

  void OnClickPVPBattle();
  void OnClickMode();
  void OnClickMazeBattle();
  void OpenMazeUI();
  void OnClickCooperation();
  void OnClickDeathMatchEventMode();
  void OnClickFriendly();
  void OnClickRandomDeckBattleEnter();
  void RefreshModeUI();
  void RefreshToday() override { RefreshModeUI(); }
  void CloseEtcLobbyUI();
  void ShowRandomDeckModePopup(bool Show, Shared<EventModeGameInfo> TempEventModeInfo);

  // ---- the panels that slide away during matchmaking (panel_holder_curtain.cpp) ----
  Ref<SceneObject> LobbyEtcEffectObject, MatchingWaitObject;
  Ref<SceneObject> MatchingEffectPanel_Top1, MatchingEffectPanel_Top2;
  Ref<SceneObject> MatchingEffectPanel_Bottom1, MatchingEffectPanel_Bottom2;
  Ref<Rectangle> Top1RectTransform, Top2RectTransform, Bottom1RectTransform, Bottom2RectTransform;
  Vector3 OriginPosition_Top1, OriginPosition_Top2, OriginPosition_Bottom1, OriginPosition_Bottom2;
  float MoveDistance_Top = 0, MoveDistance_Bottom = 0;
  Ref<Motion> StartMatchingEffectSequence, StopMatchingEffectSequence;
  bool IsMatchingEffectInitialize = false, IsEnableMatchingEffect = false, IsShowMatchingEffect = false;

  void StartMatchingEffect(BattleZoneType MatchingBattleZoneType);
  void ContinueMatching(BattleZoneType type);  // called when the page that started the matchmaking has closed
  void StopMatchingEffect(Action<> CloseCompleteAction);
  void MatchingEffectInitialize();
  void PlayMatchingEffect(Ref<Motion> MainSequence, Ref<Rectangle> EffectObjectRectTransform, float StartPositionY,
      float MoveDistance, float MoveTime, bool IsUpMove);
  void ResetMatchingEffectPanel();
  void ShowMatchingWaitUI(BattleZoneType MatchingBattleZoneType);
  void CloseMatchingWaitUI();
  void DestroyMatchingWaitObject();

  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  double next_window_time_ = 0;  // game time from which the queue may open the next window
  float PositionOf(int index) const { return gap * static_cast<float>(index); }
  float SetPos();  // returns the position of the nearest page, and stores its index in targetIndex
  void ResetDeckSelection();
  void StartMove(float endPos, float seconds);
  void FinishMove(float endPos);
  Routine SmoothMove(float startPos, float endPos, float seconds);
  Routine UIScale();
  void TestMaze(int mazeId);

  void ShowPassPoints();
  void ShowClass(int player_class);
  void AnimateNewClass(int old_class, int new_class, float gauge_amount);
  Routine ReceiveExp(int addExp, int AddLevel, int AddMasteryPoint);
  void ShowDots(RedDotType type, bool shown, int count, int reward_item = 0);
  void ShowDots(RedDotType type, int count);
  void ShowDeckDots();
  void ShowShopDots();
  void ProcessWindowQueue();
  bool AnimateNewPacks();
  bool OpenNextWindow();
  void StartMatch(BattleZoneType type);
  void CompletePanelMotions();

  Ref<Motion> class_motion_, banner_motion_;
};

void RefreshDot(RedDotContentsType type);  // redraws these badges soon, if there is a lobby
