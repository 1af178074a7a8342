#pragma once
#include "progression/ranking_scroll.h"
#include "ui/page_ui.h"

// Who has the most trophies, in this season and at the end of the last.
class RankingUI : public PageUI {
 public:
  Ref<RankingScroll> rankingScroll;
  RankingType SelectType{};
  Ref<SceneObject> CurSeasonTab, PrevSeasonText;
  Ref<Button> MyRankBtn, TopRankBtn;
  int MyRankDataIndex = -1;  // of the player, in the list of this season
  int SeasonID = 0;          // that it shows

  void SetRankingUI(bool ShowAction);  // with the news that the player's band has changed, if it has
  void OnClickPrevSeason();
  void OnClickCurrentSeason();
  void OnClickClose(Action<> CallBack = nullptr) override;

 private:
  void SetRankingSeason(RankingType type);
  void SetSeasonUI();
  void ShowChangeOfBand() const;
};
