#include "battle/battle_user_info.h"

#include <algorithm>

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "tables/progress_tables.h"

BattleUserInfo::BattleUserInfo(int uaid, const std::string& nickname, int player_class, int level,
    int max_battle_energy, int battle_energy, ::BattleTeamType team_type, ::BattleLocationType location_type)
    : UAID(uaid),
      NickName(nickname),
      Class(player_class),
      Level(level),
      MaxBattleEnergy(max_battle_energy),
      BattleEnergy(battle_energy),
      BattleTeamType(team_type),
      BattleLocationType(location_type) {}

bool BattleUserInfo::IsMyBattleUserInfo() const { return UAID == Fight::Instance().context().uaid; }

static void AddIfMissing(engine::List<int>& ids, int id) {
  if (id > 0 && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
}
void BattleUserInfo::AddMasterySkill(int skill_id) { AddIfMissing(MasterySkills, skill_id); }
void BattleUserInfo::AddEmoticon(int emoticon_id) { AddIfMissing(Emoticons, emoticon_id); }

float BattleUserInfo::GetApplyValueMasterySkillByType(E_MASTERYTYPE type) const {
  for (const int id : MasterySkills) {
    const auto detail = TBL::MASTERYDETAILDATA_TABLE::FindById(id);
    const auto mastery = detail ? TBL::MASTERYDATA_TABLE::FindById(detail->MasteryNo) : nullptr;
    if (mastery && mastery->MasteryType == type) return detail->ApplyValue;
  }
  return 0;
}

// ---- damage statistics of the characters ----

BattleRoundRecordInfo& BattleUserInfo::GetOrCreateRecord(int character_id) {
  const auto [entry, is_new] = DicBattleRoundRecordInfo.try_emplace(character_id);
  BattleRoundRecordInfo& record = entry->second;
  if (!is_new) return record;
  record.CharacterID = character_id;
  if (const auto unit = Fight::Instance().GetCharacter(character_id)) {
    record.SetCharacterCardData(unit->CardID, unit->CardGrade, unit->CardLevel, unit->Enemy);
    for (const CardInfo& card : unit->SupportCards)
      record.AddSupportCardData(card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel);
  }
  return record;
}

void BattleUserInfo::AddBattleRoundRecordAttackDamageInfo(int character_id, int attack_damage, bool is_skill_damage) {
  BattleRoundRecordInfo& record = GetOrCreateRecord(character_id);
  int& damage = is_skill_damage ? record.SkillAttackDamage : record.DefaultAttackDamage;
  damage = ClampedSum(damage, attack_damage);
  record.TotalAttackDamage = ClampedSum(record.DefaultAttackDamage, record.SkillAttackDamage);
}
void BattleUserInfo::AddBattleRoundRecordHitDamageInfo(int character_id, int hit_damage) {
  int& damage = GetOrCreateRecord(character_id).TotalHitDamage;
  damage = ClampedSum(damage, hit_damage);
}
void BattleUserInfo::SetBattleRoundRecordFallen(int character_id) {
  const auto record = DicBattleRoundRecordInfo.find(character_id);
  if (record != DicBattleRoundRecordInfo.end()) record->second.Fallen = true;
}

static engine::List<BattleRoundRecordInfo> SortedDescending(
    const std::map<int, BattleRoundRecordInfo>& records, int BattleRoundRecordInfo::* total) {
  engine::List<BattleRoundRecordInfo> sorted;
  for (const auto& [character, record] : records) sorted.push_back(record);
  std::ranges::stable_sort(sorted, std::greater{}, total);
  return sorted;
}
engine::List<BattleRoundRecordInfo> BattleUserInfo::GetFinalSortAttackDamageOrder() const {
  return SortedDescending(DicBattleRoundRecordInfo, &BattleRoundRecordInfo::TotalAttackDamage);
}
engine::List<BattleRoundRecordInfo> BattleUserInfo::GetFinalSortHitDamageOrder() const {
  return SortedDescending(DicBattleRoundRecordInfo, &BattleRoundRecordInfo::TotalHitDamage);
}
