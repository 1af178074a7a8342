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
  int SeasonID = 0;          // the season that was the current one when the page was filled

  void SetRankingUI(bool ShowAction);  // ShowAction: if the player has moved to another band, announces this
  void OnClickPrevSeason();
  void OnClickCurrentSeason();
  void OnClickClose(Action<> CallBack = nullptr) override;

 private:
  void SetRankingSeason(RankingType type);
  void SetSeasonUI();
  void AnnounceBandChange() const;
};
