#include "battle/battle_user_info.h"
#include "tables/progress_tables.h"
#include "tests/battle/units.h"

using enum E_BUFFTYPE;
using enum E_REITERATIONTYPE;

TEST_F(Units, ArmourAndShieldReduceDamage) {
  const struct {
    float armour;
    int shield, damage, expected_hp, expected_shield;
    int expected_sp;  // units gain a skill point (SP) for every 20 points of damage that they take
  } cases[] = {
      {0, 30, 50, 980, 0, 3},
      {0, 30, 0, 1000, 30, 0},
      {0, 30, 30, 1000, 0, 2},
      {50, 0, 300, 800, 0, 10},
      {-100, 0, 100, 900, 0, 5},  // the unchanged damage, since the formula would divide by 100 + armour = 0
      {-150, 0, 100, 900, 0, 5},
      {0, 0, 250, 750, 0, 13},
  };
  for (const auto& [armour, shield, damage, expected_hp, expected_shield, expected_sp] : cases) {
    BattleCharacter& unit = AddUnit(0);
    unit.AddOriginStat(CharacterStat::Amor, armour);
    unit.RefreshCharacterHP(1000, 1000, shield, false);
    Hit(unit, damage);
    EXPECT_EQ(std::tuple(unit.HP, unit.ShieldHP, unit.SP), std::tuple(expected_hp, expected_shield, expected_sp))
        << "armour " << armour << ", damage " << damage;
  }
}

TEST_F(Units, BossMonsterHPFollowsTheHealthOfTheBoss) {
  BattleCharacter& boss = AddUnit(37, true);
  boss.BossMonster = true;
  Battle().SetBossMonsterInfo(boss.HP);
  boss.SetShield(30);
  Hit(boss, 50);
  EXPECT_EQ(std::pair(boss.HP, Battle().BossMonsterHP), std::pair(980, 980));
  boss.SetTakeHP(CharacterHealType::Skill, 100, &boss, 0, 0);
  EXPECT_EQ(std::pair(boss.HP, Battle().BossMonsterHP), std::pair(1000, 1000));
}

TEST_F(Units, TheReiterationTypeDecidesHowBuffsOfTheSameTypeMerge) {
  const struct {
    E_REITERATIONTYPE merge_rule;
    size_t buff_count;             // buffs that the unit has at the end
    float attack;                  // the unit's attack damage at the end
    float value, seconds;          // value and duration of the first buff
    size_t actions, target_buffs;  // number of the first buff's actions and target buffs
  } cases[] = {
      {None, 3, 50, 10, 5, 1, 1},
      {Exchange, 1, 20, 20, 5, 1, 1},
      // Since AddBuffRow sets ReiterationLimitCount to 1, the second buff adds its 20, but the third adds nothing.
      {CountReiteration, 1, 30, 30, 5, 1, 1},
      {TimeReiteration, 1, 10, 10, 11, 1, 1},
      {OneApply, 1, 10, 10, 5, 1, 1},
      {OnlyAddAction, 1, 10, 10, 5, 3, 1},
      {OnlyAddTargetBuff, 1, 10, 10, 5, 1, 3},
  };
  for (const auto& [merge_rule, buff_count, attack, value, seconds, actions, target_buffs] : cases) {
    BattleCharacter& unit = AddUnit(0);
    const int first = GiveBuff(unit, AddBuffRow(AttackDamageUp, 10, 5, merge_rule));
    const int other = GiveBuff(unit, AddBuffRow(AttackDamageUp, 20, 3, merge_rule));
    GiveBuff(unit, other);
    ASSERT_EQ(unit.m_ApplyBuffList.size(), buff_count);
    EXPECT_EQ(unit.GetCharacterStatValue(CharacterStat::AttackDamage), attack);
    const ApplyBuffInfo& kept = *unit.m_ApplyBuffList.front();
    EXPECT_EQ(std::tuple(kept.m_iBuffID, kept.m_fApplyValue, kept.m_fDurationTime), std::tuple(first, value, seconds));
    EXPECT_EQ(std::pair(kept.m_ApplyActionList.size(), kept.m_TargetBuffList.size()), std::pair(actions, target_buffs));
    for (const int id : {first, other, other}) unit.TakeBuff(id, 0, false);
    EXPECT_EQ(unit.GetCharacterStatValue(CharacterStat::AttackDamage), 0) << "after all buffs were removed";
  }
}

