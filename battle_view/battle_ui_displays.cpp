// The displays of the battle's screen, such as time, life and soul points.
#include "account/user_info_manager.h"
#include "battle/battle_character.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_round_record.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/effect_unit.h"
#include "battle_view/step_gauge.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "engine/device.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/character_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/filled_fraction.h"
#include "ui/portrait.h"

using engine::ToText;

static constexpr int TickSound = 100008, GaugeCellCount = 5;
static const Vector3 FullScale{1, 1, 1}, ZeroScale{0, 0, 1};

static void SetText(const Ref<Label>& label, const std::string& text) {
  if (label) label->text = text;
}
static std::string FractionText(int count, int max) { return engine::Format("{0}/{1}", count, max); }
// Shows the first `count` marks, and hides the others.
static void ShowFirst(const List<Ref<Picture>>& marks, int count) {
  for (const Ref<Picture>& mark : marks) mark->SetObjectActive(count-- > 0);
}

// ---- time ----

void BattleUI::ShowTimer(bool show) {
  IsShowTimer = show;
  Timer->SetActive(show);
  if (!show) return;
  PrevCountDownSecond = 0;
  RefreshTimerGaugeType(TimerGaugeType::Normal);
  TimerEffectIcon->rotation = Vector3();
}

void BattleUI::RefreshTimer(int total_time, float passed_time, float delta_time) {
  constexpr float TurnSpeed = 90;  // degrees per second
  constexpr int LastSeconds = 5;
  if (!IsShowTimer) return;
  const int remaining = total_time - static_cast<int>(passed_time);
  const float total = static_cast<float>(total_time),
              fill = total_time > 0 ? std::max((total - passed_time) / total, 0.f) : 0,
              width = TimerGauge->object().rectangle()->rect().width;
  TimerGauge->fill = fill;
  const auto move_to_gauge_end = [x = width * fill - width / 2](SceneObject& icon) {
    icon.position = Vector3{x, icon.position->y, icon.position->z};
  };
  move_to_gauge_end(CurrentTimerGaugeType == TimerGaugeType::Normal ? *TimeNormalIcon : *TimeWarningIcon);
  move_to_gauge_end(*TimerEffectIcon);
  move_to_gauge_end(TimeIconText->object());
  TimerEffectIcon->rotation = *TimerEffectIcon->rotation + Vector3{0, 0, delta_time * TurnSpeed};
  TimeIconText->text = ToText(remaining);
  if (remaining < 1 || remaining > LastSeconds || remaining == PrevCountDownSecond) return;
  PrevCountDownSecond = remaining;
  Sounds().PlaySound(TickSound);
}

void BattleUI::RefreshTimerGaugeType(TimerGaugeType type) {
  CurrentTimerGaugeType = type;
  const bool is_warning = type == TimerGaugeType::Warning;
  TimerGauge->color = is_warning ? Color{0.99f, 0.33f, 0.25f} : Color{0.18f, 0.99f, 1};
  TimeNormalIcon->SetActive(!is_warning);
  TimeWarningIcon->SetActive(is_warning);
}

void BattleUI::RefreshBattleTimeText(int battle_time_seconds) {
  BattleTimeText->SetObjectActive(true);
  if (battle_time_seconds == PrevBattleTime) return;
  PrevBattleTime = battle_time_seconds;
  BattleTimeText->text = engine::Format("{0:D2}", battle_time_seconds);
}

// ---- rounds ----

static std::string IconOf(BattleRoundType type) { return engine::Format("ImageResource/Load/Top_icon_{0}", type); }

void BattleUI::RefreshRoundTypeIcon(BattleRoundType round_type) {
  CurrentRoundTypeIcon->SetObjectActive(true);
  CurrentRoundTypeIcon->sprite = IconOf(round_type);
}

