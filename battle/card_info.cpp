#include "battle/card_info.h"

#include "tables/character_tables.h"
#include "tables/skill_tables.h"
#include "tables/text_tables.h"

void CardInfo::Reset() {
  const int slot = ServerSlotIndex;
  *this = {};
  ServerSlotIndex = slot;
}

void CardInfo::SetInfo(int card_id, int card_grade, int card_level, E_CARDTYPE card_type) {
  m_iCardID = card_id;
  m_iCardGrade = card_grade;
  m_iCardLevel = card_level;
  m_eCardType = card_type;
  if (card_type != E_CARDTYPE::Character) return;
  const auto grade = TBL::CHARACTERGRADEDATA_TABLE::FindById(GradeDataID());
  const auto level = card_level < 2 ? nullptr : TBL::CHARACTERLEVELDATA_TABLE::FindById(LevelDataID());
  m_iAttackRange = (grade ? grade->Range : 0) + (level ? level->Range : 0);
}

bool CardInfo::IsSameCard(const CardInfo& other) const {
  return m_iCardID == other.m_iCardID && m_iCardGrade == other.m_iCardGrade && m_eCardType == other.m_eCardType;
}

bool CardInfo::IsEnableCombine(const CardInfo& other) const {
  return m_iCardGrade < TBL::GameConstant("MAX_CARD_GRADE")->IntValue && IsSameCard(other);
}

E_SUPPORTTYPE CardInfo::GetSupportType() const {
  const auto row = m_eCardType == E_CARDTYPE::Support ? TBL::CARDDATA_TABLE::FindById(m_iCardID) : nullptr;
  return row ? row->SupportType : E_SUPPORTTYPE::None;
}

static Shared<const TBL::ACTIONDATA> FirstTrapAction(const CardInfo& card) {
  const auto grade =
      card.m_eCardType == E_CARDTYPE::Trap ? TBL::TRAPGRADEDATA_TABLE::FindById(card.GradeDataID()) : nullptr;
  if (grade)
    for (const int id : grade->TrapActionList)
      if (const auto action = TBL::ACTIONDATA_TABLE::FindById(id)) return action;
  return nullptr;
}
int CardInfo::GetTrapApplyTeamType() const {
  const auto action = FirstTrapAction(*this);
  return action ? static_cast<int>(action->TeamType) : 0;
}
E_TARGETRANGETYPE CardInfo::GetTrapApplyTargetRangeType() const {
  const auto action = FirstTrapAction(*this);
  return action ? action->TargetRangeType : E_TARGETRANGETYPE{};
}

void RandomBattleCard::AddRandomCard(const CardInfo& random_card, bool is_bonus_draw) {
  if (!random_card.IsValid()) return;
  m_RandomCards.push_back(random_card);
  m_BonusRandomCards.push_back(is_bonus_draw);
}
