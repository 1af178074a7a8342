// Time, rounds, life and souls, as the battle's screen shows them.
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
#include "engine/amount.h"
#include "engine/device.h"
#include "engine/format.h"
#include "net/network_manager.h"
#include "tables/character_tables.h"
#include "tables/mode_tables.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/portrait.h"
#include "ui/share.h"

using engine::ToText;

static constexpr int TickSound = 100008, GaugeCells = 5;
static const Vector3 Full{1, 1, 1}, Gone{0, 0, 1};

static void Write(const Ref<Label>& label, const std::string& text) {
  if (label) label->text = text;
}
static std::string Of(int count, int all) { return engine::Format("{0}/{1}", count, all); }
static void Light(const List<Ref<Picture>>& marks, int count) {
  for (const Ref<Picture>& mark : marks) mark->SetShown(count-- > 0);
}

// ---- time ----

void BattleUI::ShowTimer(bool bShow) {
  IsShowTimer = bShow;
  Timer->SetActive(bShow);
  if (!bShow) return;
  PrevCountDownSecond = 0;
  RefreshTimerGaugeType(TimerGaugeType::Normal);
  TimerEffectIcon->rotation = Vector3();
}

void BattleUI::RefreshTimer(int iTotalTime, float fPassedTime, float fDeltaTime) {
  constexpr float Turn = 90;
  constexpr int LastSeconds = 5;
  if (!IsShowTimer) return;
  const int remaining = iTotalTime - static_cast<int>(fPassedTime);
  const float total = static_cast<float>(iTotalTime),
              fill = iTotalTime > 0 ? std::max((total - fPassedTime) / total, 0.f) : 0,
              width = TimerGauge->object().rectangle()->rect().width;
  TimerGauge->fill = fill;
  const auto ride = [x = width * fill - width / 2](
                        SceneObject& icon) { icon.position = Vector3{x, icon.position->y, icon.position->z}; };
  ride(CurrentTimerGaugeType == TimerGaugeType::Normal ? *TimeNormalIcon : *TimeWarningIcon);
  ride(*TimerEffectIcon);
  ride(TimeIconText->object());
  TimerEffectIcon->rotation = *TimerEffectIcon->rotation + Vector3{0, 0, fDeltaTime * Turn};
  TimeIconText->text = ToText(remaining);
  if (remaining < 1 || remaining > LastSeconds || remaining == PrevCountDownSecond) return;
  PrevCountDownSecond = remaining;
  Sounds().PlaySound(TickSound);
}

void BattleUI::RefreshTimerGaugeType(TimerGaugeType eType) {
  CurrentTimerGaugeType = eType;
  const bool warns = eType == TimerGaugeType::Warning;
  TimerGauge->color = warns ? Color{0.99f, 0.33f, 0.25f} : Color{0.18f, 0.99f, 1};
  TimeNormalIcon->SetActive(!warns);
  TimeWarningIcon->SetActive(warns);
}

void BattleUI::RefreshBattleTimeText(int iBattleTimeSeconds) {
  BattleTimeText->SetShown(true);
  if (std::exchange(PrevBattleTime, iBattleTimeSeconds) != iBattleTimeSeconds)
    BattleTimeText->text = engine::Format("{0:D2}", iBattleTimeSeconds);
}

// ---- rounds ----

static std::string IconOf(BattleRoundType type) { return engine::Format("ImageResource/Load/Top_icon_{0}", type); }

void BattleUI::RefreshRoundTypeIcon(BattleRoundType eRoundType) {
  CurrentRoundTypeIcon->SetShown(true);
  CurrentRoundTypeIcon->sprite = IconOf(eRoundType);
}

void BattleUI::RefreshRoundInfo(int CurRound, BattleRoundType CurRoundType, int MaxRound, bool ShowRoundTypeIcon) {
  const bool boss = CurRoundType == BattleRoundType::Boss;
  HardRoundImage->SetShown(boss);
  RoundText->text = ToText(CurRound);
  RoundText->color = boss ? Color{1, 0, 0} : Color{0.3f, 0.8f, 1};
  if (ShowRoundTypeIcon)
    RefreshRoundTypeIcon(CurRoundType);
  else
    CurrentRoundTypeIcon->SetShown(false);
  for (const Ref<Picture>& icon : NextRoundTypeImages) {
    const int round = CurRound = Sum(CurRound, 1);
    const auto row = TBL::BATTLEROUNDRESULTDATA_TABLE::FindById(round);
    const bool shown = ShowRoundTypeIcon && (round == MaxRound || (round < MaxRound && row));
    icon->SetShown(shown);
    if (!shown) continue;
    const bool hard = row && (BattleManager::IsMaze() ? row->PVE_BattleRound : row->PVP_BattleRound);
    icon->sprite = IconOf(round == MaxRound ? BattleRoundType::Boss
                          : hard            ? BattleRoundType::Hard
                                            : BattleRoundType::Normal);
  }
}