void BattleUI::RefreshRoundInfo(
    int current_round, BattleRoundType current_round_type, int max_round, bool show_round_type_icon) {
  const bool is_boss = current_round_type == BattleRoundType::Boss;
  HardRoundImage->SetObjectActive(is_boss);
  RoundText->text = ToText(current_round);
  RoundText->color = is_boss ? Color{1, 0, 0} : Color{0.3f, 0.8f, 1};
  if (show_round_type_icon)
    RefreshRoundTypeIcon(current_round_type);
  else
    CurrentRoundTypeIcon->SetObjectActive(false);
  int round = current_round;
  for (const Ref<Picture>& icon : NextRoundTypeImages) {
    round = ClampedSum(round, 1);
    const auto row = TBL::BATTLEROUNDRESULTDATA_TABLE::FindById(round);
    const bool shown = show_round_type_icon && (round == max_round || (round < max_round && row));
    icon->SetObjectActive(shown);
    if (!shown) continue;
    const bool is_hard = row && (BattleManager::IsMaze() ? row->PVE_BattleRound : row->PVP_BattleRound);
    icon->sprite = IconOf(round == max_round ? BattleRoundType::Boss
                          : is_hard          ? BattleRoundType::Hard
                                             : BattleRoundType::Normal);
  }
}

void BattleUI::ShowPVEBossRoundInfo(bool is_visible, int boss_round) {
  PVE_BossRoundInfo->SetObjectActive(is_visible);
  if (is_visible) PVE_BossRoundInfo->object().GetInChildren<Label>()->text = ToText(boss_round);
}

// ---- animated numbers ----

// Changes the number in a label from `from` to `to` within one second. If `max` is above 0, the label also shows `max`,
// such as "5/10".
Routine BattleUI::AnimateNumber(Ref<Label> label, int from, int to, int max) {
  if (from == to) co_return;
  for (float t = 0; t < 1;) {
    t += engine::Clock::delta;
    const int number = engine::Mix(from, to, t);
    label->text = max > 0 ? FractionText(number, max) : ToText(number);
    co_await NextFrame{};
  }
}

void BattleUI::ShowRoundReward(bool is_visible) { RoundReward->SetObjectActive(is_visible); }
void BattleUI::RefreshRoundReward_Gold(int gold) { RoundReward_GoldText->text = ToText(std::max(gold, 0)); }

void BattleUI::GoldActon(int add_gold) {
  const int old_gold = PrevRoundReward_Gold;
  PrevRoundReward_Gold = std::max(ClampedSum(old_gold, add_gold), 0);
  if (gold_animation_) gold_animation_->Stop();
  RefreshRoundReward_Gold(PrevRoundReward_Gold);  // AnimateNumber does nothing if the amount is still the same
  gold_animation_ = StartRoutine(AnimateNumber(RoundReward_GoldText, old_gold, PrevRoundReward_Gold, 0));
}

// ---- soul points and soul charges ----

static int PointsPerCell() {
  constexpr int DefaultPoints = 72;  // used if the table of constants has no valid value
  const int points = Battle().SPGaugePoint;
  return points > 0 ? points : DefaultPoints;
}
static int FullCellCount(int soul_points) { return std::clamp(soul_points / PointsPerCell(), 0, GaugeCellCount); }

// Shows a number in large digits, which then shrink until they disappear.
static Motion& ShowShrinkingNumber(Label& label, int number) {
  constexpr float StartScale = 4, Time = 0.5f;
  Motion& motion = Motion::To(label.object(), &SceneObject::scale, ZeroScale, Time);
  motion.OnStarted = {&label, [&label, number] {
    label.text = ToText(number);
    label.object().scale = Vector3{StartScale, StartScale, 1};
  }};
  motion.OnComplete = {&label, [&label] { label.text = ""; }};
  return motion;
}

void BattleUI::RefreshMySoulPoint(int soul_point, bool is_gift) {
  constexpr float Time = 0.25f;
  if (!MySoulPointGauge) return;
  if (MySoulGaugeSequence) MySoulGaugeSequence->Complete();
  const int max = GaugeCellCount * PointsPerCell(), value = std::clamp(soul_point, 0, max),
            full_cell_count = FullCellCount(value);
  const int old_value = std::exchange(PrevMySoulPointValue, value);
  const bool is_falling = value < old_value;
  const Action<> update_marks{this, [this, full_cell_count] {
    ShowFirst(MySoulPointGaugeOn, full_cell_count);
    ShowFirst(CardCreateGaugeOn, full_cell_count);
  }};
  Motion& motion = Motion::To(*MySoulPointGauge, &Picture::fill, FilledFraction(value, max), Time);
  // The marks of full cells disappear before the gauge falls, but appear only after it has risen.
  if (is_falling) update_marks();
  motion.OnComplete = {this, [this, full_cell_count, is_falling, is_gift, update_marks] {
    if (is_gift && MySoulPointChangeEffectText) ShowShrinkingNumber(*MySoulPointChangeEffectText, full_cell_count);
    SetText(MySoulPointInfoText, FractionText(full_cell_count, GaugeCellCount));
    if (!is_falling) update_marks();
  }};
  MySoulGaugeSequence = &motion;
}

