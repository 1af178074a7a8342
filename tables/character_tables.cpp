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

std::string TBL::CardPicture(int card, CardPictureKind kind, int grade) {
  const auto choose = [kind](const std::string& deck, const std::string& small, const std::string& level_up) {
    switch (kind) {
      case CardPictureKind::Deck: return deck;
      case CardPictureKind::Small: return small;
      default: return level_up;
    }
  };
  const int key = GradeKey(card, grade);
  if (const auto character = CHARACTERGRADEDATA_TABLE::FindById(key))
    return choose(character->ImagePathDeck, character->ImagePathBattle, character->ImagePath);
  if (const auto support = SUPPORTGRADEDATA_TABLE::FindById(key))
    return choose(support->ImagePathDeck, support->ImagePathBox, support->ImagePath);
  if (const auto trap = TRAPCOMMONDATA_TABLE::FindById(card)) return trap->CardImage;
  const auto util = UTILCOMMONDATA_TABLE::FindById(card);
  return util ? util->CardImage : "";
}
