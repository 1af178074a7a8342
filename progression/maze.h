#pragma once
#include "engine/motion.h"
#include "lobby/battle_entry_page.h"
#include "ui/today.h"

class ItemIcon;
class MazeItem;
class ScreenTransition;
namespace TBL {
struct MAZETHEMEDATA;
}

// The stages of the player's maze, at most one of them unfolded. The server changes the theme each day and on request.
class Maze : public BattleEntryPage, public ShowsToday {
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
  bool NeedWatchAdRequest = false;  // starts an advert in the next frame
  int LastPlayMazeID = 0;
  bool IsPlayThemeChangeEffect = false;  // true: the page can't be closed

  void SetMazePage(int MazeThemeID);
  void SelectFirstSlot();  // unfolds the stage that StageToOpen returns
  void RefreshThemeChangeInfo();
  void Refresh();  // folds all stages and scrolls to the end of the list
  void SetScrollViewCardSelectContens(int index);
  void ClickUpdate(int index) { SetScrollViewCardSelectContens(index); }
  Vector3 GetRewardEffectPosition() const;
  void RecvMazeThemeChange(int NewThemeID, bool IsAutoUpdate);

  void OnClickThemeChange();
  void OnClickAdsTestButton();  // for developers; players never see its button
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;

  void RefreshToday() override;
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

// Returns the stage to unfold, or 0. That is the stage after highest_cleared if the player has just won that one, or
// comes without a battle (last_played is 0); otherwise last_played.
int StageToOpen(const List<int>& stages, int last_played, bool won, int highest_cleared);
