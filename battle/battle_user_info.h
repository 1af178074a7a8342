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

  void SetCharacterCardData(int CardID, int CardGrade, int CardLevel, bool Enemy) {
    CharacterCardInfo = {CardID, CardGrade, CardLevel};
    IsEnemy = Enemy;
  }
  void AddSupportCardData(int CardID, int CardGrade, int CardLevel) {
    SuppordCards.push_back({CardID, CardGrade, CardLevel});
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
  BattleUserInfo(int iUAID, const std::string& strNickName, int iClass, int iLevel, int iMaxBattleEnergy,
      int iBattleEnergy, ::BattleTeamType eTeamType, ::BattleLocationType eLocationType);
  void Reset() { *this = {}; }

  bool IsMyBattleUserInfo() const;
  int UndisplayedSoulPoint() const { return ClampedDifference(ServerSoulPoint, SoulPoint); }
  void ClearMasterySkills() { MasterySkills.clear(); }
  void AddMasterySkill(int iSkillID);  // ignores an id that is already in the list
  float GetApplyValueMasterySkillByType(E_MASTERYTYPE eType) const;
  void ClearEmoticons() { Emoticons.clear(); }
  void AddEmoticon(int iEmoticonID);  // ignores an id that is already in the list

  void ClearBattleRoundRecordInfo() { DicBattleRoundRecordInfo.clear(); }
  void AddBattleRoundRecordAttackDamageInfo(int CharID, int AttackDamage, bool IsSkillDamage);
  void AddBattleRoundRecordHitDamageInfo(int CharID, int HitDamage);
  void SetBattleRoundRecordFallen(int CharID);  // does nothing if the character has no record
  engine::List<BattleRoundRecordInfo> GetFinalSortAttackDamageOrder() const;  // by damage dealt, the highest first
  engine::List<BattleRoundRecordInfo> GetFinalSortHitDamageOrder() const;     // by damage taken, the highest first

 private:
  BattleRoundRecordInfo& GetOrCreateRecord(int character_id);
};
