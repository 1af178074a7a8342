#pragma once
#include "engine/engine.h"
#include "engine/motion.h"
#include "engine/toggle.h"
#include "engine/widgets.h"
#include "protocol/enums.h"
#include "ui/daily_content.h"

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

// Groups of the badges (red dots) on the lobby's buttons. The values are bits, so that one value can name several
// groups.
enum class RedDotContentsType {
  None = 0,
  Quest = 1,
  Mail = 2,
  Hamburger = 4,  // the menu button
  DeckPage = 8,
  SeasonPass = 16,
  ClassProgress = 32,
  GameNews = 64,
  ShopPage = 128,
  GuideMission = 256,
  InviteFriend = 512,
  All = 1023
};

// The lobby's main screen. Its pager holds the pages between which the player swipes: shop, deck editor, home page and
// events. Other screens reach the lobby through UIManager::LobbyUIPanelHolder.
class PanelHolder : public Component, public ShowsDailyContent {
 public:
  enum Page { Shop, Deck, Home, Events };
  static constexpr int MenuCount = 5;  // the four pages above, and a page that only announces future content

  // ---- the pager (panel_holder.cpp) ----
  float Pos[MenuCount] = {};  // scrollbar position of each page, from 0 to 1
  float gap = 0.25f;          // distance between the scrollbar positions of neighbouring pages
  float easing = 0.5f;        // seconds in which the pager moves to a page whose tab was pressed
  Ref<Scrollbar> scrollbar;
  Ref<Slider> tabSlider;
  Ref<ScrollView> scrollRect;
  Ref<Rectangle> layout;              // contains all pages, side by side
  List<Ref<Rectangle>> panels;        // the pages
  List<Ref<Rectangle>> rectList;      // the tabs
  List<Ref<SceneObject>> checkMark;   // one per tab; only the current tab's mark is shown
  List<Ref<TweenGroup>> tweenGroups;  // highlight of each tab; an entry may be empty
  float curPos = 0;                   // scrollbar position of the page on which the current drag began
  float targetPos = 0;                // scrollbar position to which the pager moves when it isn't dragged
  int curIndex = 0;                   // index of the current page, or of the page to which the pager is moving
  int targetIndex = 0;                // index of the page at which a drag begins or ends; then copied to curIndex
  bool isDrag = false;
  bool ButtonPanelMoveOn = false;  // the pager is moving to a page whose tab was pressed
  Ref<RunningRoutine> swipeCo;     // the routine that moves the pager when a tab was pressed; empty if it isn't running
  Ref<Picture> TouchBlock;         // transparent; blocks all touches when a battle is about to begin
  Ref<SceneObject> LobbyMenuObject;
  Ref<LobbyMenu> menu;

  void OnClick(int index) { OnClick(index, /*skips_motion=*/false); }  // scrolls to the page `index`
  void OnClick(int index, bool skips_motion);
  // Shows the page `index` without scrolling. If `keeps_layout` is false, first fits all pages to the canvas.
  void DirectSetIndex(int index, bool keeps_layout);
  void OnBeginDrag(const engine::PointerEvent& event);
  void OnDrag(const engine::PointerEvent& event);
  void OnEndDrag(const engine::PointerEvent& event);
  void OnToggle(int index);  // highlights the tab `index`, and does nothing else
  // Called when the page `index` becomes the current one. Highlights its tab, and updates the parts of the lobby that
  // depend on the current page, such as the top bar and the list of events.
  void SetLobbyMenuToggle(int index);
  void SetHolder();          // called when the lobby has been loaded, to show the account's data
  bool IsUncovered() const;  // no other screen, window, matchmaking or transition is in front of the lobby
  void InitUIScale();        // gives all pages the size of the canvas
  // Called when the screen's size has changed. Calls InitUIScale after a short wait, because the canvas doesn't have
  // its new size yet.
  void UpdateUI();
  // Whether the player can enter battles from the current page.
  bool IsBattleTab() const { return curIndex == Home || curIndex == Events; }

  void OnClickQuest();
  void OnClickGuideMission();
  void OnClickMail();
  void OnClickProfile();
  void OnClickClassProgress();
  void OnClickSeasonPass();
  void OnClickBuyNolloPass();
  void OnClickCash();
  void OnClickGold();

