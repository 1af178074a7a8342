#pragma once
#include "progression/ranking_scroll.h"
#include "ui/page_ui.h"

// The players with the most trophies, in this season and at the end of the last one.
class RankingUI : public PageUI {
 public:
  Ref<RankingScroll> rankingScroll;
  RankingType SelectType{};
  Ref<SceneObject> CurSeasonTab, PrevSeasonText;
  Ref<Button> MyRankBtn, TopRankBtn;
  int MyRankDataIndex = -1;  // the player's index in this season's list; -1: not in it
  int SeasonID = 0;          // the current season when the page was filled

  void SetRankingUI(bool ShowAction);  // ShowAction: announces a change of the player's band
  void OnClickPrevSeason();
  void OnClickCurrentSeason();
  void OnClickClose(Action<> CallBack = nullptr) override;

 private:
  void SetRankingSeason(RankingType type);
  void SetSeasonUI();
  void AnnounceBandChange() const;
};
