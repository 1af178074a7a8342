#include "battle/battle_ai_process.h"

#include "tests/battle/units.h"

struct Times {  // seconds of a skill
  float acts = 0, lasts = 0, repeats = 0, every = 0, cancels = 0;
};

// What units decide to do by themselves.
struct Will : Units {
  static SkillInfo& Teach(
      BattleCharacter& caster, E_TARGETRANGETYPE type, SKillApplyType team, const Times& times = {}) {
    const auto skill = std::make_shared<TBL::SKILLDATA>();
    skill->TargetRangeType = type;
    skill->TeamType = team;
    skill->ApplyValue = 100;
    skill->SkillCancelCheckTime = times.cancels;
    skill->DotPlayTime = times.repeats;
    skill->DotActionTime = times.every;
    const auto card = std::make_shared<TBL::CHARACTERCOMMONDATA>();
    card->SkillTotalTime = times.lasts;
    card->SkillActiveTime = times.acts;
    SkillInfo& its = caster.m_pkBattleAIProcess.m_BattleSkill;
    its.InitializeSkillInfo(&caster, skill, card);
    return its;
  }
  static std::string Names(const List<Ref<BattleCharacter>>& units) {
    std::string names;
    for (const Ref<BattleCharacter>& unit : units) names += static_cast<char>('a' + unit->CharacterID - 1);
    return names;
  }
};

TEST_F(Will, ReachesWhomItsRangeNames) {
  BattleCharacter& a = Add(12);
  const struct {
    int cell;
    bool enemy;
    int health;
    float attack, armour;
  } others[] = {{11, false, 500, 1, 1}, {2, false, 900, 1, 1}, {17, true, 700, 10, 5}, {16, true, 300, 30, 9},
      {22, true, 600, 20, 2}, {37, true, 990, 5, 7}};  // units b to g
  for (const auto& [cell, enemy, health, attack, armour] : others) {
    BattleCharacter& unit = Add(cell, enemy);
    unit.HP = health;
    unit.AddOriginStat(CharacterStat::AttackDamage, attack);
    unit.AddOriginStat(CharacterStat::Amor, armour);
    unit.AddOriginStat(CharacterStat::SkillAmor, 10 - armour);
    unit.AddExtendStat(CharacterStat::AttackSpeed, attack);
  }
  const auto& units = Battle().m_listCharacterInfo;
  Give(*units[5], Buff(E_BUFFTYPE::Immune, 0));
  a.m_pkBattleAIProcess.m_TargetCharacter = units[3];

  using enum E_TARGETRANGETYPE;
  using enum SKillApplyType;
  const struct {
    E_TARGETRANGETYPE type;
    SKillApplyType team;
    std::string skill, action;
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
    SkillInfo& its = Teach(a, type, team);
    const Ref<BattleCharacter> target = a.m_pkBattleAIProcess.FindSkillTargetCharacter();
    its.m_SkillTarget = target;
    its.UpdateSkillApplyCellIndexList();
    const auto number = static_cast<int>(type);
    EXPECT_EQ(Names(its.GetSkillRangeApplyBattleCharacterList(&a, target, type, team, false)), skill) << number;
    EXPECT_EQ(Names(a.m_pkBattleAIProcess.GetActionRangeApplyBattleCharacterList(&a, units[3], type, team)), action)
        << number;
  }
}

TEST_F(Will, PlaysASkillByItsTimes) {
  const struct {
    float acts, lasts, every;
    bool dies;  // The target dies before the main action.
    List<int> tenths;
  } cases[] = {
      {0.5f, 3, 1, false, {5, 15, 25}},
      {0.5f, 0, 0, false, {5}},
      {0, 3, 1, false, {}},
      {0.5f, 3, 1, true, {}},
  };
  for (const auto& [acts, lasts, every, dies, tenths] : cases) {
    SetUp();
    BattleCharacter &caster = Add(0), &victim = Add(1, true);
    Give(victim, Buff(E_BUFFTYPE::SkillDamageCutBuff, 1));  // absorbs the main action's damage only
    SkillInfo& skill =
        Teach(caster, E_TARGETRANGETYPE::TargetOne, SKillApplyType::EnemyTeam, {acts, 4, lasts, every, 0.2f});
    caster.SP = 100;
    skill.Play(&victim, &victim);
    if (dies) victim.Live = false;
    List<int> seen;
    for (int tenth = 1; skill.IsPlay() && tenth < 50; ++tenth) {
      const int health = victim.HP, points = caster.SP;
      skill.ProcessBattleSkill(0.1001f);
      if (victim.HP != health || caster.SP != points) seen.push_back(tenth);
    }
    EXPECT_EQ(seen, tenths) << acts;
    EXPECT_EQ(victim.HP, 1000 - 100 * std::max(static_cast<int>(tenths.size()) - 1, 0));
  }
}

