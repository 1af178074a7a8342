#pragma once
#include <optional>

#include "battle/card_info.h"
#include "protocol/enums.h"

// MonsterInfo and CharacterInfo are not used at present. The server reports new units in
// S2C_Battle_Zone_Create_Character instead.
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

  void AddSupportCard(const CardInfo& card);  // ignores an empty card
};

// A command from the server. It waits in a queue until BattleManager processes it. There are two kinds:
// - Without m_RandomCardInfo, it begins a phase of the round (m_eBattleGameState).
// - With m_RandomCardInfo, it deals these cards to the player.
struct BattleStateCommandInfo {
  BattleGameState m_eBattleGameState{};
  int m_iWaitTime = 0;                // length of the set-up phase, in seconds
  float m_iPassedTime = 0;            // seconds since the phase began; only set for a player who reconnects
  int m_iCurrentRound = 0;            // 0: the round stays the same
  int m_iEnemyDeckSlotCardCount = 0;  // cards in the opponent's hand
  List<MonsterInfo> m_CreateMonsterInfo;
  List<CharacterInfo> m_CreateCharacterInfo;
  std::optional<RandomBattleCard> m_RandomCardInfo;
  bool ReEnterInfo = false;  // the player has reconnected during the battle

  BattleStateCommandInfo(BattleGameState eState, bool bReEnterInfo)
      : m_eBattleGameState(eState), ReEnterInfo(bReEnterInfo) {}
  void AddRandomCard(const CardInfo& RandomCard, bool bBonusDraw);
  void AddCreateMonsterInfo(int iCharacterID, int iPositionIndex, int iCardID, int iGrade, int iLevel,
      bool bUseCharacterInfo, BattleTeamType eTeamType);
  void AddCreateCharacterInfo(int iCharacterID, int iPositionIndex, int iCardID, int iGrade, int iLevel,
      const List<CardInfo>& SupportCards, int iUISlotIndex, BattleTeamType eTeamType);
};
