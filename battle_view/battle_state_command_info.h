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

  BattleStateCommandInfo(BattleGameState state, bool is_reentry) : m_eBattleGameState(state), ReEnterInfo(is_reentry) {}
  void AddRandomCard(const CardInfo& random_card, bool is_bonus_draw);
  void AddCreateMonsterInfo(int character_id, int position_index, int card_id, int grade, int level,
      bool use_character_info, BattleTeamType team_type);
  void AddCreateCharacterInfo(int character_id, int position_index, int card_id, int grade, int level,
      const List<CardInfo>& support_cards, int ui_slot_index, BattleTeamType team_type);
};
