#include "battle/battle_ai_process.h"

#include "tests/battle/units.h"

struct SkillTimes {  // in seconds
  float first_effect = 0, total = 0;
  float repetition_total = 0, repetition_interval = 0;
  // From this time until the first effect, a dead target stops the skill. 0: a dead target never stops the skill.
  float cancel_check_start = 0;
};

struct BattleAI : Units {
  // Seconds for each step of the tests. A little more than 0.1, so that rounding errors can't delay an effect to the
  // next step.
  static constexpr float Tenth = 0.1001f;

  static SkillInfo& GiveSkill(
      BattleCharacter& caster, E_TARGETRANGETYPE type, SKillApplyType team, const SkillTimes& times = {}) {
    const auto skill = std::make_shared<TBL::SKILLDATA>();
    skill->TargetRangeType = type;
    skill->TeamType = team;
    skill->ApplyValue = 100;
    skill->SkillCancelCheckTime = times.cancel_check_start;
    skill->DotPlayTime = times.repetition_total;
    skill->DotActionTime = times.repetition_interval;
    const auto card = std::make_shared<TBL::CHARACTERCOMMONDATA>();
    card->SkillTotalTime = times.total;
    card->SkillActiveTime = times.first_effect;
    SkillInfo& skill_info = caster.m_pkBattleAIProcess.m_BattleSkill;
    skill_info.InitializeSkillInfo(&caster, skill, card);
    return skill_info;
  }
  // One letter for each unit: 'a' for the unit with the id 1, and so on.
  static std::string LettersOf(const List<Ref<BattleCharacter>>& units) {
    std::string names;
    for (const Ref<BattleCharacter>& unit : units) names += static_cast<char>('a' + unit->CharacterID - 1);
    return names;
  }
};

TEST_F(BattleAI, SkillsAndActionsReachTheUnitsInTheirRange) {
  // The board with the units a to g. The units d to g are enemies of a, and d is its target.
  //   . . g . .
  //   . . . . .
  //   . . . . .
  //   . . f . .
  //   . e d . .
  //   . b a . .
  //   . . . . .
  //   . . c . .
  BattleCharacter& a = AddUnit(12);
  const struct {
    int cell;
    bool enemy;
    int health;
    float attack, armour;
  } others[] = {{11, false, 500, 1, 1}, {2, false, 900, 1, 1}, {17, true, 700, 10, 5}, {16, true, 300, 30, 9},
      {22, true, 600, 20, 2}, {37, true, 990, 5, 7}};  // units b to g
  for (const auto& [cell, enemy, health, attack, armour] : others) {
    BattleCharacter& unit = AddUnit(cell, enemy);
    unit.HP = health;
    unit.AddOriginStat(CharacterStat::AttackDamage, attack);
    unit.AddOriginStat(CharacterStat::Amor, armour);
    unit.AddOriginStat(CharacterStat::SkillAmor, 10 - armour);
    unit.AddExtendStat(CharacterStat::AttackSpeed, attack);
  }
  const auto& units = Battle().m_listCharacterInfo;
  GiveBuff(*units[5], AddBuffRow(E_BUFFTYPE::Immune, 0));
  a.m_pkBattleAIProcess.m_TargetCharacter = units[3];

  using enum E_TARGETRANGETYPE;
  using enum SKillApplyType;
  // The range TargetAndBackX2 works only for skills, so actions with this range reach no units. MeEightSquare works
  // only for actions.
  const struct {
    E_TARGETRANGETYPE type;
    SKillApplyType team;
    std::string skill, action;  // the units that a skill and an action with this range reach
  } cases[] = {
      {TargetOne, EnemyTeam, "d", "d"},
      {TargetOne, Self, "a", "a"},
      {AllFriendlyTeams, None, "abc", "abc"},
      {EightSquare, EnemyTeam, "de", "de"},
      {EightSquare, SameTeam, "ab", "ab"},
      {EightSquare, None, "", ""},
      {Laser, EnemyTeam, "dfg", "dfg"},
      {TargetAndSide, EnemyTeam, "de", "de"},
      {Me, EnemyTeam, "a", "a"},
      {NearFriendlyOne, SameTeam, "b", "b"},
      {FarFriendlyOne, SameTeam, "c", "c"},
      {TargetEightSquare, EnemyTeam, "def", "def"},
      {DoubleEightSquare, EnemyTeam, "def", "def"},
      {Cross, EnemyTeam, "", ""},
      {MaxAttackDamageTargetOne, EnemyTeam, "e", "e"},
      {MaxCurrentHPTargetOne, EnemyTeam, "g", "g"},
      {MinCurrentHPTargetOne, EnemyTeam, "e", "e"},
      {FarTargetOne, EnemyTeam, "g", "g"},
      {MaxCurrentHPFriendlyOne, SameTeam, "c", "c"},
      {MinCurrentHPFriendlyOne, SameTeam, "b", "b"},
      {MaxCurrentAmorTargetOne, EnemyTeam, "e", "e"},
      {MinCurrentAmorTargetOne, EnemyTeam, "f", "f"},
      {MaxCurrentSkillAmorTargetOne, EnemyTeam, "f", "f"},
      {MinCurrentSkillAmorTargetOne, EnemyTeam, "e", "e"},
      {MaxCurrentAttackSpeedTargetOne, EnemyTeam, "e", "e"},
      {TargetUpperLeftSquare, EnemyTeam, "", ""},
      {HadImmuneTargetOne, EnemyTeam, "f", "f"},
      {TargetAndBack, EnemyTeam, "df", "df"},
      {AllEnemyTeams, None, "defg", "defg"},
      {TargetAndBackX2, EnemyTeam, "df", ""},
      {MeEightSquare, EnemyTeam, "", "ade"},
  };
  for (const auto& [type, team, skill, action] : cases) {
    SkillInfo& skill_info = GiveSkill(a, type, team);
    const Ref<BattleCharacter> target = a.m_pkBattleAIProcess.FindSkillTargetCharacter();
    skill_info.m_SkillTarget = target;
    skill_info.UpdateSkillApplyCellIndexList();
    const auto number = static_cast<int>(type);
    EXPECT_EQ(LettersOf(skill_info.GetSkillRangeApplyBattleCharacterList(&a, target, type, team, false)), skill)
        << number;
    EXPECT_EQ(LettersOf(a.m_pkBattleAIProcess.GetActionRangeApplyBattleCharacterList(&a, units[3], type, team)), action)
        << number;
  }
}

