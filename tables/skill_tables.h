#pragma once
#include "tables/table.h"

enum class E_PROJECTTILETYPE;
enum class E_TARGETRANGETYPE {
  TargetOne = 1,
  AllFriendlyTeams = 2,
  EightSquare = 3,
  Laser = 4,
  RandomTargetOne = 5,
  TargetAndSide = 6,
  Me = 7,
  NearFriendlyOne = 8,
  FarFriendlyOne = 9,
  TargetEightSquare = 10,
  DoubleEightSquare = 11,
  Cross = 12,
  MaxAttackDamageTargetOne = 13,
  MaxCurrentHPTargetOne = 14,
  MinCurrentHPTargetOne = 15,
  FarTargetOne = 16,
  MaxCurrentHPFriendlyOne = 17,
  MinCurrentHPFriendlyOne = 18,
  MaxCurrentAmorTargetOne = 19,
  MinCurrentAmorTargetOne = 20,
  MaxCurrentSkillAmorTargetOne = 21,
  MinCurrentSkillAmorTargetOne = 22,
  MaxCurrentAttackSpeedTargetOne = 23,
  TargetUpperLeftSquare = 24,
  HadImmuneTargetOne = 25,
  TargetAndBack = 26,
  AllEnemyTeams = 27,
  TargetAndBackX2 = 28,
  MeEightSquare = 29
};
enum class E_SKILLTYPE {
  SkillAttackDamage,
  Heal,
  ApplyBuff,
  SkillAttackDamageEx,
  ShotProjectTile,
  DashTarget,
  PushEndTarget
};
enum class E_BUFFTYPE {
  AttackDamageUp = 0,
  HpUp = 1,
  SpUp = 2,
  AttackSpeedUp = 3,
  Bloodsucking = 4,
  CriticalStrikeChanceUp = 5,
  CriticalDamageUp = 6,
  Stun = 7,
  Teleport = 8,
  DoSkillTargetApplyBuff = 9,
  ReflectionDamage = 10,
  Jump = 11,
  Hide = 12,
  AttackCountAction = 13,
  DeathCountAction = 14,
  KillCountAction = 15,
  HPDecrease = 16,
  Revival = 17,
  SkillBloodsucking = 18,
  Immune = 19,
  SkillDamageUp = 20,
  Shield = 21,
  Burn = 22,
  SkillDamageUpByMinusHP = 23,
  DoSkillSetSP = 24,
  OnlyExpiredAction = 25,
  OppositeGenderAttackSpeedUp = 26,
  OppositeGenderHpUp = 27,
  AmorUp = 28,
  SkillAmorUp = 29,
  EmptyEffect = 30,
  RoundStartSetSP = 31,
  SetFullSPWhenKillBySkill = 32,
  Silence = 33,
  Weaken = 34,
  Restriction = 35,
  Blindness = 36,
  Heal = 37,
  Invincible = 38,
  AttackInvalidity = 39,
  Aggro = 40,
  DoSkillBurnSP = 41,
  RecoverySP = 42,
  BerserkerByHP = 43,
  DamagePerMaxHP = 44,
  EraseBuff = 45,
  ChainLighting = 46,
  FindFarTarget = 47,
  DamagePerCurHP = 48,
  HealDecrease = 49,
  AttackEnemyAroundX1 = 50,
  OppositeGenderSkillDamageUp = 51,
  SkillDamageCutBuff = 52
};
enum class E_BUFFAPPLYTYPE { All, OnlyEnemyTeam, OnlySameTeam };
enum class E_BUFFEFFECTRANGETYPE { None, EightSquare };
// How a new buff is merged into an existing buff of the same type.
enum class E_REITERATIONTYPE {
  None,              // not at all: the unit has both buffs
  Exchange,          // the existing buff begins again, with the higher value and the longer duration of the two
  CountReiteration,  // the new value is added to the existing one, at most ReiterationLimitCount times
  TimeReiteration,   // the new duration is added to the existing one
  OneApply,          // the new buff is ignored, since a unit can get such a buff only once in a round
  OnlyAddAction,     // the existing buff gets the actions of the new one
  OnlyAddTargetBuff  // the existing buff gets the TargetBuffList of the new one
};
enum class E_CHARACTERDUMMYPOS { CENTER = 1, FX_HIT, FX_BOTTOM, G_Head };  // where on a unit an effect is shown
enum class E_ACTIONTYPE { Buff, Damage, AddSpecialAttackDamage, AddSkillAttackDamage, SuicideBombing, Heal, EraseBuff };

