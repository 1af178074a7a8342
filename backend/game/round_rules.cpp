#include "backend/game/round_rules.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "tables/battle_tables.h"

namespace backend {

// The columns PVE_BattleRound, COOP_BattleRound and PVP_BattleRound are true for hard rounds.
RoundRules RulesOf(BattleZoneType type, int round) {
  const auto row = TBL::BATTLEROUNDRESULTDATA_TABLE::FindById(round);
  if (IsMaze(type))
    return {.is_hard = row->PVE_BattleRound,
        .setup_time = row->PVE_CardSetupTime,
        .life_damage = row->PVE_BaseLifeDamage,
        .damage_per_unit = row->PVE_LifeDamagePerUnit,
        .damage_per_charge = row->PVE_LifeDamagePerSoul,
        .soul_at_start = row->PVE_BaseSoulPoint,
        .soul_per_discarded_card = row->PVE_SoulPointPerCard,
        .soul_per_lost_unit = row->PVE_SoulPointPerPawn,
        .boss_damage_rate = row->PVE_BossLifeDamage};
  if (IsCoop(type))
    return {.is_hard = row->COOP_BattleRound,
        .setup_time = row->COOP_CardSetupTime,
        .life_damage = row->COOP_BaseLifeDamage,
        .damage_per_unit = row->COOP_LifeDamagePerUnit,
        .damage_per_charge = row->COOP_LifeDamagePerSoul,
        .soul_at_start = row->COOP_BaseSoulPoint,
        .soul_per_discarded_card = row->COOP_SoulPointPerCard,
        .soul_per_lost_unit = row->COOP_SoulPointPerPawn,
        .soul_per_monster = row->COOP_SoulPointMonster};
  return {.is_hard = row->PVP_BattleRound,
      .setup_time = row->PVP_CardSetupTime,
      .life_damage = row->PVP_BaseLifeDamage,
      .damage_per_unit = row->PVP_LifeDamagePerUnit,
      .damage_per_charge = row->PVP_LifeDamagePerSoul,
      .soul_at_start = row->PVP_BaseSoulPoint,
      .soul_per_discarded_card = row->PVP_SoulPointPerCard,
      .soul_per_lost_unit = row->PVP_SoulPointPerPawn};
}

int SoulPointsPerGaugeCell(BattleZoneType type) {
  if (IsMaze(type)) return GameConstant("PVE_SG_Value")->IntValue;
  return GameConstant(IsCoop(type) ? "Coop_SG_Value" : "PVP_SG_Value")->IntValue;
}

}  // namespace backend