TEST_F(BattleAI, ASkillActsAtTheTimesInItsTables) {
  const struct {
    float first_effect, repetition_total, repetition_interval;
    bool target_dies;        // before the skill's first effect
    List<int> effect_times;  // in tenths of a second
  } cases[] = {
      {0.5f, 3, 1, false, {5, 15, 25}},
      {0.5f, 0, 0, false, {5}},
      {0, 3, 1, false, {}},  // a skill without a time for its first effect never acts
      {0.5f, 3, 1, true, {}},
  };
  for (const auto& [first_effect, repetition_total, repetition_interval, target_dies, effect_times] : cases) {
    SetUp();  // begins a new battle
    BattleCharacter &caster = AddUnit(0), &victim = AddUnit(1, true);
    // This buff blocks the damage of the skill's first effect. The test recognizes this effect by the caster's SP,
    // which changes at the same time.
    GiveBuff(victim, AddBuffRow(E_BUFFTYPE::SkillDamageCutBuff, 1));
    SkillInfo& skill = GiveSkill(caster, E_TARGETRANGETYPE::TargetOne, SKillApplyType::EnemyTeam,
        {first_effect, 4, repetition_total, repetition_interval, 0.2f});
    caster.SP = 100;
    skill.Play(&victim, &victim);
    if (target_dies) victim.Live = false;
    List<int> seen;
    for (int tenth = 1; skill.IsPlay() && tenth < 50; ++tenth) {
      const int health = victim.HP, points = caster.SP;
      skill.ProcessBattleSkill(Tenth);
      if (victim.HP != health || caster.SP != points) seen.push_back(tenth);
    }
    EXPECT_EQ(seen, effect_times) << first_effect;
    EXPECT_EQ(victim.HP, 1000 - 100 * std::max(static_cast<int>(effect_times.size()) - 1, 0));
  }
}

