#include "battle_view/battle_state_command_info.h"

void CharacterInfo::AddSupportCard(const CardInfo& card) {
  if (card.IsValid())
    m_SupportCards.emplace_back(card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel, card.m_eCardType);
}

void BattleStateCommandInfo::AddRandomCard(const CardInfo& RandomCard, bool bBonusDraw) {
  if (!m_RandomCardInfo) m_RandomCardInfo.emplace();
  m_RandomCardInfo->AddRandomCard(RandomCard, bBonusDraw);
}

void BattleStateCommandInfo::AddCreateMonsterInfo(int iCharacterID, int iPositionIndex, int iCardID, int iGrade,
    int iLevel, bool bUseCharacterInfo, BattleTeamType eTeamType) {
  m_CreateMonsterInfo.push_back({iCharacterID, iPositionIndex, iCardID, iGrade, iLevel, bUseCharacterInfo, eTeamType});
}

void BattleStateCommandInfo::AddCreateCharacterInfo(int iCharacterID, int iPositionIndex, int iCardID, int iGrade,
    int iLevel, const List<CardInfo>& SupportCards, int iUISlotIndex, BattleTeamType eTeamType) {
  CharacterInfo character{iCharacterID, iPositionIndex, iCardID, iGrade, iLevel, iUISlotIndex, eTeamType};
  for (const CardInfo& card : SupportCards) character.AddSupportCard(card);
  m_CreateCharacterInfo.push_back(std::move(character));
}
