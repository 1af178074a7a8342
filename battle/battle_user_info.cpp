#include "battle/battle_user_info.h"

#include <algorithm>

#include "battle/battle_character.h"
#include "battle/fight.h"
#include "tables/progress_tables.h"

BattleUserInfo::BattleUserInfo(int iUAID, const std::string& strNickName, int iClass, int iLevel, int iMaxBattleEnergy,
    int iBattleEnergy, ::BattleTeamType eTeamType, ::BattleLocationType eLocationType)
    : UAID(iUAID),
      NickName(strNickName),
      Class(iClass),
      Level(iLevel),
      MaxBattleEnergy(iMaxBattleEnergy),
      BattleEnergy(iBattleEnergy),
      BattleTeamType(eTeamType),
      BattleLocationType(eLocationType) {}

bool BattleUserInfo::IsMyBattleUserInfo() const { return UAID == Fight::Instance().context().uaid; }

static void AddIfMissing(engine::List<int>& ids, int id) {
  if (id > 0 && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
}
void BattleUserInfo::AddMasterySkill(int iSkillID) { AddIfMissing(MasterySkills, iSkillID); }
void BattleUserInfo::AddEmoticon(int iEmoticonID) { AddIfMissing(Emoticons, iEmoticonID); }

float BattleUserInfo::GetApplyValueMasterySkillByType(E_MASTERYTYPE eType) const {
  for (const int id : MasterySkills) {
    const auto detail = TBL::MASTERYDETAILDATA_TABLE::FindById(id);
    const auto mastery = detail ? TBL::MASTERYDATA_TABLE::FindById(detail->MasteryNo) : nullptr;
    if (mastery && mastery->MasteryType == eType) return detail->ApplyValue;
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

void BattleUserInfo::AddBattleRoundRecordAttackDamageInfo(int CharID, int AttackDamage, bool IsSkillDamage) {
  BattleRoundRecordInfo& record = GetOrCreateRecord(CharID);
  int& damage = IsSkillDamage ? record.SkillAttackDamage : record.DefaultAttackDamage;
  damage = ClampedSum(damage, AttackDamage);
  record.TotalAttackDamage = ClampedSum(record.DefaultAttackDamage, record.SkillAttackDamage);
}
void BattleUserInfo::AddBattleRoundRecordHitDamageInfo(int CharID, int HitDamage) {
  int& damage = GetOrCreateRecord(CharID).TotalHitDamage;
  damage = ClampedSum(damage, HitDamage);
}
void BattleUserInfo::SetBattleRoundRecordFallen(int CharID) {
  const auto record = DicBattleRoundRecordInfo.find(CharID);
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