void BattleUI::RefreshEnemySoulPoint(int soul_point, bool is_gift) {
  enemy_soul_points_ = soul_point;
  // Shows the latest number, since it can change again while the number of a gift is shrinking.
  const Action<> show{this, [this] {
    const int full_cell_count = FullCellCount(enemy_soul_points_);
    SetText(EnemySoulPointInfoText, FractionText(full_cell_count, GaugeCellCount));
    RefreshEnemySoulPointIcon(full_cell_count);
  }};
  if (!is_gift || !EnemySoulPointChangeEffectText) {
    show();
    return;
  }
  ShowShrinkingNumber(*EnemySoulPointChangeEffectText, FullCellCount(soul_point)).AlsoOnComplete(show);
}

void BattleUI::RefreshEnemySoulPointIcon(int count) { ShowFirst(EnemySoulPointIcons, count); }

void BattleUI::RefreshMySoulChargeInfo(int soul_charge_count) {
  if (MySoulPointChargeInfo->active()) ShowFirst(MySoulPointChargeOn, soul_charge_count);
}
void BattleUI::RefreshEnemySoulChargeInfo(int soul_charge_count) {
  if (!EnemySoulChargeInfo->active()) return;
  SetText(EnemySoulChargeInfoText, FractionText(soul_charge_count, static_cast<int>(EnemySoulChargeIcons.size())));
  ShowFirst(EnemySoulChargeIcons, soul_charge_count);
}

void BattleUI::ShowRecvSoulPointEffect() {
  if (!RecvSoulPointEffect) return;
  // If the effect is still visible, this starts it again.
  RecvSoulPointEffect->SetObjectActive(false);
  RecvSoulPointEffect->SetObjectActive(true);
}

// ---- life ----

// The widgets and values of one player's life bar.
struct BattleUI::LifeBar {
  Ref<Picture> life;
  Ref<Picture> lost;  // a second bar behind `life`; it shrinks more slowly, so that players see how much life was lost
  Ref<Label> text;
  int& value;
  Ref<Motion>& motion;
  Ref<RunningRoutine>& number_animation;
};
BattleUI::LifeBar BattleUI::MyLifeBar() {
  return {.life = MyEnergyGauge,
      .lost = MyEnergyGauge_Effect,
      .text = MyEnergyText,
      .value = PrevMyEnergyValue,
      .motion = MyEnergyUpdateSequence,
      .number_animation = my_life_animation_};
}
BattleUI::LifeBar BattleUI::EnemyLifeBar() {
  return {.life = EnemyEnergyGauge,
      .lost = EnemyEnergyGauge_Effect,
      .text = EnemyEnergyText,
      .value = PrevEnemyEnergyValue,
      .motion = EnemyEnergyUpdateSequence,
      .number_animation = enemy_life_animation_};
}

static void ShowPlayer(const Ref<Picture>& picture, int avatar) {
  if (picture && ShowAvatar(*picture, avatar, AvatarPictureKind::Panel)) picture->SetObjectActive(true);
}

void BattleUI::SetLife(const LifeBar& bar, int life, int max_life) {
  constexpr float Time = 1;
  if (bar.motion) bar.motion->Kill();  // its end would show the old life again
  for (const Ref<Picture>& part : {bar.life, bar.lost})
    Motion::To(*part, &Picture::fill, FilledFraction(life, max_life), Time);
  if (bar.number_animation) bar.number_animation->Stop();
  bar.text->text = FractionText(life, max_life);  // AnimateNumber does nothing if the life is still the same
  bar.number_animation = StartRoutine(AnimateNumber(bar.text, bar.value, life, max_life));
  bar.value = life;
}

void BattleUI::InitializeMyUserInfo(
    int avatar_id, const std::string& /*nickname*/, int /*level*/, int energy, int max_energy) {
  if (max_energy <= 0) return;
  if (!IsInitializeMyUserInfo) ShowPlayer(MyAvatarImage, avatar_id);
  IsInitializeMyUserInfo = true;
  SetLife(MyLifeBar(), energy, max_energy);
}