TEST_F(BattleAI, TwoUnitsDoNotStunEachOtherForever) {
  constexpr int ActionOfBuffs = 7;  // id of the action that AddBuffRow gives to each buff
  const int stun = AddBuffRow(E_BUFFTYPE::Stun, 1, 2);
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      fmt::format(R"([{{"ID": {}, "ActionType": {}, "ActionID": {}, "TargetRangeType": {}, "TeamType": {}}}])",
          ActionOfBuffs, static_cast<int>(E_ACTIONTYPE::Buff), stun, static_cast<int>(E_TARGETRANGETYPE::TargetOne),
          static_cast<int>(SKillApplyType::EnemyTeam)));
  const int stun_at_each_attack = AddBuffRow(E_BUFFTYPE::AttackCountAction, 1);
  BattleCharacter &one = AddUnit(0), &other = AddUnit(1, true);
  for (auto [caster, victim] : {std::pair(&one, &other), std::pair(&other, &one)}) {
    GiveSkill(*caster, E_TARGETRANGETYPE::TargetOne, SKillApplyType::EnemyTeam, {1, 2}).Play(victim, victim);
    GiveBuff(*caster, stun_at_each_attack);
  }
  // When a stun ends a unit's skill, the unit attacks once more before it is stunned. Here, this attack stuns the other
  // unit. Each unit must get this extra attack only once. Otherwise, the two would stun each other forever.
  GiveBuff(one, stun);
  for (const BattleCharacter* unit : {&one, &other}) {
    EXPECT_TRUE(unit->onStun);
    EXPECT_FALSE(unit->m_pkBattleAIProcess.m_BattleSkill.IsPlay());
  }
}

TEST_F(BattleAI, AbnormalStatesPreventSkillsOrWalking) {
  const struct {
    E_BUFFTYPE buff;
    int distance;  // in cells
    CharacterState state;
  } cases[] = {
      {E_BUFFTYPE::EmptyEffect, 1, CharacterState::SKILL},
      {E_BUFFTYPE::Silence, 1, CharacterState::ATTACK},
      {E_BUFFTYPE::EmptyEffect, 4, CharacterState::FOLLOW},
      {E_BUFFTYPE::Restriction, 4, CharacterState::IDLE},
      {E_BUFFTYPE::Stun, 4, CharacterState::IDLE},
  };
  for (const auto& [buff, distance, state] : cases) {
    SetUp();
    BattleCharacter& unit = AddUnit(2);
    AddUnit(2 + 5 * distance, true);
    unit.AttackRange = 1;
    unit.AddOriginStat(CharacterStat::MaxSP, 100);
    unit.SP = 100;
    GiveSkill(unit, E_TARGETRANGETYPE::TargetOne, SKillApplyType::EnemyTeam, {0.5f, 1});
    GiveBuff(unit, AddBuffRow(buff, 1));
    unit.m_pkBattleAIProcess.UpdateBattleAIProcess(0.02f, BattleResultType::None);
    EXPECT_EQ(unit.State, state) << static_cast<int>(buff) << " at " << distance;
    // A walking unit blocks the cell that it leaves and the cell that it enters.
    EXPECT_EQ(CountBlockedCells(unit), state == CharacterState::FOLLOW ? 2 : 1);
  }
}

TEST_F(BattleAI, AUnitKeepsItsTargetForFiveSecondsOfChasing) {
  BattleCharacter &unit = AddUnit(2), &far = AddUnit(37, true), &near = AddUnit(22, true);
  BattleAIProcess& ai = unit.m_pkBattleAIProcess;
  const struct {
    float chase_seconds;
    bool hidden;
    const BattleCharacter& target;
  } cases[] = {{0, false, far}, {4.9f, false, far}, {5, false, near}, {1, true, near}};
  for (const auto& [chase_seconds, hidden, target] : cases) {
    ai.m_TargetCharacter = &far;
    ai.m_fChangeTargetTime = chase_seconds;
    if (hidden) GiveBuff(far, AddBuffRow(E_BUFFTYPE::Hide, 1));
    ai.ProcessNextAction(0, false);
    EXPECT_EQ(ai.m_TargetCharacter.get(), &target) << chase_seconds;
  }
}

TEST_F(BattleAI, ChainLightningJumpsToAnAdjacentUnit) {
  const struct {
    float value;  // 100 * number of jumps + percentage by which a jump does less damage than the attack
    int damage, jumps, damage_per_jump;
  } cases[] = {{250, 100, 2, 50}, {300, 100, 3, 100}, {99, 100, 0, 0}, {150, 1, 1, 1}};
  for (const auto& [value, damage, jumps, damage_per_jump] : cases) {
    SetUp();
    BattleCharacter &source = AddUnit(2), &victim = AddUnit(12, true);
    const BattleCharacter& neighbour = AddUnit(13, true);
    AddUnit(37, true);  // too far away
    GiveBuff(source, AddBuffRow(E_BUFFTYPE::ChainLighting, value));
    const auto shot = source.m_pkBattleAIProcess.ProcessChainLightingAttack(&victim, damage, {}, 0);
    EXPECT_EQ(shot ? shot->ChainCount : 0, jumps) << value;
    if (shot)
      EXPECT_EQ(std::tuple(shot->AttackDamage, shot->PT_EndCharacter.get()), std::tuple(damage_per_jump, &neighbour));
  }
}

