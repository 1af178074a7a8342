#pragma once
#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "battle/battle_character.h"
#include "battle/grid_manager.h"
#include "battle_view/battle_manager.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "tests/support.h"

// A fixture for tests of fights without graphics and without a server. The board has 5 columns and 8 rows.
struct Units : testing::Test {
  static constexpr float Step = 0.1f;  // seconds
  static inline int last_buff_id = 990000;

  void SetUp() override {
    if (TBL::BUFFDATA_TABLE::RowsRef().empty()) ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    engine::Scenes::Load("scene_empty");
    Network().SetBattleZoneType(BattleZoneType::PVE);
    GridManager::Instance().InitializeMapData(1, false);
    Battle().m_bEnablePVEAIProcess = true;
  }

  static BattleCharacter& AddUnit(int cell, bool enemy = false) {
    auto& units = Battle().m_listCharacterInfo;
    auto& unit = engine::Scenes::Active().AddChild("unit").Add<BattleCharacter>();
    unit.CharacterID = static_cast<int>(units.size()) + 1;
    unit.Enemy = enemy;
    unit.AddOriginStat(CharacterStat::MaxHP, 1000);
    unit.AddOriginStat(CharacterStat::MoveSpeed, 1);
    unit.RefreshCharacterHP(1000, 1000, 0, false);
    unit.RefreshCharacterSP(0, 100);
    unit.SetPosition(cell);
    unit.InitBattleData = true;
    units.push_back(&unit);
    unit.SetActivePVEAIProcess(true, 0, 0, 0, 1);
    // This unit has no card, so SetActivePVEAIProcess has not initialized its jumps and drags.
    unit.m_pkBattleAIProcess.m_BattleJumpMoveInfo.InitialzeInfo(&unit);
    unit.m_pkBattleAIProcess.m_BattleDragMoveInfo.InitialzeInfo(&unit);
    return unit;
  }

  // Adds a buff to the table and returns its id. The buff refers to the action 7 and the buff 8. If a test needs these,
  // it must add them to their tables.
  static int AddBuffRow(E_BUFFTYPE type, float value, float seconds = 0, E_REITERATIONTYPE merge_rule = {},
      bool repeats_every_second = false) {
    TBL::BUFFDATA_TABLE::LoadFromJson(fmt::format(
        R"([{{"ID": {}, "BuffType": {}, "ApplyValue": {}, "ValueType": 1, "DurationTime": {}, "ReiterationType": {},
             "ReiterationLimitCount": 1, "ActionType": {}, "DotActionTime": 1, "ApplyActionList": [7],
             "TargetBuffList": [8]}}])",
        ++last_buff_id, static_cast<int>(type), value, seconds, static_cast<int>(merge_rule),
        repeats_every_second ? 2 : 1));
    return last_buff_id;
  }
  static int GiveBuff(BattleCharacter& unit, int buff_id) {
    unit.TakeBuff(buff_id, 0, true);
    return buff_id;
  }
  static void RunBuffs(BattleCharacter& unit, float seconds) {
    for (float time = 0; time < seconds - Step / 2; time += Step) unit.ProcessApplyBuff(Step);
  }
  static void Hit(BattleCharacter& unit, int damage) {
    unit.SetTakeDamage(damage, nullptr, false, CharacterDamageType::None, BattleCharacter::UnchangedSP, false);
  }
  static int CountBlockedCells(const BattleCharacter& unit) {  // cells that the unit occupies or has reserved
    return static_cast<int>(std::ranges::count_if(GridManager::Instance().MapTileNodes, [&](const Node& cell) {
      return cell.iLocatedCharacterID == unit.CharacterID || cell.iMoveReservationCharacterID == unit.CharacterID;
    }));
  }
};
