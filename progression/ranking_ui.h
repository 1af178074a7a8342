#pragma once
#include "progression/ranking_scroll.h"
#include "ui/page_ui.h"

// Shows the players with the most trophies, in the current season or at the end of the previous one.
class RankingUI : public PageUI {
 public:
  Ref<RankingScroll> rankingScroll;
  RankingType SelectType{};
  Ref<SceneObject> CurSeasonTab, PrevSeasonText;
  Ref<Button> MyRankBtn, TopRankBtn;
  int MyRankDataIndex = -1;  // the player's index in the list of the current season; -1 if the player is not in it
  int SeasonID = 0;          // the current season at the time when the page was filled

  // Fills the page. Can also announce that the player has entered a higher or lower group of ranks, such as the top 10.
  void SetRankingUI(bool announces_new_rank_range);
  void OnClickPrevSeason();
  void OnClickCurrentSeason();
  void OnClickClose(Action<> CallBack = nullptr) override;

 private:
  void SetRankingSeason(RankingType type);
  void SetSeasonUI();
  void AnnounceRankRangeChange() const;
};