TEST_F(Will, StunsWhoStunsItInTheMiddleOfTheirSkills) {
  constexpr int FirstOfBuff = 7;
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      fmt::format(R"([{{"ID": {}, "ActionType": {}, "ActionID": {}, "TargetRangeType": {}, "TeamType": {}}}])",
          FirstOfBuff, static_cast<int>(E_ACTIONTYPE::Buff), Buff(E_BUFFTYPE::Stun, 1, 2),
          static_cast<int>(E_TARGETRANGETYPE::TargetOne), static_cast<int>(SKillApplyType::EnemyTeam)));
  const int stun = buff, rhythm = Buff(E_BUFFTYPE::AttackCountAction, 1);  // acts at each blow
  BattleCharacter &one = Add(0), &other = Add(1, true);
  for (auto [caster, victim] : {std::pair(&one, &other), std::pair(&other, &one)}) {
    Teach(*caster, E_TARGETRANGETYPE::TargetOne, SKillApplyType::EnemyTeam, {1, 2}).Play(victim, victim);
    Give(*caster, rhythm);
  }
  Give(one, stun);
  for (const BattleCharacter* unit : {&one, &other}) {
    EXPECT_TRUE(unit->onStun);
    EXPECT_FALSE(unit->m_pkBattleAIProcess.m_BattleSkill.IsPlay());
  }
}

TEST_F(Will, HoldsBackUnderAbnormalStates) {
  const struct {
    E_BUFFTYPE buff;
    int away;  // distance in cells
    CharacterState then;
  } cases[] = {
      {E_BUFFTYPE::EmptyEffect, 1, CharacterState::SKILL},
      {E_BUFFTYPE::Silence, 1, CharacterState::ATTACK},
      {E_BUFFTYPE::EmptyEffect, 4, CharacterState::FOLLOW},
      {E_BUFFTYPE::Restriction, 4, CharacterState::IDLE},
      {E_BUFFTYPE::Stun, 4, CharacterState::IDLE},
  };
  for (const auto& [buff, away, then] : cases) {
    SetUp();
    BattleCharacter& unit = Add(2);
    Add(2 + 5 * away, true);
    unit.AttackRange = 1;
    unit.AddOriginStat(CharacterStat::MaxSP, 100);
    unit.SP = 100;
    Teach(unit, E_TARGETRANGETYPE::TargetOne, SKillApplyType::EnemyTeam, {0.5f, 1});
    Give(unit, Buff(buff, 1));
    unit.m_pkBattleAIProcess.UpdateBattleAIProcess(0.02f, BattleResultType::None);
    EXPECT_EQ(unit.State, then) << static_cast<int>(buff) << " at " << away;
    EXPECT_EQ(Marks(unit), then == CharacterState::FOLLOW ? 2 : 1);
  }
}

TEST_F(Will, KeepsItsTargetUntilItHasRunAfterItForTooLong) {
  BattleCharacter &unit = Add(2), &far = Add(37, true), &near = Add(22, true);
  BattleAIProcess& will = unit.m_pkBattleAIProcess;
  const struct {
    float walked;
    bool hidden;
    const BattleCharacter& target;
  } cases[] = {{0, false, far}, {4.9f, false, far}, {5, false, near}, {1, true, near}};
  for (const auto& [walked, hidden, target] : cases) {
    will.m_TargetCharacter = &far;
    will.m_fChangeTargetTime = walked;
    if (hidden) Give(far, Buff(E_BUFFTYPE::Hide, 1));
    will.ProcessNextAction(0, false);
    EXPECT_EQ(will.m_TargetCharacter.get(), &target) << walked;
  }
}

