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
  int SeasonID = 0;          // id of the season that was running when the page was last filled

  // Fills the page. If `announces_new_rank_range` is true, also tells the player if their rank is now in another range,
  // such as the ranks 11 to 50.
  void SetRankingUI(bool announces_new_rank_range);
  void OnClickPrevSeason();
  void OnClickCurrentSeason();
  void OnClickClose(Action<> callback = nullptr) override;

 private:
  void SetRankingSeason(RankingType type);
  void FindPlayer();  // sets MyRankDataIndex
  void SetSeasonUI();
  void AnnounceRankRangeChange() const;
};
