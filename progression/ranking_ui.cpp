#include "progression/ranking_ui.h"

#include <algorithm>

#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "progression/ranking_effect_popups.h"
#include "tables/progress_tables.h"
#include "ui/ui_manager.h"

COMPONENT(RankingUI, PageUI) {
  FIELDS(rankingScroll, CurSeasonTab, PrevSeasonText, MyRankBtn, TopRankBtn)
  CALLS(OnClickPrevSeason, OnClickCurrentSeason)
}

static constexpr int PreviousSeasonSound = 100014, CurrentSeasonSound = 100015;

void RankingUI::SetRankingUI(bool announces_new_rank_range) {
  SeasonID = User().CurSeasonID;
  rankingScroll->SetRankingList(SelectType);
  if (SelectType == RankingType::CurrentSeason) FindPlayer();
  SetSeasonUI();
  if (MyRankDataIndex == -1) return;
  if (announces_new_rank_range) AnnounceRankRangeChange();
  if (SelectType == RankingType::CurrentSeason) rankingScroll->OnClickMyRank();
}

void RankingUI::FindPlayer() {
  const auto& list = User().CurSeasonRankingList;
  const auto player = std::ranges::find(list, User().AccountUID, [](const auto& row) { return row->UAID; });
  MyRankDataIndex = player == list.end() ? -1 : static_cast<int>(player - list.begin());
  rankingScroll->MyRankIndex = MyRankDataIndex;
}

void RankingUI::SetSeasonUI() {
  const bool is_current_season = SelectType == RankingType::CurrentSeason;
  CurSeasonTab->SetActive(is_current_season);
  PrevSeasonText->SetActive(!is_current_season);
  MyRankBtn->SetObjectActive(is_current_season && MyRankDataIndex != -1);
  TopRankBtn->SetObjectActive(!rankingScroll->curList.empty());
}

void RankingUI::AnnounceRankRangeChange() const {
  const RankingInfoData& player = *User().CurSeasonRankingList[MyRankDataIndex];
  const auto range = [](int rank) {
    const auto row = TBL::RankRange(rank);
    // Only a faulty server sends a rank beyond the last range. Any range will do, since the ranges are only compared.
    return row ? row : TBL::RANKINGLOADINGDATA_TABLE::RowsRef().at(0);
  };
  // ChangeRank is positive if the player has moved up, to a smaller number.
  const int previous_rank = ClampedSum(player.Rank, player.ChangeRank);
  if (range(player.Rank) == range(previous_rank)) return;
  if (player.ChangeRank > 0)
    RankingUpEffectPopup::ShowRankingUpEffectPopup(player.Rank, player.ChangeRank);
  else
    RankingDownEffectPopup::ShowRankingDownEffectPopup(player.Rank, player.ChangeRank);
}

// ---- switching between the seasons ----

void RankingUI::SetRankingSeason(RankingType type) {
  if (std::exchange(SelectType, type) == type) return;
  UI().UIChangeEffect(
      {this, [this] { SetRankingUI(/*announces_new_rank_range=*/false); }}, nullptr, /*play_transition_effect=*/true);
}

void RankingUI::OnClickPrevSeason() {
  SetRankingSeason(RankingType::PrevSeason);
  Sounds().PlaySound(PreviousSeasonSound);
}

void RankingUI::OnClickCurrentSeason() {
  SetRankingSeason(RankingType::CurrentSeason);
  Sounds().PlaySound(CurrentSeasonSound);
}

void RankingUI::OnClickClose(Action<> callback) {
  if (SelectType == RankingType::PrevSeason) {
    OnClickCurrentSeason();
    return;
  }
  LeaveForLobby(Transition::BehindPicture, nullptr, callback);
}