TEST_F(Units, EachBuffExpiresAfterItsOwnDuration) {
  BattleCharacter& unit = AddUnit(0);
  const int id = GiveBuff(unit, AddBuffRow(AttackDamageUp, 10, 2));
  RunBuffs(unit, 1);
  GiveBuff(unit, id);
  RunBuffs(unit, 1);
  EXPECT_EQ(unit.GetCharacterStatValue(CharacterStat::AttackDamage), 10);
  RunBuffs(unit, 1);
  EXPECT_EQ(unit.GetCharacterStatValue(CharacterStat::AttackDamage), 0);
}

TEST_F(Units, AShieldThatAMasteryIncreasesEndsWithTheShieldBuff) {
  const auto player = std::make_shared<BattleUserInfo>();
  player->UAID = Network().AccountUID;
  for (const auto& row : TBL::MASTERYDETAILDATA_TABLE::RowsRef())
    if (TBL::MASTERYDATA_TABLE::FindById(row->MasteryNo)->MasteryType == E_MASTERYTYPE::ShieldValue_UP)
      player->MasterySkills = {row->ID};
  const auto players = std::exchange(Battle().m_BattleUserInfo, {player});
  BattleCharacter& unit = AddUnit(0);
  GiveBuff(unit, AddBuffRow(Shield, 100, 1));
  EXPECT_GT(unit.ShieldHP, 100);
  RunBuffs(unit, 2);
  EXPECT_EQ(unit.ShieldHP, 0);
  Battle().m_BattleUserInfo = players;
}

// The damage of the Burn buff uses up the shield, and triggers the BerserkerByHP buff. So the Shield and BerserkerByHP
// buffs are removed from the unit's list of buffs while this list is being processed.
TEST_F(Units, ABuffMayRemoveOtherBuffsWhileItActs) {
  BattleCharacter& unit = AddUnit(0);
  GiveBuff(unit, AddBuffRow(Burn, 600, 9, None, true));
  GiveBuff(unit, AddBuffRow(Shield, 100, 9));
  GiveBuff(unit, AddBuffRow(BerserkerByHP, 600, 9));
  GiveBuff(unit, AddBuffRow(Revival, 400, 9));
  RunBuffs(unit, 1.1f);
  EXPECT_EQ(std::pair(unit.HP, unit.ShieldHP), std::pair(500, 0));
  EXPECT_FALSE(unit.CheckApplyBuff(Shield) || unit.CheckApplyBuff(BerserkerByHP));
  RunBuffs(unit, 1);  // the next damage takes all remaining health, which triggers the Revival buff
  EXPECT_EQ(unit.State, CharacterState::COMA);
  // A coma lasts 2.5 seconds.
  for (int i = 0; i < 26; ++i) unit.m_pkBattleAIProcess.m_BattleRevivalInfo.ProcessCharacterRevival(Step);
  EXPECT_EQ(std::pair(unit.State, unit.HP), std::pair(CharacterState::IDLE, 400));
}

TEST_F(Units, ImmuneAndInvincibleUnitsCannotBeStunned) {
  for (const E_BUFFTYPE protection : {EmptyEffect, Immune, Invincible}) {
    BattleCharacter& unit = AddUnit(0);
    GiveBuff(unit, AddBuffRow(protection, 0, 9));
    GiveBuff(unit, AddBuffRow(Stun, 0, 9));
    EXPECT_EQ(unit.onStun, protection == EmptyEffect) << static_cast<int>(protection);
  }
}