  // Buttons for developers.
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
  // In these names, "cash" means jewels. "Royal pass" and "Nollo pass" mean the season pass. "Stamps" are the points of
  // the season pass. "Nollo level" is the player's level. The class is a rank that the player reaches by trophies.
  Ref<Label> NickNameText, cashText, goldText, trophyText, royalPassText, levelText, expText, classText;
  Ref<Label> GuideMissionClearText;
  Ref<Picture> royalPassGauge, seasonPassIcon, levelGauge, levelFrame;
  Ref<Picture> characterIcon, characterIconBG, characterIconDeco;
  Ref<Picture> questIcon, questGauge, classGuage, classIcon, classLevelUpMark, guideMissionGauge;
  Ref<SceneObject> seasonPassGoldRecevieObj, seasonPassRewardRecevieObj, NolloPassCheck, NolloPassNotice;
  Ref<SceneObject> guideMissionClearObj, guideMissionGaugeObj, GuideMissionTweenObj;
  Ref<Rectangle> GuideMissionActionTween;
  Ref<SceneObject> CharacterPos, AvatarEffectPos;
  Ref<SceneObject> LobbyCharacter;     // the avatar, created at CharacterPos
  Ref<SceneObject> LobbyAvatarEffect;  // created at AvatarEffectPos
  List<Ref<LobbyCardPackSlot>> LobbyCardPackSlotList;
  Ref<Picture> GoldArrivalImage, CashArrivalImage, TrophyArrivalImage;  // light up when rewards arrive
  Ref<SceneObject> Gold_ParticleEnd, Cash_ParticleEnd, Trophy_ParticleEnd, Stamp_ParticleEnd, NolloLevel_ParticleEnd;

  void UpdateUserInfo();
  void UpdateProfileAndProgress();  // name, portrait, level, quests and guide missions
  void SetPreferCard();             // shows the card that the player has chosen as portrait
  void UpdateLobbyQuestIconUI();
  void UpdateLobbyClassInfoUI();
  void SetVisibleClassLevelUPMark(bool is_visible);
  void UpdateLobbyGuideMissionIcon();
  void MissionAction();     // announces the guide mission step that the player has just completed, if any
  void SeasonPassUpdate();  // updates everything in the lobby that depends on the season pass
  void SetLobbyAvatar(int avatar_id);
  void SetLobbyAvatarEffect(int player_class, bool shows_change_effect);
  void SetAvatarCardPack();  // updates the slots for card packs, and the pack that the avatar holds

  // ---- gold, jewels and other numbers that count up to their new value (panel_holder_counts.cpp) ----
  Routine UpdateCountAction(
      float duration, int start_count, int add_count, Ref<Label> text, bool has_separators, Action<> end_action);
  Routine UpdateExpAction(
      float duration, int add_exp, int add_level, Ref<Label> text, Ref<Picture> fill_gauge, Action<> end_action);
  void GoldUpdateAction(int added_gold, int old_gold, Action<> end_action);
  void CashUpdateAction(int added_jewels, int old_jewels, Action<> end_action);
  void GoldTextUpdate(int gold);
  void CashTextUpdate(int jewels);
  void TrophyUpdateAction(int added_trophies, int old_trophies, Action<> end_action);
  void StampUpdateAction(int added_points, int old_points, Action<> end_action);
  // Unlike the functions above, ignores `end_action`.
  void NolloEXPUpdateAction(int add_exp, int add_level, int add_mastery_point, Action<> end_action);
  // Adds to the account what the player has gained by upgrading a card. If this includes a level, a popup announces it.
  static void AddExpAndLevels(int exp, int levels, int mastery_points);

  // ---- badges (panel_holder_red_dots.cpp) ----
  RedDotContentsType RedDotContentsUpdateType{};  // groups whose badges must be redrawn
  double PrevRedDotContentsUpdateTime = 0;        // when badges were last redrawn, in seconds of game time
  List<Ref<RedDot>> RedDotList;

  void AddRedDotContentsUpdateInfo(RedDotContentsType red_dot_update_type);
  void ClearRedDotContentsUpdateInfo();
  bool CheckRedDotContentsUpdateInfo(RedDotContentsType red_dot_update_type) const;
  void ProcessRedDotContentsUpdateInfo();
  void RedDotUpdate();

  // ---- the queue of windows that open by themselves, one after the other (panel_holder_queue.cpp) ----
  bool EnableLobbyProcess = false;           // whether the queue may open windows
  bool CheckLobbyRewardItemProcess = false;  // whether the last battle's rewards have already been shown
  bool NeedInviteReminder = false;

  // A bonus for duels, which the operators can switch on. While it is on, PVP_GMEventEffect replaces the duel button
  // PVPBtn.
  Ref<SceneObject> PVPBtn, PVP_GMEventEffect;
  Ref<Picture> PVP_GMEvent_RewardIcon;
  Ref<Label> PVP_GMEvent_RewardCount, PVP_GMEvent_Duration;
  Ref<RunningRoutine> PVPGMEventUpdate;