// SameTeam and EnemyTeam are relative to the unit that uses the skill, runs the action or has the buff.
enum class SKillApplyType { None, SameTeam, EnemyTeam, Self };
enum class BuffEffectApplyType { None, SameTeam, EnemyTeam, Self };
enum class BuffActionType { None, One, Dot };  // Dot: the effect is repeated every DotActionTime seconds

namespace TBL {

struct SKILLDATA {
  int SkillID = 0;  // made by TBL::StatsKey from the card's id, grade and level
  int UseType = 0;  // not used
  E_TARGETRANGETYPE TargetRangeType{};
  int TargetType = 0;  // 1: the skill is aimed at a cell; all other values: at a character
  SKillApplyType TeamType{};
  E_SKILLTYPE SkillType{};
  float ApplyValue = 0;  // amount of damage or healing; for SkillAttackDamageEx, a factor for the attack damage
  E_PROJECTTILETYPE ProjectTileType{};
  int SkillName = 0, Infotype = 0, ActionType = 0;  // not used
  int TargetStateCheckType = 0;  // 0: the target's death can stop the skill; all other values: it can't
  // Seconds after the beginning of the skill. If the target is dead between this time and the skill's first effect, the
  // skill stops. If this is 0, the target's death never stops the skill.
  float SkillCancelCheckTime = 0;
  float DotPlayTime = 0;            // seconds for which the skill repeats its effect
  float DotActionTime = 0;          // seconds between two repetitions
  List<int> MyBuffList;             // BUFFDATA ids, for the unit that uses the skill
  List<int> TargetBuffList;         // BUFFDATA ids, for the units that the skill hits
  List<int> SkillStartActionList;   // ACTIONDATA ids, run when the skill starts
  List<int> SkillActiveActionList;  // ACTIONDATA ids, run after the skill's first effect
};

struct BUFFDATA {
  int ID = 0;
  E_BUFFTYPE BuffType{};
  E_BUFFAPPLYTYPE BuffApplyType{};
  float ApplyValue = 0;   // an amount, a fraction, a count or seconds, depending on BuffType and ValueType
  float ApplyValue2 = 0;  // only for ChainLighting: the speed of the lightning in world units per second
  E_BUFFEFFECTRANGETYPE BuffEffectRangeType{};
  BuffEffectApplyType BuffEffectTeamType{};
  // ACTIONDATA ids, only for AttackCountAction, DeathCountAction and KillCountAction. These buffs count attacks or
  // deaths, and run the actions each time that the count reaches ApplyValue.
  List<int> ApplyActionList;
  List<int> ExpiredActionList;     // ACTIONDATA ids, run when the buff is removed
  int BuffName = 0, BuffDesc = 0;  // not used
  int ValueType = 0;               // 1: ApplyValue is an amount; 2: ApplyValue is a fraction of a stat or of damage
  std::string BuffIconPath;
  int UIShowType = 0;  // not used
  BuffActionType ActionType{};
  E_REITERATIONTYPE ReiterationType{};
  int ReiterationLimitCount = 0;  // for CountReiteration: how many later buffs can be merged into this one
  float DurationTime = 0;         // seconds; 0 if the buff lasts until it is removed
  float DotActionTime = 0;        // seconds between the effects of a Dot buff
  int ApplyEffectID = 0;          // BUFF_EFFECT_PREFAB id, or 0
  E_CHARACTERDUMMYPOS CharacterDummyPos{};
  List<int> TargetBuffList;  // BUFFDATA ids, for BerserkerByHP and DoSkillTargetApplyBuff
};

struct BUFF_EFFECT_PREFAB {
  int ID = 0;
  std::string BuffPrefabPath;
};

struct ACTIONDATA {
  int ID = 0;
  E_ACTIONTYPE ActionType{};
  E_TARGETRANGETYPE TargetRangeType{};
  SKillApplyType TeamType{};
  int Condition = 0;  // 1 if the action adds damage only while the target has a harmful buff, such as Stun
  float ActionValue = 0;
  int ActionID = 0;  // for EraseBuff, the E_BUFFTYPE of the buff to remove; otherwise a BUFFDATA id, or 0
};

using SKILLDATA_TABLE = Table<SKILLDATA, &SKILLDATA::SkillID>;
using BUFFDATA_TABLE = Table<BUFFDATA, &BUFFDATA::ID>;
using BUFF_EFFECT_PREFAB_TABLE = Table<BUFF_EFFECT_PREFAB, &BUFF_EFFECT_PREFAB::ID>;
using ACTIONDATA_TABLE = Table<ACTIONDATA, &ACTIONDATA::ID>;

}  // namespace TBL
