#pragma once
#include "account/user_deck_card_info.h"
#include "engine/object.h"
#include "protocol/enums.h"

namespace NetworkVeltrane {
struct BattleZoneUserInfo;
}

// Someone who takes part in a battle, as the server announced them.
struct BattleGameUserInfo {
  int UserUAID = 0;
  std::string UserName;
  int UserLevel = 0, UserClass = 0, AvatarID = 0;
  engine::List<UserDeckCardInfo> CardDeckList;
  int MaxBattleEnergy = 0, BattleEnergy = 0;
  BattleTeamType TeamType{};
  BattleLocationType LocationType{};
  engine::List<int> MasterySkills, Emoticons;  // MASTERYDETAILDATA; those that they may show
  int UserAIDataID = 0;                        // 0 for a person

  BattleGameUserInfo() = default;
  explicit BattleGameUserInfo(const NetworkVeltrane::BattleZoneUserInfo& record) { UpdateData(record); }
  void Reset() { *this = {}; }
  void UpdateData(const NetworkVeltrane::BattleZoneUserInfo& record);
};