void BattleUI::InitializeEnemyUserInfo(
    int avatar_id, const std::string& nickname, int level, int energy, int max_energy) {
  if (max_energy <= 0) return;
  if (!IsInitializeEnemyUserInfo) {
    IsInitializeEnemyUserInfo = true;
    EnemyUserInfo->SetActive(true);
    ShowPlayer(EnemyAvatarImage, avatar_id);
    EnemyNickNameText->text = nickname;
    if (level > 0) {
      const auto row = TBL::NOLLOLEVELDATA_TABLE::FindById(level);
      if (row && EnemyLevelIcon) EnemyLevelIcon->sprite = row->ImagePath;
      SetText(EnemyLevelText, ToText(level));
    }
  }
  SetLife(EnemyLifeBar(), energy, max_energy);
}

int BattleUI::ReduceLife(const LifeBar& bar, int damage, int max_life) {
  constexpr float Time = 0.5f;
  if (max_life <= 0) return -1;
  if (bar.motion) bar.motion->Complete();
  const int remaining = std::max(ClampedDifference(bar.value, damage), 0);
  if (remaining == bar.value) return -1;
  const float fill = FilledFraction(remaining, max_life);
  bar.life->fill = fill;
  if (bar.number_animation) bar.number_animation->Stop();
  bar.number_animation = StartRoutine(AnimateNumber(bar.text, bar.value, remaining, max_life));
  Motion& motion = Motion::To(*bar.lost, &Picture::fill, fill, Time);
  motion.OnComplete = {this, [bar, remaining, max_life] {
    if (bar.number_animation) bar.number_animation->Stop();
    bar.text->text = FractionText(remaining, max_life);
    bar.value = remaining;
  }};
  bar.motion = &motion;
  return remaining;
}

void BattleUI::UpdateMyEnergy(int change_energy, int max_energy) {
  const bool lost_all = ReduceLife(MyLifeBar(), change_energy, max_energy) == 0;
  if (!lost_all || !User().UserGameOptionInfo.Game_ScreenShake) return;
  Battle().PlayCameraShake(ShakeModeType::RoundDefeat);
  engine::Device::Vibrate();
}
void BattleUI::UpdateEnemyEnergy(int change_energy, int max_energy) {
  ReduceLife(EnemyLifeBar(), change_energy, max_energy);
}

// ---- the maze's boss ----

void BattleUI::InitializeBossInfo(int boss_monster_id, int boss_monster_grade, int boss_monster_level) {
  if (!BattleManager::IsMaze() || BattleManager::IsTutorial() || !BossInfoWindow) return;
  BossInfoWindow->SetActive(true);
  if (const auto theme = TBL::ThemeOfMaze(Network().BattleMapID)) BossImage->sprite = theme->BossImageHud;
  const auto boss = TBL::MONSTERDATA_TABLE::FindById(boss_monster_id);
  BossName->text = boss ? TBL::Text(boss->MonsterName, "????") : "????";
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(boss_monster_id, boss_monster_grade));
  const auto level = boss_monster_level > 1
                         ? TBL::CHARACTERLEVELDATA_TABLE::FindById(TBL::LevelKey(boss_monster_id, boss_monster_level))
                         : nullptr;
  const int health = (grade ? grade->MaxHP : 0) + (level ? level->MaxHP : 0);
  BossHPGauge->InitializeGauge(health);
  Battle().SetBossMonsterInfo(health);
}

Ref<StepGauge> BattleUI::VisibleBossGauge() const {
  return BattleManager::IsMaze() && !BattleManager::IsTutorial() && IsVisible(BossInfoWindow) ? BossHPGauge : nullptr;
}
void BattleUI::RefreshBossHP(int change_energy) {
  if (const auto gauge = VisibleBossGauge()) gauge->RefreshGauge(change_energy);
}
void BattleUI::PlayBossGaugeEffect() {
  if (const auto gauge = VisibleBossGauge()) gauge->PlayGaugeEffect();
}
void BattleUI::SetBossMonsterDie() {
  if (const auto gauge = VisibleBossGauge()) gauge->SetCharacterDieProcess();
}

// ---- how many units may be placed ----