void BattleUI::ShowPVEBossRoundInfo(bool bVisible, int iBossRound) {
  PVE_BossRoundInfo->SetShown(bVisible);
  if (bVisible) PVE_BossRoundInfo->object().GetInChildren<Label>()->text = ToText(iBossRound);
}

// ---- counting ----

// Counts a label up or down in about a second. With `all`, it shows "number/all".
Routine BattleUI::Count(Ref<Label> label, int from, int to, int all) {
  for (float t = from == to ? 1 : 0; t < 1;) {
    t += engine::Clock::delta;
    const int now = engine::Mix(from, to, t);
    label->text = all > 0 ? Of(now, all) : ToText(now);
    co_await NextFrame{};
  }
}

void BattleUI::ShowRoundReward(bool bVisible) { RoundReward->SetShown(bVisible); }
void BattleUI::RefreshRoundReward_Gold(int iGold) { RoundReward_GoldText->text = ToText(std::max(iGold, 0)); }

void BattleUI::GoldActon(int addGold) {
  const int before = std::exchange(PrevRoundReward_Gold, std::max(Sum(PrevRoundReward_Gold, addGold), 0));
  if (counting_gold_) counting_gold_->Stop();
  RefreshRoundReward_Gold(PrevRoundReward_Gold);
  counting_gold_ = StartRoutine(Count(RoundReward_GoldText, before, PrevRoundReward_Gold, 0));
}

// ---- souls ----

static int CellSize() {
  const int size = Battle().SPGaugePoint;
  return size > 0 ? size : 72;
}
static int Cells(int souls) { return std::clamp(souls / CellSize(), 0, GaugeCells); }

// Shows the number of full gauge cells after a gift: it appears large and shrinks away.
static Motion& Pop(Label& label, int number) {
  constexpr float Large = 4, Time = 0.5f;
  Motion& motion = Motion::To(label.object(), &SceneObject::scale, Gone, Time);
  motion.OnStarted = {&label, [&label, number] {
    label.text = ToText(number);
    label.object().scale = Vector3{Large, Large, 1};
  }};
  motion.OnComplete = {&label, [&label] { label.text = ""; }};
  return motion;
}

void BattleUI::RefreshMySoulPoint(int SoulPoint, bool IsRecvFromUser) {
  constexpr float Time = 0.25f;
  if (!MySoulPointGauge) return;
  if (MySoulGaugeSequence) MySoulGaugeSequence->Complete();
  const int all = GaugeCells * CellSize(), value = std::clamp(SoulPoint, 0, all), cells = Cells(value);
  const int before = std::exchange(PrevMySoulPointValue, value);
  const bool falls = before > 0 && value < before;
  const Action<> light{this, [this, cells] {
    Light(MySoulPointGaugeOn, cells);
    Light(CardCreateGaugeOn, cells);
  }};
  Motion& motion = Motion::To(*MySoulPointGauge, &Picture::fill, Share(value, all), Time);
  if (falls) light();
  motion.OnComplete = {this, [this, cells, falls, IsRecvFromUser, light] {
    if (IsRecvFromUser && MySoulPointChangeEffectText) Pop(*MySoulPointChangeEffectText, cells);
    Write(MySoulPointInfoText, Of(cells, GaugeCells));
    if (!falls) light();
  }};
  MySoulGaugeSequence = &motion;
}

void BattleUI::RefreshEnemySoulPoint(int SoulPoint, bool IsRecvFromUser) {
  const Action<> show{this, [this, cells = Cells(SoulPoint)] {
    Write(EnemySoulPointInfoText, Of(cells, GaugeCells));
    RefreshEnemySoulPointIcon(cells);
  }};
  if (!IsRecvFromUser || !EnemySoulPointChangeEffectText) return show();
  Pop(*EnemySoulPointChangeEffectText, Cells(SoulPoint)).AlsoOnComplete(show);
}

void BattleUI::RefreshEnemySoulPointIcon(int Count) { Light(EnemySoulPointIcons, Count); }

void BattleUI::RefreshMySoulChargeInfo(int SoulChargeCount) {
  if (MySoulPointChargeInfo->active()) Light(MySoulPointChargeOn, SoulChargeCount);
}
void BattleUI::RefreshEnemySoulChargeInfo(int SoulChargeCount) {
  if (!EnemySoulChargeInfo->active()) return;
  Write(EnemySoulChargeInfoText, Of(SoulChargeCount, static_cast<int>(EnemySoulChargeIcons.size())));
  Light(EnemySoulChargeIcons, SoulChargeCount);
}