TEST_F(Units, OppositeGenderBuffsCountUnitsOfTheOwnTeam) {
  Battle().SetBattleZoneCharacterGenderInfo(1, 2, 3, 4);  // men and women of the red team, then of the blue team
  const struct {
    BattleTeamType team;
    int gender, opposite_count;
  } cases[] = {{BattleTeamType::Red, 1, 2}, {BattleTeamType::Red, 2, 1}, {BattleTeamType::Blue, 1, 4},
      {BattleTeamType::Blue, 2, 3}};
  for (const auto& [team, gender, opposite_count] : cases) {
    BattleCharacter& unit = AddUnit(0);
    unit.TeamType = team;
    unit.Gender = gender;
    GiveBuff(unit, AddBuffRow(OppositeGenderHpUp, 100));
    EXPECT_EQ(unit.GetCharacterStatValue(CharacterStat::MaxHP), 1000 + 100 * opposite_count);
  }
}

TEST_F(Units, AUnitThatFallsIntoAComaDuringAPushEndsOnTheTargetCell) {
  BattleCharacter& unit = AddUnit(12);
  GiveBuff(unit, AddBuffRow(Revival, 400));
  unit.PushEnd(12, 14, Step, -1, /*damage=*/5000, {});
  tests::RunFrames(3, Step);
  EXPECT_EQ(std::pair(unit.State, unit.CurrentGridIndex), std::pair(CharacterState::COMA, 14));
  EXPECT_EQ(CountBlockedCells(unit), 1);
}

// A unit whose movement is interrupted must release the cells that it has reserved. Otherwise, other units could never
// enter these cells again.
TEST_F(Units, InterruptedMovementsLeaveNoCellBlocked) {
  const auto push = [](BattleCharacter& unit, int cell) {
    BattleCharacter& pusher = AddUnit(0, true);
    SkillInfo& skill = pusher.m_pkBattleAIProcess.m_BattleSkill;
    skill.m_SkillApplyCellIndexList = {cell};
    skill.PlayPushEndTarget(&pusher, &unit, 0);
    pusher.SetDie(false, 0, 0);
  };
  const auto walk = [](BattleCharacter& unit, int cell) {
    unit.SetMove(cell);
    GridManager::Instance().SetMoveReservationCharacterID(cell, unit.CharacterID);
  };
  const struct {
    const char* name;
    int destination;
    std::function<void(BattleCharacter&, int cell)> start;
  } movements[] = {
      {"walk", 13, walk},
      {"jump", 27, [](BattleCharacter& unit, int cell) { unit.StartJumpMove(cell, 1); }},
      {"drag", 27, [](BattleCharacter& unit, int cell) { unit.StartDragMove(cell, 1); }},
      {"push", 27, push},
  };
  const std::pair<const char*, std::function<void(BattleCharacter&)>> interruptions[] = {
      {"stun", [](BattleCharacter& unit) { GiveBuff(unit, AddBuffRow(Stun, 0, 1)); }},
      {"drag", [](BattleCharacter& unit) { unit.StartDragMove(3, 0.5f); }},
      {"jump", [](BattleCharacter& unit) { unit.StartJumpMove(3, 0.5f); }},
      {"death", [](BattleCharacter& unit) { unit.SetDie(false, 0, 0); }},
      {"push", [&](BattleCharacter& unit) { push(unit, 8); }},
  };
  for (const auto& [movement, destination, start] : movements)
    for (const auto& [interruption, interrupt] : interruptions) {
      BattleCharacter& unit = AddUnit(12);
      tests::RunFrames(1, 0);
      start(unit, destination);
      tests::RunFrames(1, Step);
      EXPECT_FALSE(GridManager::Instance().IsEmptyGridCell(destination)) << "the unit is moving there";
      interrupt(unit);
      for (int i = 0; i < 20; ++i) {
        tests::RunFrames(1, Step);
        unit.m_pkBattleAIProcess.UpdateBattleAIProcess(Step, BattleResultType::None);
      }
      EXPECT_EQ(CountBlockedCells(unit), unit.Live ? 1 : 0) << movement << ", then " << interruption;
      EXPECT_EQ(std::ranges::count_if(GridManager::Instance().MapTileNodes, &Node::iMoveReservationCharacterID), 0);
      unit.SetDie(false, 0, 0);
    }
}
