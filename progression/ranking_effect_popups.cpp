#include "progression/ranking_effect_popups.h"

#include <fmt/format.h>

#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/window_opener.h"

COMPONENT(RankingEffectPopup, UIPopupBase) {
  FIELDS(RankingText, NowRankText, OnRankImage, OnStar, NowRankColor)
  CALLS(Close)
}
COMPONENT(RankingUpEffectPopup, RankingEffectPopup) { FIELDS(UPRankValueColor) }
COMPONENT(RankingDownEffectPopup, RankingEffectPopup) { FIELDS(OffRankImage, OffStar, DownRankValueColor) }

static std::string HexColor(const Color& color) {
  const auto channel = [](float value) { return std::lround(value * 255); };
  return fmt::format("{:02X}{:02X}{:02X}", channel(color.r), channel(color.g), channel(color.b));
}

// Shows the emblem of a range of ranks, with one to three stars. `stars` are the left, the middle and the right star.
static void ShowRankEmblem(const TBL::RANKINGLOADINGDATA& range, Picture& image, const List<Ref<SceneObject>>& stars) {
  image.sprite = range.RankingGroupIcon;
  const bool shows_middle = range.RankingStarCount == 1 || range.RankingStarCount == 3;
  const bool shows_left_and_right = range.RankingStarCount != 1;
  for (size_t i = 0; i < stars.size(); ++i) stars[i]->SetActive(i == 1 ? shows_middle : shows_left_and_right);
}

void RankingEffectPopup::SetPopup(int ranking, int change, const Color& change_color) {
  if (const auto range = TBL::RankRange(ranking)) {
    ShowRankEmblem(*range, *OnRankImage, OnStar);
    NowRankText->text = TBL::Text(range->RankingText);
  }
  const int places = std::max(change, ClampedDifference(0, change));  // the absolute value; std::abs fails for INT_MIN
  RankingText->text = engine::Format("<color=#{2}>{0}</color> <size=160>(<color=#{3}>{1}</color>)</size>", ranking,
      places, HexColor(NowRankColor), HexColor(change_color));
}

Ref<RankingUpEffectPopup> RankingUpEffectPopup::ShowRankingUpEffectPopup(int ranking, int change_ranking) {
  Sounds().PlayFanfare();
  const auto popup = ShowWindow<RankingUpEffectPopup>("RankingUpEffect");
  if (popup) popup->SetPopup(ranking, change_ranking, popup->UPRankValueColor);
  return popup;
}

Ref<RankingDownEffectPopup> RankingDownEffectPopup::ShowRankingDownEffectPopup(int ranking, int change_ranking) {
  const auto popup = ShowWindow<RankingDownEffectPopup>("RankingDownEffect");
  if (!popup) return nullptr;
  popup->SetPopup(ranking, change_ranking, popup->DownRankValueColor);
  if (const auto previous_range = TBL::RankRange(ClampedSum(ranking, change_ranking)))
    ShowRankEmblem(*previous_range, *popup->OffRankImage, popup->OffStar);
  return popup;
}
