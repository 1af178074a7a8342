// The numbers in the top bar: gold, jewels, trophies, season pass points and experience. When the player gets a reward,
// they count up to their new value.
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "core/string_util.h"
#include "engine/clamped_int.h"
#include "lobby/nollo_level_up_popup.h"
#include "lobby/panel_holder.h"
#include "tables/progress_tables.h"
#include "ui/filled_fraction.h"
#include "ui/ui_manager.h"

static constexpr float StepTime = 0.05f;  // seconds between two changes of a text
static constexpr int MaxLevel = 45;

static std::string AmountText(int value, bool has_separators) {
  return has_separators ? StringUtil::Goods(value) : engine::ToText(value);
}

// Lets the number in `text` count from `start_count` to `start_count` + `add_count`, in at most `duration` / 2 seconds.
Routine PanelHolder::UpdateCountAction(
    float duration, int start_count, int add_count, Ref<Label> text, bool has_separators, Action<> end_action) {
  const int step = std::max(1, static_cast<int>(duration * 0.1f * std::abs(static_cast<float>(add_count))));
  const int end_count = std::max(0, ClampedSum(start_count, add_count));
  // Finishes the counting even if the routine is stopped, for example because the lobby is hidden.
  const engine::Finally finish{{this, [=] {
    text->text = AmountText(end_count, has_separators);
    end_action();
  }}};
  int value = start_count;
  for (float progress = 0; progress < duration; progress += 2 * StepTime) {
    value = ClampedSum(value, add_count < 0 ? -step : step);
    const bool is_complete = add_count < 0 ? value <= end_count : value >= end_count;
    if (is_complete) break;
    text->text = AmountText(value, has_separators);
    co_await Seconds{StepTime};
  }
}

static void ShowExp(const Ref<Label>& text, const Ref<Picture>& gauge, int exp, int needed_exp) {
  ShowFraction(*gauge, *text, std::min(exp, needed_exp), needed_exp);
}

// Moves the gauge by `add_exp`. If the player reaches a new level, the gauge fills up, and then starts again at 0.
//
// In NOLLOLEVELDATA, `AccumulateExp` is the total experience at which a level begins. `Exp` is the experience that the
// player must gain in this level.
Routine PanelHolder::UpdateExpAction(
    float duration, int add_exp, int add_level, Ref<Label> text, Ref<Picture> fill_gauge, Action<> end_action) {
  const int old_exp = User().m_iEXP, new_exp = ClampedSum(old_exp, add_exp);
  const int old_level = User().m_level, new_level = ClampedSum(old_level, add_level);
  Shared<const TBL::NOLLOLEVELDATA> level_data = TBL::NOLLOLEVELDATA_TABLE::FindById(old_level);
  int shown_exp = ClampedDifference(old_exp, level_data->AccumulateExp);
  // Even if the server gives a new level for too little experience, the gauge must be full after `duration` seconds.
  const int missing_exp = add_level > 0 ? ClampedDifference(level_data->Exp, shown_exp) : 0;
  const int step =
      std::max(1, static_cast<int>(static_cast<float>(std::max(add_exp, missing_exp)) / duration * StepTime));

  if (add_level > 0) {
    const int needed_exp = level_data->Exp;
    do {
      shown_exp += step;
      ShowExp(text, fill_gauge, std::min(shown_exp, needed_exp), needed_exp);
      co_await Seconds{StepTime};
    } while (shown_exp < needed_exp);
    levelText->text = engine::ToText(new_level);
    if (const auto new_level_data = TBL::NOLLOLEVELDATA_TABLE::FindById(new_level)) {
      levelFrame->sprite = new_level_data->ImagePath;
      if (new_level <= MaxLevel) level_data = new_level_data;
    }
    shown_exp -= needed_exp;
  }

  const int end_exp = ClampedDifference(new_exp, level_data->AccumulateExp);
  shown_exp = ClampedSum(shown_exp, step);
  while (shown_exp < end_exp) {
    ShowExp(text, fill_gauge, shown_exp, level_data->Exp);
    co_await Seconds{StepTime};
    shown_exp = ClampedSum(shown_exp, step);
  }
  ShowExp(text, fill_gauge, end_exp, level_data->Exp);
  end_action();
}

