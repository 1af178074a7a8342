#include "battle_view/battle_state_command_info.h"

void CharacterInfo::AddSupportCard(const CardInfo& card) {
  if (card.IsValid())
    m_SupportCards.emplace_back(card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel, card.m_eCardType);
}

void BattleStateCommandInfo::AddRandomCard(const CardInfo& random_card, bool is_bonus_draw) {
  if (!m_RandomCardInfo) m_RandomCardInfo.emplace();
  m_RandomCardInfo->AddRandomCard(random_card, is_bonus_draw);
}

void BattleStateCommandInfo::AddCreateMonsterInfo(int character_id, int position_index, int card_id, int grade,
    int level, bool use_character_info, BattleTeamType team_type) {
  m_CreateMonsterInfo.push_back({character_id, position_index, card_id, grade, level, use_character_info, team_type});
}

void BattleStateCommandInfo::AddCreateCharacterInfo(int character_id, int position_index, int card_id, int grade,
    int level, const List<CardInfo>& support_cards, int ui_slot_index, BattleTeamType team_type) {
  CharacterInfo character{character_id, position_index, card_id, grade, level, ui_slot_index, team_type};
  for (const CardInfo& card : support_cards) character.AddSupportCard(card);
  m_CreateCharacterInfo.push_back(std::move(character));
}
