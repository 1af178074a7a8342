#pragma once
#include <optional>

#include "battle/card_info.h"
#include "protocol/enums.h"

// Who is to enter with a round's state. Characters come in messages of their own, so that nobody reads these lists.
struct MonsterInfo {
  int m_iCharacterID = 0, m_iPositionIndex = 0, m_iCardID = 0, m_iGrade = 0, m_iLevel = 0;
  bool m_bUseCharacterInfo = false;
  BattleTeamType m_eTeamType{};
};
struct CharacterInfo {
  int m_iCharacterID = 0, m_iPositionIndex = 0, m_iCardID = 0, m_iGrade = 0, m_iLevel = 0, m_iUISlotIndex = 0;
  BattleTeamType m_eTeamType{};
  bool m_isMonster = false;
  List<CardInfo> m_SupportCards = {};

  void AddSupportCard(const CardInfo& card);  // an empty one is ignored
};

// A change of the round's state that waits for its fixed step. With drawn cards it is the draw of a `Wait` that has
// begun, or will.
struct BattleStateCommandInfo {
  BattleGameState m_eBattleGameState{};
  int m_iWaitTime = 0;                // seconds of the set-up
  float m_iPassedTime = 0;            // that are gone, for who comes back
  int m_iCurrentRound = 0;            // 0: the same
  int m_iEnemyDeckSlotCardCount = 0;  // the other's hand
  List<MonsterInfo> m_CreateMonsterInfo;
  List<CharacterInfo> m_CreateCharacterInfo;
  std::optional<RandomBattleCard> m_RandomCardInfo;
  bool ReEnterInfo = false;  // restores a running battle

  BattleStateCommandInfo(BattleGameState eState, bool bReEnterInfo)
      : m_eBattleGameState(eState), ReEnterInfo(bReEnterInfo) {}
  void AddRandomCard(const CardInfo& RandomCard, bool bBonusDraw);
  void AddCreateMonsterInfo(int iCharacterID, int iPositionIndex, int iCardID, int iGrade, int iLevel,
      bool bUseCharacterInfo, BattleTeamType eTeamType);
  void AddCreateCharacterInfo(int iCharacterID, int iPositionIndex, int iCardID, int iGrade, int iLevel,
      const List<CardInfo>& SupportCards, int iUISlotIndex, BattleTeamType eTeamType);
};