TEST_F(BattleAI, ShotsHitOnArrivalAndHooksWaitForAFreeCell) {
  BattleCharacter &shooter = AddUnit(2), &target = AddUnit(17, true), &behind = AddUnit(22, true);
  BattleProjectTile& shots = shooter.m_pkBattleAIProcess.m_BattleProjectTile;
  const ProjectTileInfo arrow{.ProjectTileType = E_PROJECTTILETYPE::Damage,
      .PT_StartCharacter = &shooter,
      .PT_EndCharacter = &target,
      .AttackDamage = 100,
      .Speed = 0,  // 0 stands for the default speed
      .SkillProjectTile = true,
      .AfterHitApplyRangeType = E_TARGETRANGETYPE::TargetAndBackX2,
      .AfterHitApplyType = SKillApplyType::EnemyTeam};
  shots.Shot(&shooter, arrow);
  int steps = 0;
  for (; shots.IsShot() && steps < 100; ++steps) shots.ProcessBattleProjectTile(0.02f);
  EXPECT_EQ(steps, 20);  // 19 steps to fly from cell 2 to cell 17, and one to hit
  EXPECT_EQ(std::pair(target.HP, behind.HP), std::pair(900, 900));

  // A hook (a shot of the type DragTarget) drags its target to a free cell near the shooter. While there is no free
  // cell, the hook waits, and so do all shots that the unit fired before it.
  shots.Shot(&shooter, arrow);
  ProjectTileInfo hook = arrow;
  hook.ProjectTileType = E_PROJECTTILETYPE::DragTarget;
  shots.Shot(&shooter, hook);
  GridManager& grid = GridManager::Instance();
  for (int cell = 0; cell < grid.MaxTileCount(); ++cell) grid.SetMarkObstacleByIndex(cell, true);
  // The hook only waits if its target is far from the shooter, because a near target can stay on its cell. So the test
  // moves the target far away.
  target.CurrentGridIndex = 37;
  for (int i = 0; i < 50; ++i) shots.ProcessBattleProjectTile(0.02f);
  EXPECT_EQ(shots.m_ShotProjectTileList.size(), 2u);
  EXPECT_EQ(target.HP, 900) << "only the first arrow has hit so far";
  grid.SetMarkObstacleByIndex(7, false);
  shots.ProcessBattleProjectTile(0.02f);
  EXPECT_FALSE(shots.IsShot());
  EXPECT_EQ(target.m_pkBattleAIProcess.m_BattleDragMoveInfo.m_iDragMovePositionIndex, 7);
}

// ---- traps, teleports and the result of a round ----

TEST_F(BattleAI, TrapsActAtTheTimesInTheirTables) {
  constexpr int DamageAction = 999001;
  int card = 3900000;
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      R"([{"ID": 999001, "ActionType": 1, "TargetRangeType": 1, "TeamType": 2, "ActionValue": 10}])");
  // Each trap is armed after 2 seconds. A trap with a timer acts 1 second later. Any other trap acts in the first later
  // step in which a unit stands on it. Traps of the type DurationTime then stay active for 3 seconds.
  const struct {
    E_TRAPACTIVETYPE trigger;
    E_TRAPACTIVEDURATIONTYPE duration;
    bool enemy;
    float interval;
    int arrival;             // when the unit steps on the trap, in tenths of a second
    List<int> effect_times;  // also in tenths of a second
  } cases[] = {
      {E_TRAPACTIVETYPE::Time, E_TRAPACTIVEDURATIONTYPE::DurationTime, true, 0.5f, 1, {30, 35, 40, 45, 50, 55}},
      {E_TRAPACTIVETYPE::Time, E_TRAPACTIVEDURATIONTYPE::Once, true, 0.5f, 1, {30}},
      {E_TRAPACTIVETYPE::Time, E_TRAPACTIVEDURATIONTYPE::DurationTime, true, 0, 1, {30}},
      {E_TRAPACTIVETYPE::CellCollisionEnemyTeam, E_TRAPACTIVEDURATIONTYPE::Once, true, 0, 1, {21}},
      {E_TRAPACTIVETYPE::CellCollisionEnemyTeam, E_TRAPACTIVEDURATIONTYPE::Once, false, 0, 1, {}},
      {E_TRAPACTIVETYPE::CellCollisionEnemyTeam, E_TRAPACTIVEDURATIONTYPE::DurationTime, true, 1, 60, {60, 70, 80}},
  };
  for (const auto& [trigger, duration, enemy, interval, arrival, effect_times] : cases) {
    SetUp();
    card += 1000;
    TBL::TRAPCOMMONDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {}, "TrapActiveType": {}, "TrapActiveDurationType": {}}}])", card,
            static_cast<int>(trigger), static_cast<int>(duration)));
    TBL::TRAPGRADEDATA_TABLE::LoadFromJson(fmt::format(
        R"([{{"ID": {}, "TrapEnableTime": 2, "TrapActiveStartTime": 1, "TrapActiveDurationTime": 3,
             "TrapActiveApplyIntervalTime": {}, "TrapActionList": [{}]}}])",
        TBL::GradeKey(card, 1), interval, DamageAction));
    BattleCharacter& unit = AddUnit(17, enemy);
    unit.TeamType = enemy ? BattleTeamType::Blue : BattleTeamType::Red;
    Battle().AddBattleTrap(1, card, 1, 1, 12, BattleTeamType::Red, BattleLocationType::South);
    List<int> seen;
    for (int tenth = 1; tenth <= 100; ++tenth) {
      if (tenth == arrival) unit.Land(12);
      const int health = unit.HP;
      Battle().ProcessBattleTrap(Tenth);
      if (unit.HP != health) seen.push_back(tenth);
    }
    EXPECT_EQ(seen, effect_times) << static_cast<int>(trigger) << " " << static_cast<int>(duration) << " " << enemy
                                  << " " << interval;
  }
}