void BattleUI::ShowRecvSoulPointEffect() {
  if (!RecvSoulPointEffect) return;
  RecvSoulPointEffect->SetShown(false);
  RecvSoulPointEffect->SetShown(true);
}

// ---- life ----

// One side's life bar: `front` shows what is left, `behind` what was lost recently.
struct BattleUI::Life {
  Ref<Picture> front, behind;
  Ref<Label> text;
  int& value;
  Ref<Motion>& sequence;
  Ref<Running>& counting;
};
BattleUI::Life BattleUI::MyLife() {
  return {MyEnergyGauge, MyEnergyGauge_Effect, MyEnergyText, PrevMyEnergyValue, MyEnergyUpdateSequence, counting_mine_};
}
BattleUI::Life BattleUI::EnemyLife() {
  return {EnemyEnergyGauge, EnemyEnergyGauge_Effect, EnemyEnergyText, PrevEnemyEnergyValue, EnemyEnergyUpdateSequence,
      counting_enemy_};
}

static void ShowPlayer(const Ref<Picture>& picture, int avatar) {
  if (picture && ShowAvatar(*picture, avatar, AvatarLook::Panel)) picture->SetShown(true);
}

void BattleUI::FillLife(const Life& life, int energy, int most) {
  constexpr float Time = 1;
  for (const Ref<Picture>& bar : {life.front, life.behind}) Motion::To(*bar, &Picture::fill, Share(energy, most), Time);
  if (life.counting) life.counting->Stop();
  life.text->text = Of(energy, most);
  life.counting = StartRoutine(Count(life.text, life.value, energy, most));
  life.value = energy;
}

void BattleUI::InitializeMyUserInfo(int AvatarID, const std::string&, int, int iEnergy, int iMaxEnergy) {
  if (iMaxEnergy <= 0) return;
  if (!std::exchange(IsInitializeMyUserInfo, true)) ShowPlayer(MyAvatarImage, AvatarID);
  FillLife(MyLife(), iEnergy, iMaxEnergy);
}

void BattleUI::InitializeEnemyUserInfo(
    int AvatarID, const std::string& NickName, int iLevel, int iEnergy, int iMaxEnergy) {
  if (iMaxEnergy <= 0) return;
  if (!std::exchange(IsInitializeEnemyUserInfo, true)) {
    EnemyUserInfo->SetActive(true);
    ShowPlayer(EnemyAvatarImage, AvatarID);
    EnemyNickNameText->text = NickName;
    if (iLevel > 0) {
      const auto level = TBL::NOLLOLEVELDATA_TABLE::FindById(iLevel);
      if (level && EnemyLevelIcon) EnemyLevelIcon->sprite = level->ImagePath;
      Write(EnemyLevelText, ToText(iLevel));
    }
  }
  FillLife(EnemyLife(), iEnergy, iMaxEnergy);
}

int BattleUI::LoseLife(const Life& life, int lost, int most) {
  constexpr float Time = 0.5f;
  if (most <= 0) return -1;
  if (life.sequence) life.sequence->Complete();
  const int left = std::max(Sum(life.value, -std::int64_t{lost}), 0);
  if (left == life.value) return -1;
  const float fill = Share(left, most);
  life.front->fill = fill;
  if (life.counting) life.counting->Stop();
  life.counting = StartRoutine(Count(life.text, life.value, left, most));
  Motion& motion = Motion::To(*life.behind, &Picture::fill, fill, Time);
  motion.OnComplete = {this, [life, left, most] {
    if (life.counting) life.counting->Stop();
    life.text->text = Of(left, most);
    life.value = left;
  }};
  life.sequence = &motion;
  return left;
}

void BattleUI::UpdateMyEnergy(int ChangeEnergy, int MaxEnergy) {
  const bool lost_all = LoseLife(MyLife(), ChangeEnergy, MaxEnergy) == 0;
  if (!lost_all || !User().UserGameOptionInfo.Game_ScreenShake) return;
  Battle().PlayCameraShake(ShakeModeType::RoundDefeat);
  engine::Device::Vibrate();
}
void BattleUI::UpdateEnemyEnergy(int ChangeEnergy, int MaxEnergy) { LoseLife(EnemyLife(), ChangeEnergy, MaxEnergy); }

// ---- the maze's boss ----

