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

// The stages of the account's maze, one of them open. The server changes the maze's theme each day, and when asked to.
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
  bool NeedWatchAdRequest = false;  // in the next frame
  int LastPlayMazeID = 0;
  bool IsPlayThemeChangeEffect = false;  // the page stays open meanwhile

  void SetMazePage(int MazeThemeID);
  void SelectFirstSlot();  // opens the stage that the player wants next
  void RefreshThemeChangeInfo();
  void Refresh();
  void SetScrollViewCardSelectContens(int index);
  void ClickUpdate(int index) { SetScrollViewCardSelectContens(index); }
  Vector3 GetRewardEffectPosition() const;
  void RecvMazeThemeChange(int NewThemeID, bool IsAutoUpdate);

  void OnClickThemeChange();
  void OnClickAdsTestButton();  // for authors: players never see its button
  void OnClickLobby() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;

  void RefreshToday() override;
  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  void ShowTries();
  void SetScrollPos(float by, float seconds);
  void WatchAdsAfterThemeChangeCountCharge();
  Routine PlayThemeChangeEffect(int NewThemeID);

  Ref<Motion> scrolling_;
};

// The stage to open on a theme's page, or 0: the next one after a victory on the highest that was cleared, or without a
// battle behind; else the one that was just played.
int StageToOpen(const List<int>& stages, int last_played, bool won, int highest_cleared);
