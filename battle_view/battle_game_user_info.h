#pragma once
#include "account/user_deck_card_info.h"
#include "engine/object.h"
#include "protocol/enums.h"

namespace NetworkVeltrane {
struct BattleZoneUserInfo;
}

// A participant of a battle. The server sends this data before the battle starts.
struct BattleGameUserInfo {
  int UserUAID = 0;
  std::string UserName;
  int UserLevel = 0, UserClass = 0, AvatarID = 0;
  engine::List<UserDeckCardInfo> CardDeckList;
  int MaxBattleEnergy = 0, BattleEnergy = 0;  // life points
  BattleTeamType TeamType{};
  BattleLocationType LocationType{};
  engine::List<int> MasterySkills;  // MASTERYDETAILDATA ids
  engine::List<int> Emoticons;      // ids of the emoticons that the participant may use
  int UserAIDataID = 0;             // id of the computer player; 0 if the participant is a person

  BattleGameUserInfo() = default;
  explicit BattleGameUserInfo(const NetworkVeltrane::BattleZoneUserInfo& record) { UpdateData(record); }
  void Reset() { *this = {}; }
  void UpdateData(const NetworkVeltrane::BattleZoneUserInfo& record);
};