TEST_F(BattleAI, ATeleportLeadsToTheFarthestFreeCell) {
  const struct {
    bool enemy;
    List<int> blocked;
    int destination;
  } cases[] = {{false, {}, 37}, {false, {37}, 36}, {false, {37, 36, 38, 39}, 35}, {true, {2}, 1},
      {false, {35, 36, 37, 38, 39}, 32}};
  for (const auto& [enemy, blocked, destination] : cases) {
    SetUp();
    BattleCharacter& unit = AddUnit(enemy ? 37 : 2, enemy);
    for (const int cell : blocked) GridManager::Instance().SetMarkObstacleByIndex(cell, true);
    EXPECT_EQ(Battle().GetBattleCharacterTeleportCellIndex(&unit), destination);
  }
}

TEST_F(BattleAI, InCoopTheSecondPlayersUnitsTeleportTowardsTheFirstPlayer) {
  // If a unit of the player's team stands in the last rows, it belongs to the second player of a co-op battle.
  EXPECT_EQ(Battle().GetBattleCharacterTeleportCellIndex(&AddUnit(37)), 2);
}

TEST_F(BattleAI, ATeleportedUnitCannotBeATargetInTheSameStep) {
  BattleCharacter& first = AddUnit(2);
  BattleCharacter &teleported = AddUnit(37, true), &other = AddUnit(22, true), &last = AddUnit(3);
  GiveBuff(teleported, AddBuffRow(E_BUFFTYPE::Teleport, 0));
  Battle().m_bEnablePVEAIProcessRoundEnd = false;
  Battle().ProcessPVEBattleAI();
  EXPECT_EQ(teleported.CurrentGridIndex, 1);
  // Neither the first nor the last unit that acts in this step may choose the teleported unit as its target.
  for (const BattleCharacter* unit : {&first, &last})
    EXPECT_EQ(unit->m_pkBattleAIProcess.m_TargetCharacter.get(), &other);
  Battle().ProcessPVEBattleAI();
  EXPECT_TRUE(teleported.m_pkBattleAIProcess.m_TargetCharacter) << "it acts again in the next step";
}

TEST_F(BattleAI, SurvivorsAndTheTimeLimitDecideTheRound) {
  using enum BattleResultType;
  const struct {
    int allies, enemies;
    float limit, played;
    BattleResultType result;
  } cases[] = {{1, 1, 60, 59, None}, {1, 1, 60, 60, Draw}, {2, 3, 60, 61, BlueWin}, {3, 2, 60, 61, RedWin},
      {3, 2, 0, 999, None}, {0, 1, 60, 1, BlueWin}, {1, 0, 60, 1, RedWin}, {0, 0, 60, 1, Draw}};
  for (const auto& [allies, enemies, limit, played, result] : cases) {
    SetUp();
    for (int i = 0; i < allies; ++i) AddUnit(i);
    for (int i = 0; i < enemies; ++i) AddUnit(30 + i, true);
    Battle().BattleRoundLimitTime = limit;
    Battle().fBattlePlayTime = played;
    EXPECT_EQ(Battle().CheckBattleRoundResult(), result) << allies << " against " << enemies;
  }
}
