// Amounts that count up to their new value when a reward reaches them.
#include "account/user_info_manager.h"
#include "core/string_util.h"
#include "engine/amount.h"
#include "lobby/nollo_level_up_popup.h"
#include "lobby/panel_holder.h"
#include "tables/progress_tables.h"
#include "ui/popup_manager.h"
#include "ui/share.h"
#include "ui/ui_manager.h"

static constexpr float StepTime = 0.05f;  // seconds between two texts
static constexpr int LastLevel = 45;

static std::string Amount(int value, bool goods) { return goods ? StringUtil::Goods(value) : engine::ToText(value); }

// Takes at most ten steps for a duration of 1, since ten additions of 0.1f reach 1 in float. If the lobby is hidden
// meanwhile, the text jumps to its final value.
Routine PanelHolder::UpdateCountAction(
    float duration, int startCount, int addCount, Ref<Label> text, bool goods, Action<> endAction) {
  const int ticCounting = std::max(1, static_cast<int>(duration * 0.1f * std::abs(static_cast<float>(addCount))));
  const int endCount = std::max(0, ClampedSum(startCount, addCount));
  const engine::Finally ends{{this, [=] {
    text->text = Amount(endCount, goods);
    endAction();
  }}};
  int value = startCount;
  for (float time = 0; time < duration; time += 0.1f) {
    value = ClampedSum(value, addCount < 0 ? -ticCounting : ticCounting);
    if (addCount < 0 ? value <= endCount : value >= endCount) break;
    text->text = Amount(value, goods);
    co_await Seconds{StepTime};
  }
}

static void ShowLevel(const Ref<Label>& text, const Ref<Picture>& gauge, int part, int whole) {
  gauge->fill = Share(part, whole);
  text->text = engine::Format("{0}/{1}", part, whole);
}

// If the player rises by several levels, the gauge fills the old level and then goes on in the new one.
Routine PanelHolder::UpdateExpAction(
    float duration, int addEXP, int addLevel, Ref<Label> text, Ref<Picture> fillGauge, Action<> endAction) {
  const int before = User().m_iEXP, totalEXP = ClampedSum(before, addEXP);
  const int level = User().m_level, newLevel = ClampedSum(level, addLevel);
  Shared<const TBL::NOLLOLEVELDATA> nowLevelData = TBL::NOLLOLEVELDATA_TABLE::FindById(level), nextLevelData;
  std::int64_t distance = addEXP;
  if (addLevel > 0) {
    distance = std::int64_t{nowLevelData->Exp} + nowLevelData->AccumulateExp - before;
    if (newLevel <= LastLevel) {
      nextLevelData = TBL::NOLLOLEVELDATA_TABLE::FindById(newLevel);
      distance += totalEXP;
    }
  }
  const int ticCounting = std::max(1, static_cast<int>(static_cast<float>(distance) / duration * StepTime));
  int curViewEXP = ClampedDifference(before, nowLevelData->AccumulateExp);

  if (addLevel > 0) {
    const int full = nowLevelData->Exp;
    do {
      curViewEXP += ticCounting;
      ShowLevel(text, fillGauge, std::min(curViewEXP, full), full);
      co_await Seconds{StepTime};
    } while (curViewEXP < full);
    levelText->text = engine::ToText(newLevel);
    if (const auto row = TBL::NOLLOLEVELDATA_TABLE::FindById(newLevel)) levelFrame->sprite = row->ImagePath;
    curViewEXP -= full;
    if (nextLevelData) nowLevelData = nextLevelData;
  }

  const int endValue = ClampedDifference(totalEXP, nowLevelData->AccumulateExp);
  while ((curViewEXP = ClampedSum(curViewEXP, ticCounting)) < endValue) {
    ShowLevel(text, fillGauge, curViewEXP, nowLevelData->Exp);
    co_await Seconds{StepTime};
  }
  ShowLevel(text, fillGauge, endValue, nowLevelData->Exp);
  endAction();
}

// ---- the amounts ----

static bool IsLobbyShown() {
  const Ref<Canvas> canvas = UI().LobbyUICanvas;
  return canvas && canvas->object().active();
}

void PanelHolder::GoldUpdateAction(int addGold, int nowGold, Action<> endAction) {
  if (!IsLobbyShown()) return GoldTextUpdate(ClampedSum(nowGold, addGold)), endAction();
  StartRoutine(UpdateCountAction(1, nowGold, addGold, goldText, true, endAction));
}

void PanelHolder::CashUpdateAction(int addCash, int nowCash, Action<> endAction) {
  if (!IsLobbyShown()) return CashTextUpdate(ClampedSum(nowCash, addCash)), endAction();
  StartRoutine(UpdateCountAction(1, nowCash, addCash, cashText, true, endAction));
}

void PanelHolder::GoldTextUpdate(int GoldValue) {
  if (goldText) goldText->text = StringUtil::Goods(GoldValue);
}

void PanelHolder::CashTextUpdate(int CashValue) {
  if (cashText) cashText->text = StringUtil::Goods(CashValue);
}

// Trophies and experience count on while another page covers the lobby, so the UI manager runs them.
void PanelHolder::TrophyUpdateAction(int addTrophy, int nowTrophy, Action<> endAction) {
  if (!endAction)
    endAction = {this, [this] {
      trophyText->text = engine::ToText(User().m_iTrophy);  // the player may have won more meanwhile
      UpdateLobbyClassInfoUI();
    }};
  UI().StartRoutine(UpdateCountAction(1, nowTrophy, addTrophy, trophyText, false, endAction));
}

void PanelHolder::StampUpdateAction(int addStamp, int nowPass, Action<> endAction) {
  if (!IsLobbyShown()) return ShowPassPoints();
  if (!endAction) endAction = {this, [this] { ShowPassPoints(); }};
  StartRoutine(UpdateCountAction(1, nowPass, addStamp, royalPassText, false, endAction));
}

// ---- experience ----

void PanelHolder::NolloEXPUpdateAction(int addExp, int AddLevel, int AddMasteryPoint, Action<>) {
  UI().StartRoutine(RaiseLevel(addExp, AddLevel, AddMasteryPoint));
}

Routine PanelHolder::RaiseLevel(int addExp, int AddLevel, int AddMasteryPoint) {
  {
    // Adds the gains even if the lobby is destroyed meanwhile, since the server has added them already.
    const engine::Finally given{{&User(), [=] { User().AddLevels(addExp, AddLevel, AddMasteryPoint); }}};
    co_await UpdateExpAction(1, addExp, AddLevel, expText, levelGauge, nullptr);
  }
  User().AmountsChanged();
  if (AddLevel <= 0) co_return;
  // Waits while the lobby is hidden or moves to another page, or another window is open. A lesson doesn't wait, because
  // it needs this popup to go on.
  const auto busy = [this] {
    return !UI().IsTutorial && (!IsLobbyShown() || ButtonPanelMoveOn || Popups().IsAnyOpen());
  };
  while (busy()) {
    while (busy()) co_await NextFrame{};
    co_await Seconds{0.5f};
  }
  NolloLevelUpPopup::ShowNolloLevelUpPopup(User().m_level, AddMasteryPoint);
}
