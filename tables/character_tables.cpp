#include "tables/character_tables.h"

#include "tables/card_tables.h"
#include "tables/table_fields.h"

TABLE(CHARACTERCOMMONDATA, ID, CharacterType, PrefabPath, AttackTotalTime, AttackTime, ProjectTileType,
    ProjectTileSpeed, DashDurationTime, SkillTotalTime, SkillActiveTime, SkillEffectTotalTime, SkillEffectActiveTime,
    RangeType)
TABLE(CHARACTERGRADEDATA, ID, MaxHP, StartSp, MaxSp, AttackDamage, Armor, SkillArmor, Range, MoveSpeed, AttackSpeed,
    CriticalStrikeChance, CriticalDamage, ImagePath, ImagePathDeck, ImagePathBattle, BuffList)
TABLE(CHARACTERLEVELDATA, ID, MaxHP, StartSp, MaxSp, AttackDamage, Armor, SkillArmor, Range, MoveSpeed, AttackSpeed,
    CriticalStrikeChance, CriticalDamage, BuffList)
TABLE(SUPPORTGRADEDATA, ID, PrefablPath, ImagePath, ImagePathDeck, ImagePathHUD, ImagePathBox, BuffList)
TABLE(SUPPORTLEVELDATA, ID, BuffList)
TABLE(TRAPCOMMONDATA, ID, TrapActiveType, TrapActiveDurationType, TrapPrefab, CardImage)
TABLE(TRAPGRADEDATA, ID, TrapEnableTime, TrapActiveStartTime, TrapActiveDurationTime, TrapActiveApplyIntervalTime,
    TrapActionList)
TABLE(TRAPLEVELDATA, ID, TrapEnableTime, TrapActiveStartTime, TrapActiveDurationTime, TrapActiveApplyIntervalTime,
    TrapActionList)
TABLE(UTILCOMMONDATA, ID, UtilType, UtilUsePrefab, CardImage)
TABLE(UTILGRADEDATA, ID, ApplyValue)
TABLE(UTILLEVELDATA, ID, ApplyValue)
TABLE(MONSTERDATA, MonsterID, Small_IconPath, MonsterName, MonsterInfo)

std::string TBL::DeckPicture(int card) {
  const int first = GradeKey(card, 1);
  if (const auto support = SUPPORTGRADEDATA_TABLE::FindById(first)) return support->ImagePathDeck;
  const auto character = CHARACTERGRADEDATA_TABLE::FindById(first);
  return character ? character->ImagePathDeck : "";
}
