#pragma once

// An entry of UserInfoManager::BattleMatchCardList, which contains the cards of all players of a battle.
struct BattleMatchCardInfo {
  int CardID = 0, CardLevel = 0;
};
