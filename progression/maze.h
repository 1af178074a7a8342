#pragma once
#include "engine/motion.h"
#include "lobby/battle_entry_page.h"
#include "ui/daily_content.h"

class ItemIcon;
class MazeItem;
class ScreenTransition;
namespace TBL {
struct MAZETHEMEDATA;
}

// Lists the stages of the maze, of which at most one is unfolded. The stages depend on the maze's theme, which the
// server changes each day and when the player asks for it.
class Maze : public BattleEntryPage, public ShowsDailyContent {
 public:
  List<Ref<MazeItem>> list;
  Ref<ScrollView> scrollView;
  Ref<ToggleGroup> toggleGroup;
  Shared<const TBL::MAZETHEMEDATA> mazeData;
  Ref<ItemIcon> info;
  Ref<Picture> Banner;
  Ref<Label> Title, PlayCount;
  Ref<Button> ThemeChangeBtn, AdsTestBtn;
  Ref<Label> ThemeChangeBtnText;
  Ref<SceneObject> EffectObject;
  Ref<ScreenTransition> ThemeChangeTransition;
  bool NeedWatchAdRequest = false;  // if true, an advertisement starts in the next frame
  int LastPlayMazeID = 0;
  bool IsPlayThemeChangeEffect = false;  // the page can't be closed while this is true

  void SetMazePage(int MazeThemeID);
  void SelectFirstSlot();  // unfolds the stage that StageToOpen returns
  void RefreshThemeChangeInfo();
  void Refresh();  // folds all stages and scrolls to the end of the list
  void SetScrollViewCardSelectContens(int index);
  void ClickUpdate(int index) { SetScrollViewCardSelectContens(index); }
  Vector3 GetRewardEffectPosition() const;
  void RecvMazeThemeChange(int NewThemeID, bool IsAutoUpdate);

  void OnClickThemeChange();
  void OnClickAdsTestButton();  // for developers; the button is never shown to players
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;

  void RefreshDailyContent() override;
  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  void ShowTries();
  void SetScrollPos(float distance, float seconds);
  void WatchAdsAfterThemeChangeCountCharge();
  Routine PlayThemeChangeEffect(int NewThemeID);

  Ref<Motion> scroll_motion_;
};

// Returns the stage to unfold when the page opens; 0 for none. After a battle, this is the stage that was played, or
// the next stage if the player has won the highest stage so far. Without a battle (last_played is 0), it is the stage
// after the highest cleared one.
int StageToOpen(const List<int>& stages, int last_played, bool won, int highest_cleared);
