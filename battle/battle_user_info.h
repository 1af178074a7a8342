#pragma once
#include <map>

#include "battle/record_card_info.h"
#include "engine/clamped_int.h"
#include "engine/object.h"
#include "protocol/enums.h"

enum class E_MASTERYTYPE;

// What one character did in the current fight.
struct BattleRoundRecordInfo {
  int CharacterID = -1;
  // The character's card. All 0 if the character had already left the board when this record was created.
  RecordCardInfo CharacterCardInfo;
  engine::List<RecordCardInfo> SuppordCards;
  int TotalAttackDamage = 0;    // damage dealt: DefaultAttackDamage + SkillAttackDamage
  int DefaultAttackDamage = 0;  // damage dealt by normal attacks
  int SkillAttackDamage = 0;
  int TotalHitDamage = 0;  // damage taken
  bool IsEnemy = false;
  bool Fallen = false;

  void SetCharacterCardData(int card_id, int card_grade, int card_level, bool is_enemy) {
    CharacterCardInfo = {card_id, card_grade, card_level};
    IsEnemy = is_enemy;
  }
  void AddSupportCardData(int card_id, int card_grade, int card_level) {
    SuppordCards.push_back({card_id, card_grade, card_level});
  }
};

// A participant of the battle.
struct BattleUserInfo {
  int UAID = 0;  // account id
  std::string NickName;
  int Class = 0, Level = 0;
  int MaxBattleEnergy = 0, BattleEnergy = 0;  // life points
  // The displayed number of soul points, with which players buy cards. -1 until the server has sent the number.
  int SoulPoint = -1;
  // The number of soul charges, which players buy with soul points. In some rounds, the winner's charges are spent to
  // increase the damage to the loser.
  int ChargedSoulPoint = 0;
  int RoundReward_Gold = 0;
  ::BattleTeamType BattleTeamType{};
  ::BattleLocationType BattleLocationType{};
  engine::List<int> MasterySkills;  // ids in the table MASTERYDETAILDATA
  engine::List<int> Emoticons;      // ids of the emoticons that the player may use
  bool BattleGiveup = false;
  std::map<int, BattleRoundRecordInfo> DicBattleRoundRecordInfo;  // by CharacterID
  // The real number of soul points, as sent by the server. When the partner gives soul points, the displayed SoulPoint
  // changes only after an animation.
  int ServerSoulPoint = -1;

  BattleUserInfo() = default;
  BattleUserInfo(int uaid, const std::string& nickname, int player_class, int level, int max_battle_energy,
      int battle_energy, ::BattleTeamType team_type, ::BattleLocationType location_type);
  void Reset() { *this = {}; }

  bool IsMyBattleUserInfo() const;
  int UndisplayedSoulPoint() const { return ClampedDifference(ServerSoulPoint, SoulPoint); }
  void ClearMasterySkills() { MasterySkills.clear(); }
  void AddMasterySkill(int skill_id);  // ignores an id that is already in the list
  float GetApplyValueMasterySkillByType(E_MASTERYTYPE type) const;
  void ClearEmoticons() { Emoticons.clear(); }
  void AddEmoticon(int emoticon_id);  // ignores an id that is already in the list

  void ClearBattleRoundRecordInfo() { DicBattleRoundRecordInfo.clear(); }
  void AddBattleRoundRecordAttackDamageInfo(int character_id, int attack_damage, bool is_skill_damage);
  void AddBattleRoundRecordHitDamageInfo(int character_id, int hit_damage);
  void SetBattleRoundRecordFallen(int character_id);  // does nothing if the character has no record
  engine::List<BattleRoundRecordInfo> GetFinalSortAttackDamageOrder() const;  // by damage dealt, the highest first
  engine::List<BattleRoundRecordInfo> GetFinalSortHitDamageOrder() const;     // by damage taken, the highest first

 private:
  BattleRoundRecordInfo& GetOrCreateRecord(int character_id);
};