void BattleUI::RefreshBattleArrange(bool force_update) {
  constexpr float ShrinkTime = 0.5f, StayTime = 1;  // seconds
  const int placed_count = GetArrangement(),
            allowed_count = BattleManager::IsCoop() ? Battle().CoopModeCharacterBatchCount : Battle().MaxArrangement;
  if (BattleManager::IsCoop()) RefreshCoopModeCharacterBatchInfo(placed_count, allowed_count, Battle().MaxArrangement);
  const bool has_changed = placed_count != PrevArrangeCount || allowed_count != PrevEnableArrangeCount;
  if (!BattleArrangeInfoText || (!force_update && !has_changed)) return;
  if (BattleArrangeDisplaySequence) BattleArrangeDisplaySequence->Complete();
  PrevArrangeCount = placed_count;
  PrevEnableArrangeCount = allowed_count;
  SceneObject& label_object = BattleArrangeInfoText->object();
  BattleArrangeInfoText->text = FractionText(placed_count, allowed_count);
  label_object.scale = Vector3{2, 2, 1};
  label_object.SetActive(true);
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Motion::To(label_object, &SceneObject::scale, FullScale, ShrinkTime)).Append(StayTime);
  sequence.OnComplete = {this, [this] {
    BattleArrangeInfoText->text = "";
    BattleArrangeInfoText->SetObjectActive(false);
  }};
  BattleArrangeDisplaySequence = &sequence;
}

void BattleUI::RefreshCoopModeCharacterBatchInfo(
    int current_arrange_count, int enable_arrange_count, int max_arrange_count) {
  if (!IsVisible(CoopModeCharacterBatchInfo)) return;
  const auto show = [max_arrange_count](const List<Ref<Picture>>& marks, int from, int to) {
    for (int i = 0; i < std::min(static_cast<int>(marks.size()), max_arrange_count); ++i)
      marks[i]->SetObjectActive(i >= from && i < to);
  };
  show(CoopModeCharacterBatch_On, 0, current_arrange_count);
  show(CoopModeCharacterBatch_Enable, current_arrange_count, enable_arrange_count);
  show(CoopModeCharacterBatch_Disable, std::max(current_arrange_count, enable_arrange_count), max_arrange_count);
}

// ---- the record of the damage that units have dealt and taken ----

void BattleUI::InitializeBattleRecordPrefab() {
  if (BattelRoundRecordObject || !BattleEtcLowLayerObject) return;
  BattelRoundRecordObject = PrefabConstData::Make("BattleRoundRecord", *BattleEtcLowLayerObject);
  if (BattelRoundRecordObject) m_BattleRoundRecord = BattelRoundRecordObject->Get<BattleRoundRecord>();
}

bool BattleUI::IsCurrentBattleRoundRecordUI() const { return m_BattleRoundRecord && m_BattleRoundRecord->ShowRecordUI; }

void BattleUI::ShowRecord(bool shown) {
  if (!m_BattleRoundRecord || m_BattleRoundRecord->ShowRecordUI == shown) return;
  m_BattleRoundRecord->SetVisibleRecordUI(shown);
  RecordCall->SetActive(false);
}
void BattleUI::OpenBattleRoundRecordUI() { ShowRecord(true); }
void BattleUI::CloseBattleRoundRecordUI() { ShowRecord(false); }
void BattleUI::ResetBattleRoundRecordGauge() {
  if (IsCurrentBattleRoundRecordUI()) m_BattleRoundRecord->ResetRecordGauge();
}
void BattleUI::OnClickRecordUIToggle() {
  if (m_BattleRoundRecord && !m_BattleRoundRecord->PlayUIMoveEffect) ShowRecord(!m_BattleRoundRecord->ShowRecordUI);
}

// Returns the text key of a hint that says why the player has lost the fight.
static const char* DefeatHint() {
  int more_units = 0, more_stars = 0;  // how many more units and stars the enemies had than the allies
  for (const Ref<BattleCharacter>& unit : Battle().m_listCharacterInfo) {
    const int sign = unit->Enemy ? 1 : -1;
    more_units += sign;
    more_stars += sign * unit->CardGrade;
  }
  return more_units > 0 ? "Battle_LostToMore" : more_stars > 0 ? "Battle_LostToStars" : "Battle_WhyLost";
}

void BattleUI::ShowRecordHint() {
  RecordCallText->text = TBL::Text(DefeatHint());
  RecordCall->SetActive(true);
}
