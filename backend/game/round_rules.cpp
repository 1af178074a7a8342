#include "backend/game/round_rules.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "tables/battle_tables.h"

namespace backend {

// The columns PVE_BattleRound, COOP_BattleRound and PVP_BattleRound are true for hard rounds.
RoundRules RulesOf(BattleZoneType type, int round) {
  const auto row = TBL::BATTLEROUNDRESULTDATA_TABLE::FindById(round);
  if (IsMaze(type))
    return {/*is_hard=*/row->PVE_BattleRound, row->PVE_CardSetupTime, row->PVE_BaseLifeDamage,
        row->PVE_LifeDamagePerUnit, row->PVE_LifeDamagePerSoul, row->PVE_BaseSoulPoint, row->PVE_SoulPointPerCard,
        row->PVE_SoulPointPerPawn, 0, row->PVE_BossLifeDamage};
  if (IsCoop(type))
    return {/*is_hard=*/row->COOP_BattleRound, row->COOP_CardSetupTime, row->COOP_BaseLifeDamage,
        row->COOP_LifeDamagePerUnit, row->COOP_LifeDamagePerSoul, row->COOP_BaseSoulPoint, row->COOP_SoulPointPerCard,
        row->COOP_SoulPointPerPawn, row->COOP_SoulPointMonster, 0};
  return {/*is_hard=*/row->PVP_BattleRound, row->PVP_CardSetupTime, row->PVP_BaseLifeDamage, row->PVP_LifeDamagePerUnit,
      row->PVP_LifeDamagePerSoul, row->PVP_BaseSoulPoint, row->PVP_SoulPointPerCard, row->PVP_SoulPointPerPawn, 0, 0};
}

int SoulPointsPerGaugeCell(BattleZoneType type) {
  if (IsMaze(type)) return GameConstant("PVE_SG_Value")->IntValue;
  return GameConstant(IsCoop(type) ? "Coop_SG_Value" : "PVP_SG_Value")->IntValue;
}

}  // namespace backend
