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

// The page that lists the stages of the maze. The player can unfold one at a time to see its monsters and rewards. The
// stages depend on the maze's theme, which the server changes each day and when the player asks for it.
class Maze : public BattleEntryPage, public ShowsDailyContent {
 public:
  List<Ref<MazeItem>> list;
  Ref<ScrollView> scrollView;
  Ref<ToggleGroup> toggleGroup;
  Shared<const TBL::MAZETHEMEDATA> mazeData;
  Ref<ItemIcon> info;  // opens a tooltip about the theme
  Ref<Picture> Banner;
  Ref<Label> Title, PlayCount;
  Ref<Button> ThemeChangeBtn, AdsTestBtn;
  Ref<Label> ThemeChangeBtnText;
  Ref<SceneObject> EffectObject;
  Ref<ScreenTransition> ThemeChangeTransition;
  bool NeedWatchAdRequest = false;       // if true, an advert starts in the next frame
  int LastPlayMazeID = 0;                // the stage of the battle from which the player has just returned, or 0
  bool IsPlayThemeChangeEffect = false;  // the page can't be closed while this is true

  void SetMazePage(int maze_theme_id);
  void SelectFirstSlot();  // unfolds the stage that the player will probably play next (see StageToOpen)
  void RefreshThemeChangeInfo();
  void Refresh();  // folds all stages and scrolls to the end of the list
  void SetScrollViewCardSelectContens(int index);
  void ClickUpdate(int index) { SetScrollViewCardSelectContens(index); }
  Vector3 GetRewardEffectPosition() const;
  void RecvMazeThemeChange(int new_theme_id, bool is_auto_update);

  void OnClickThemeChange();
  void OnClickAdsTestButton();  // for developers; players never see this button
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;

  void RefreshDailyContent() override;
  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  void ShowTries();
  void SetScrollPos(float distance, float seconds);
  void WatchAdsAfterThemeChangeCountCharge();  // shows an advert; then the player can change the theme again
  Routine PlayThemeChangeEffect();

  Ref<Motion> scroll_motion_;
};

// Returns the stage that the maze page unfolds, because the player will probably play it next:
// - After a victory in the highest cleared stage: the next stage, or the same stage again if it is the last one.
// - After any other battle: the same stage again.
// - If the player doesn't come from a battle (`last_played` is 0): the stage after the highest cleared one. If the
//   player has cleared all stages or none, the result is 0, and no stage is unfolded.
int StageToOpen(const List<int>& stages, int last_played, bool won, int highest_cleared);