  void ProcessLobbyGMEventUpdate();
  Routine RefreshPVPGMEventInfo();

  // ---- the buttons that lead into battles (panel_holder_battle.cpp) ----
  Ref<SceneObject> ModeUI;
  Ref<Label> Maze_InfoText, COOP_InfoText;
  Ref<Picture> Maze_Block, COOP_Block;  // cover a locked mode; always hidden, since no mode is locked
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
  void RefreshDailyContent() override { RefreshModeUI(); }
  void CloseEtcLobbyUI();  // closes the panel of modes, and the popup for a card pack
  void ShowRandomDeckModePopup(bool is_shown, Shared<EventModeGameInfo> event_mode);

  // ---- the panels that slide away during matchmaking (panel_holder_matchmaking.cpp) ----
  Ref<SceneObject> MatchingWaitObject;    // the waiting screen (MatchingUI)
  Ref<SceneObject> LobbyEtcEffectObject;  // parent of the waiting screen
  Ref<SceneObject> MatchingEffectPanel_Top1, MatchingEffectPanel_Top2;
  Ref<SceneObject> MatchingEffectPanel_Bottom1, MatchingEffectPanel_Bottom2;
  Ref<Rectangle> Top1RectTransform, Top2RectTransform, Bottom1RectTransform, Bottom2RectTransform;
  Vector3 OriginPosition_Top1, OriginPosition_Top2, OriginPosition_Bottom1, OriginPosition_Bottom2;
  float MoveDistance_Top = 0, MoveDistance_Bottom = 0;
  Ref<Motion> StartMatchingEffectSequence, StopMatchingEffectSequence;
  bool IsMatchingEffectInitialize = false;  // the positions and distances of the panels have been measured
  bool IsEnableMatchingEffect = false;      // all four panels exist
  bool IsShowMatchingEffect = false;        // the panels have slid away, or are sliding away

  bool IsMatchmaking() const;  // also true while the request to start the matchmaking has no answer yet
  void StartMatchingEffect(BattleZoneType type);  // slides the panels away, and then shows the waiting screen
  // Called when the page on which the player started the matchmaking has closed. Shows the waiting screen if the
  // matchmaking is still running.
  void ShowRunningMatchmaking(BattleZoneType type);
  void StopMatchingEffect(Action<> close_complete_action);  // closes the waiting screen, and slides the panels back
  void MatchingEffectInitialize();
  // Adds the motion of one panel to `main_sequence`.
  void PlayMatchingEffect(Ref<Motion> main_sequence, Ref<Rectangle> effect_object_rect_transform,
      float start_position_y, float move_distance, float move_time, bool is_up_move);
  void ResetMatchingEffectPanel();
  void ShowMatchingWaitUI(BattleZoneType type);
  void CloseMatchingWaitUI();        // starts the motion with which the waiting screen closes
  void DestroyMatchingWaitObject();  // called when the waiting screen has closed

  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  double next_window_time_ = 0;  // when the queue may open the next window, in seconds of game time
  float PositionOf(int index) const { return gap * static_cast<float>(index); }
  float SetPos();  // sets targetIndex to the page that is in view, and returns the page's scrollbar position
  void ResetDeckSelection();
  void ApproachTarget();  // moves the pager by one frame towards targetPos
  void TurnToPage(int index, float seconds);
  void StartMove(float end_position, float seconds);
  void FinishMove(float end_position);
  Routine SmoothMove(float start_position, float end_position, float seconds);
  Routine UIScale();
  void StartPracticeMatch();  // against the computer, without a server
  void TestMaze(int stage_id);

  void ShowPassPoints();
  void ShowClass(int player_class);
  void AnimateNewClass(int old_class, int new_class, float gauge_fill);
  Routine ReceiveExp(int add_exp, int add_level, int add_mastery_point);
  // Shows or hides all badges of this type. They show the number `count` and the picture of the item `reward_item`, or
  // no picture if `reward_item` is 0.
  void ShowDots(RedDotType type, bool is_shown, int count, int reward_item = 0);
  void ShowDots(RedDotType type, int count);  // hides the badges if `count` is 0
  void ShowDeckDots();
  void ShowShopDots();
  void ProcessWindowQueue();
  bool AnimateNewPacks();  // returns false if there is no new card pack
  bool OpenNextWindow();
  void CompletePanelMotions();

  Ref<Motion> class_motion_, banner_motion_;
};

// Marks the badges of these groups to be redrawn. Does nothing during a battle, since the lobby doesn't exist then.
void RefreshDot(RedDotContentsType type);