// ---- gold, jewels, trophies and season pass points ----

static bool IsLobbyShown() {
  const Ref<Canvas> canvas = UI().LobbyUICanvas;
  return canvas && canvas->object().active();
}

void PanelHolder::GoldUpdateAction(int added_gold, int old_gold, Action<> end_action) {
  if (!IsLobbyShown()) {
    GoldTextUpdate(ClampedSum(old_gold, added_gold));
    end_action();
    return;
  }
  StartRoutine(UpdateCountAction(1, old_gold, added_gold, goldText, /*has_separators=*/true, end_action));
}

void PanelHolder::CashUpdateAction(int added_jewels, int old_jewels, Action<> end_action) {
  if (!IsLobbyShown()) {
    CashTextUpdate(ClampedSum(old_jewels, added_jewels));
    end_action();
    return;
  }
  StartRoutine(UpdateCountAction(1, old_jewels, added_jewels, cashText, /*has_separators=*/true, end_action));
}

void PanelHolder::GoldTextUpdate(int gold) {
  if (goldText) goldText->text = StringUtil::Goods(gold);
}

void PanelHolder::CashTextUpdate(int jewels) {
  if (cashText) cashText->text = StringUtil::Goods(jewels);
}

// UIManager runs the routines for trophies and experience, so that they continue while another page covers the lobby.
void PanelHolder::TrophyUpdateAction(int added_trophies, int old_trophies, Action<> end_action) {
  if (!end_action)
    end_action = {this, [this] {
      trophyText->text = engine::ToText(User().m_iTrophy);  // the player may have won more meanwhile
      UpdateLobbyClassInfoUI();
    }};
  UI().StartRoutine(
      UpdateCountAction(1, old_trophies, added_trophies, trophyText, /*has_separators=*/false, end_action));
}

void PanelHolder::StampUpdateAction(int added_points, int old_points, Action<> end_action) {
  if (!IsLobbyShown()) {
    ShowPassPoints();  // `end_action` isn't called; all callers leave it empty
    return;
  }
  if (!end_action) end_action = {this, [this] { ShowPassPoints(); }};
  StartRoutine(UpdateCountAction(1, old_points, added_points, royalPassText, /*has_separators=*/false, end_action));
}

// ---- experience ----

void PanelHolder::NolloEXPUpdateAction(int add_exp, int add_level, int add_mastery_point, Action<>) {
  UI().StartRoutine(ReceiveExp(add_exp, add_level, add_mastery_point));
}

// Announces the player's new level when nothing covers the lobby. If a battle begins first, this is after the battle.
static Routine AnnounceLevel(int new_level, int added_mastery_points) {
  const auto must_wait = [] {
    if (UI().IsTutorial) return false;  // the lesson continues with this popup
    const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
    if (!lobby || !lobby->IsUncovered() || lobby->ButtonPanelMoveOn) return true;
    const bool has_battle_been_found = lobby->TouchBlock && lobby->TouchBlock->shown();
    return has_battle_been_found || SceneChangeManager::Instance().IsLoading();
  };
  while (must_wait()) {
    while (must_wait()) co_await NextFrame{};
    co_await Seconds{0.5f};  // another window may open in this time
  }
  NolloLevelUpPopup::ShowNolloLevelUpPopup(new_level, added_mastery_points);
}

void PanelHolder::AddExpAndLevels(int exp, int levels, int mastery_points) {
  User().AddExpAndLevels(exp, levels, mastery_points);
  if (levels > 0) UI().StartRoutine(AnnounceLevel(User().m_level, mastery_points));
}

Routine PanelHolder::ReceiveExp(int add_exp, int add_level, int add_mastery_point) {
  {
    // The account gets the experience and the levels even if the lobby is destroyed during the animation, since the
    // server has already added them.
    const engine::Finally add_to_account{{&User(), [=] { AddExpAndLevels(add_exp, add_level, add_mastery_point); }}};
    co_await UpdateExpAction(1, add_exp, add_level, expText, levelGauge, nullptr);
  }
  User().AmountsChanged();
}