TEST_F(Will, SendsLightningOnToNeighbours) {
  const struct {
    float value;
    int damage, jumps, each;
  } cases[] = {{250, 100, 2, 50}, {300, 100, 3, 100}, {99, 100, 0, 0}, {150, 1, 1, 1}};
  for (const auto& [value, damage, jumps, each] : cases) {
    SetUp();
    BattleCharacter &source = Add(2), &victim = Add(12, true);
    Add(13, true);
    Add(37, true);  // too far away
    Give(source, Buff(E_BUFFTYPE::ChainLighting, value));
    const auto shot = source.m_pkBattleAIProcess.ProcessChainLightingAttack(&victim, damage, {}, 0);
    EXPECT_EQ(shot ? shot->ChainCount : 0, jumps) << value;
    if (shot) EXPECT_EQ(std::tuple(shot->AttackDamage, shot->PT_EndCharacter->CharacterID), std::tuple(each, 3));
  }
}

TEST_F(Will, ShootsAtWhomItWillHit) {
  BattleCharacter &shooter = Add(2), &target = Add(17, true), &behind = Add(22, true);
  BattleProjectTile& shots = shooter.m_pkBattleAIProcess.m_BattleProjectTile;
  const ProjectTileInfo arrow{.ProjectTileType = E_PROJECTTILETYPE::Damage,
      .PT_StartCharacter = &shooter,
      .PT_EndCharacter = &target,
      .AttackDamage = 100,
      .Speed = 0,  // 0 stands for 30 units a second
      .SkillProjectTile = true,
      .AfterHitApplyRangeType = E_TARGETRANGETYPE::TargetAndBackX2,
      .AfterHitApplyType = SKillApplyType::EnemyTeam};
  shots.Shot(&shooter, arrow);
  int steps = 0;
  for (; shots.IsShot() && steps < 100; ++steps) shots.ProcessBattleProjectTile(0.02f);
  EXPECT_EQ(steps, 20);  // 11.46 units; the arrow hits half a unit before the target
  EXPECT_EQ(std::pair(target.HP, behind.HP), std::pair(900, 900));

  // A hook waits while there is no free cell to land on, and so do all earlier shots.
  shots.Shot(&shooter, arrow);
  ProjectTileInfo hook = arrow;
  hook.ProjectTileType = E_PROJECTTILETYPE::DragTarget;
  shots.Shot(&shooter, hook);
  GridManager& grid = GridManager::Instance();
  for (int cell = 0; cell < grid.MaxTileCount(); ++cell) grid.SetMarkObstacleByIndex(cell, true);
  target.CurrentGridIndex = 37;
  target.m_pkBattleAIProcess.m_BattleDragMoveInfo.InitialzeInfo(&target);
  for (int i = 0; i < 50; ++i) shots.ProcessBattleProjectTile(0.02f);
  EXPECT_EQ(shots.m_ShotProjectTileList.size(), 2u);
  EXPECT_EQ(target.HP, 900);
  grid.SetMarkObstacleByIndex(7, false);
  shots.ProcessBattleProjectTile(0.02f);
  EXPECT_FALSE(shots.IsShot());
  EXPECT_EQ(target.m_pkBattleAIProcess.m_BattleDragMoveInfo.m_iDragMovePositionIndex, 7);
}

// ---- traps and the round ----

