#include "battle/battle_referee.h"

#include <algorithm>

#include "battle/battle_character.h"
#include "battle/fight_report.h"
#include "battle/grid_manager.h"
#include "battle/object_pool_manager.h"
#include "engine/scenes.h"
#include "tables/card_tables.h"

COMPONENT(BattleReferee, Fight) {}

using namespace NetworkVeltrane;

// The referee shows nothing, so the units of all cards can come from the same template and the same pool.
void BattleReferee::FillPools(const List<int>& cards) {
  auto unit_template = std::make_shared<engine::Asset>();
  unit_template->path = "Unit";
  unit_template->bytes = R"({"name": "Unit", "components": {"BattleCharacter": {}}})";
  ObjectPoolManager& pools = ObjectPoolManager::Instance();
  const Ref<ObjListPool> pool = &pools.CreatePool(std::move(unit_template), false);
  // The keys of this map are card ids without the last three digits.
  for (const int card : cards) pools.DicCharacterPool[card / 1000] = pool;
}

void BattleReferee::FillPools(const S2C_Battle_Zone_Create_Character& units) {
  List<int> cards;
  for (const auto* unit : units.CreateCharacterInfos()) cards.push_back(unit->CharacterCard()->BattleCard()->CardID());
  FillPools(cards);
}

BattleReferee& BattleReferee::Prepare(
    const S2C_Battle_Zone_Create_Character& units, int map, float time_limit, const std::map<int, Owner>& owners) {
  engine::Scenes::Load("scene_empty");
  auto& referee = engine::Scenes::Active().AddChild("Referee").Add<BattleReferee>();
  GridManager::Instance().InitializeMapData(map, false);
  FillPools(units);
  referee.m_bEnablePVEAIProcess = true;
  for (const int side : {RedSide, BlueSide}) {
    BattleUserInfo& user = *referee.m_BattleUserInfo.emplace_back(std::make_shared<BattleUserInfo>());
    user.UAID = side;
  }
  // Some masteries weaken monsters. Fight looks for them only in the red side's MasterySkills. In co-op, both players
  // are on the red side, so this list must contain the masteries of both.
  List<int>& all_masteries = referee.m_BattleUserInfo[RedSide]->MasterySkills;
  for (const auto& [uaid, owner] : owners) {
    const auto user = std::make_shared<BattleUserInfo>();
    user->UAID = RedSide;
    user->MasterySkills = owner.masteries;
    for (const int unit : owner.units) referee.owners_[unit] = user;
    all_masteries.insert(all_masteries.end(), owner.masteries.begin(), owner.masteries.end());
  }
  referee.CountGenders(units);
  for (const auto* unit : units.CreateCharacterInfos()) referee.AddUnit(*unit);
  referee.ShowAllUnits([](BattleCharacter&) {});  // monsters are created inactive; this activates them
  referee.BattleRoundLimitTime = time_limit;
  return referee;
}

BattleResultType BattleReferee::Decide() {
  OnReport = {this, [this](const Packet& event) { events.push_back(event); }};
  is_running_ = true;
  const int last_step = static_cast<int>(BattleRoundLimitTime / engine::Clock::FixedStep) + 1;
  // Each frame calls OnFixedStep, which continues the fight, and sets `result_` when the fight is over.
  for (int step = 0; result_ == BattleResultType::None && step <= last_step; ++step)
    engine::RunFrame(engine::Clock::FixedStep);
  // If there is no result even at the time limit, an error has occurred. The fight then counts as a draw.
  const bool has_failed = result_ == BattleResultType::None;
  return has_failed ? BattleResultType::Draw : result_;
}

void BattleReferee::OnFixedStep() {
  if (!is_running_) return;
  result_ = ProcessFight(engine::Clock::delta);
  is_running_ = result_ == BattleResultType::None;
  fBattlePlayTime += engine::Clock::delta;
}

Shared<BattleUserInfo> BattleReferee::GetMasteryOwner(const BattleCharacter& unit) const {
  const auto owner = owners_.find(unit.CharacterID);
  if (owner != owners_.end()) return owner->second;
  return m_BattleUserInfo[unit.Enemy ? BlueSide : RedSide];
}

// Counts the men and women of both sides. Some buffs depend on these numbers, so they are set before the units enter.
void BattleReferee::CountGenders(const S2C_Battle_Zone_Create_Character& units) {
  int counts[2][3] = {};  // for each side: the numbers of units without a gender, of men, and of women
  for (const auto* unit : units.CreateCharacterInfos())
    if (const auto card = TBL::CARDDATA_TABLE::FindById(unit->CharacterCard()->BattleCard()->CardID()))
      ++counts[unit->UAID() != RedSide][std::clamp(card->Gender, 0, 2)];
  SetBattleZoneCharacterGenderInfo(counts[0][1], counts[0][2], counts[1][1], counts[1][2]);
}

void BattleReferee::CharacterDie(int character_id, int cell_index, bool is_suicide_bombing, int soul_point, int uaid) {
  Report<S2C_Battle_Zone_Character_Die>({.CharID = character_id,
      .PositionIndex = cell_index,
      .SuicideBombing = is_suicide_bombing,
      .SoulPoint = soul_point,
      .UAID = uaid});
  Fight::CharacterDie(character_id, cell_index, is_suicide_bombing, soul_point, uaid);
}