void BattleUI::InitializeBossInfo(int BossMonsterID, int BossMonsterGrade, int BossMonsterLevel) {
  if (!BattleManager::IsMaze() || BattleManager::IsTutorial() || !BossInfoWindow) return;
  BossInfoWindow->SetActive(true);
  const int theme_id = Network().BattleMapID / 100 * 100;
  if (const auto theme = TBL::MAZETHEMEDATA_TABLE::FindById(theme_id)) BossImage->sprite = theme->BossImageHud;
  const auto boss = TBL::MONSTERDATA_TABLE::FindById(BossMonsterID);
  BossName->text = boss ? TBL::Text(boss->MonsterName, "????") : "????";
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(TBL::GradeKey(BossMonsterID, BossMonsterGrade));
  const auto level = BossMonsterLevel > 1
                         ? TBL::CHARACTERLEVELDATA_TABLE::FindById(TBL::LevelKey(BossMonsterID, BossMonsterLevel))
                         : nullptr;
  const int health = (grade ? grade->MaxHP : 0) + (level ? level->MaxHP : 0);
  BossHPGauge->InitializeGauge(health);
  Battle().SetBossMonsterInfo(health);
}

Ref<StepGauge> BattleUI::ShownBossGauge() const {
  return BattleManager::IsMaze() && !BattleManager::IsTutorial() && Shows(BossInfoWindow) ? BossHPGauge : nullptr;
}
void BattleUI::RefreshBossHP(int ChangeEnergy) {
  if (const auto gauge = ShownBossGauge()) gauge->RefreshGauge(ChangeEnergy);
}
void BattleUI::PlayBossGaugeEffect() {
  if (const auto gauge = ShownBossGauge()) gauge->PlayGaugeEffect();
}
void BattleUI::SetBossMonsterDie() {
  if (const auto gauge = ShownBossGauge()) gauge->SetCharacterDieProcess();
}

// ---- how many units may be placed ----

void BattleUI::RefreshBattleArrange(bool ForceUpdate) {
  constexpr float Time = 0.5f, Rest = 1;
  const int placed = GetArrangement(),
            allowed = BattleManager::IsCoop() ? Battle().CoopModeCharacterBatchCount : Battle().MaxArrangement;
  if (BattleManager::IsCoop()) RefreshCoopModeCharacterBatchInfo(placed, allowed, Battle().MaxArrangement);
  if (!BattleArrangeInfoText || (!ForceUpdate && placed == PrevArrangeCount && allowed == PrevEnableArrangeCount))
    return;
  if (BattleArrangeDisplaySequence) BattleArrangeDisplaySequence->Complete();
  PrevArrangeCount = placed;
  PrevEnableArrangeCount = allowed;
  SceneObject& shown = BattleArrangeInfoText->object();
  BattleArrangeInfoText->text = Of(placed, allowed);
  shown.scale = Vector3{2, 2, 1};
  shown.SetActive(true);
  Motion& sequence = Motion::Sequence(this);
  sequence.Append(Motion::To(shown, &SceneObject::scale, Full, Time)).Append(Rest);
  sequence.OnComplete = {this, [this] {
    BattleArrangeInfoText->text = "";
    BattleArrangeInfoText->SetShown(false);
  }};
  BattleArrangeDisplaySequence = &sequence;
}

void BattleUI::RefreshCoopModeCharacterBatchInfo(int CurArrangeCount, int EnableArrangeCount, int MaxArrangeCount) {
  if (!Shows(CoopModeCharacterBatchInfo)) return;
  const auto show = [MaxArrangeCount](const List<Ref<Picture>>& marks, int from, int to) {
    for (int i = 0; i < std::min(static_cast<int>(marks.size()), MaxArrangeCount); ++i)
      marks[i]->SetShown(i >= from && i < to);
  };
  show(CoopModeCharacterBatch_On, 0, CurArrangeCount);
  show(CoopModeCharacterBatch_Enable, CurArrangeCount, EnableArrangeCount);
  show(CoopModeCharacterBatch_Disable, std::max(CurArrangeCount, EnableArrangeCount), MaxArrangeCount);
}

// ---- damage of the round ----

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

// An obvious reason for a lost fight: fewer units or fewer stars. Otherwise the text refers to the record.
static const char* WhyLost() {
  int more = 0, stars = 0;
  for (const Ref<BattleCharacter>& unit : Battle().m_listCharacterInfo) {
    const int side = unit->Enemy ? 1 : -1;
    more += side;
    stars += side * unit->CardGrade;
  }
  return more > 0 ? "Battle_LostToMore" : stars > 0 ? "Battle_LostToStars" : "Battle_WhyLost";
}

void BattleUI::CallForRecord() {
  RecordCallText->text = TBL::Text(WhyLost());
  RecordCall->SetActive(true);
}