TEST_F(Will, StepsIntoTraps) {
  constexpr int Bite = 999001;
  int card = 3900000;
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      R"([{"ID": 999001, "ActionType": 1, "TargetRangeType": 1, "TeamType": 2, "ActionValue": 10}])");
  const struct {
    E_TRAPACTIVETYPE fires;
    E_TRAPACTIVEDURATIONTYPE lasts;
    bool enemy;
    float every;
    List<int> tenths;
  } cases[] = {
      {E_TRAPACTIVETYPE::Time, E_TRAPACTIVEDURATIONTYPE::DurationTime, true, 0.5f, {30, 35, 40, 45, 50, 55}},
      {E_TRAPACTIVETYPE::Time, E_TRAPACTIVEDURATIONTYPE::Once, true, 0.5f, {30}},
      {E_TRAPACTIVETYPE::Time, E_TRAPACTIVEDURATIONTYPE::DurationTime, true, 0, {30}},
      {E_TRAPACTIVETYPE::CellCollisionEnemyTeam, E_TRAPACTIVEDURATIONTYPE::Once, true, 0, {21}},
      {E_TRAPACTIVETYPE::CellCollisionEnemyTeam, E_TRAPACTIVEDURATIONTYPE::Once, false, 0, {}},
  };
  for (const auto& [fires, lasts, enemy, every, tenths] : cases) {
    SetUp();
    card += 1000;
    TBL::TRAPCOMMONDATA_TABLE::LoadFromJson(
        fmt::format(R"([{{"ID": {}, "TrapActiveType": {}, "TrapActiveDurationType": {}}}])", card,
            static_cast<int>(fires), static_cast<int>(lasts)));
    TBL::TRAPGRADEDATA_TABLE::LoadFromJson(fmt::format(
        R"([{{"ID": {}, "TrapEnableTime": 2, "TrapActiveStartTime": 1, "TrapActiveDurationTime": 3,
             "TrapActiveApplyIntervalTime": {}, "TrapActionList": [{}]}}])",
        TBL::GradeKey(card, 1), every, Bite));
    BattleCharacter& unit = Add(12, enemy);
    unit.TeamType = enemy ? BattleTeamType::Blue : BattleTeamType::Red;
    Battle().AddBattleTrap(1, card, 1, 1, 12, BattleTeamType::Red, BattleLocationType::South);
    List<int> seen;
    for (int tenth = 1; tenth <= 70; ++tenth) {
      const int health = unit.HP;
      Battle().ProcessBattleTrap(0.1001f);
      if (unit.HP != health) seen.push_back(tenth);
    }
    EXPECT_EQ(seen, tenths) << static_cast<int>(fires) << static_cast<int>(lasts) << enemy << every;
  }
}

TEST_F(Will, TeleportsAsDeepAsThereIsRoom) {
  const struct {
    bool enemy;
    List<int> taken;
    int lands;
  } cases[] = {{false, {}, 37}, {false, {37}, 36}, {false, {37, 36, 38, 39}, 35}, {true, {2}, 1},
      {false, {35, 36, 37, 38, 39}, 32}};
  for (const auto& [enemy, taken, lands] : cases) {
    SetUp();
    BattleCharacter& unit = Add(enemy ? 37 : 2, enemy);
    for (const int cell : taken) GridManager::Instance().SetMarkObstacleByIndex(cell, true);
    EXPECT_EQ(Battle().GetBattleCharacterTeleportCellIndex(&unit), lands);
  }
}

// Otherwise units that act later in the same step would attack the arriving one at once, and the side that entered last
// would win more often.
TEST_F(Will, NobodyTurnsOnWhoIsJustArriving) {
  BattleCharacter& before = Add(2);
  BattleCharacter &jumper = Add(37, true), &other = Add(22, true), &behind = Add(3);
  Give(jumper, Buff(E_BUFFTYPE::Teleport, 0));
  Battle().m_bEnablePVEAIProcessRoundEnd = false;
  Battle().ProcessPVEBattleAI();
  EXPECT_EQ(jumper.CurrentGridIndex, 1);
  for (const BattleCharacter* unit : {&before, &behind})
    EXPECT_EQ(unit->m_pkBattleAIProcess.m_TargetCharacter.get(), &other);
  Battle().ProcessPVEBattleAI();
  EXPECT_TRUE(jumper.m_pkBattleAIProcess.m_TargetCharacter);
}

TEST_F(Will, EndsARoundByWhoIsLeft) {
  using enum BattleResultType;
  const struct {
    int own, others;
    float limit, played;
    BattleResultType result;
  } cases[] = {{1, 1, 60, 59, None}, {1, 1, 60, 60, Draw}, {2, 3, 60, 61, BlueWin}, {3, 2, 60, 61, RedWin},
      {3, 2, 0, 999, None}, {0, 1, 60, 1, BlueWin}, {1, 0, 60, 1, RedWin}, {0, 0, 60, 1, Draw}};
  for (const auto& [own, others, limit, played, result] : cases) {
    SetUp();
    for (int i = 0; i < own; ++i) Add(i);
    for (int i = 0; i < others; ++i) Add(30 + i, true);
    Battle().BattleRoundLimitTime = limit;
    Battle().fBattlePlayTime = played;
    EXPECT_EQ(Battle().CheckBattleRoundResult(), result) << own << " against " << others;
  }
}
