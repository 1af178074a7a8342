#pragma once
#include "tables/card_tables.h"

enum class E_TARGETRANGETYPE;

// A card in a battle: either the content of a slot, which may be empty, or a card that is being drawn.
struct CardInfo {
  int m_iCardID = -1;  // -1: the slot is empty
  int m_iCardGrade = 0, m_iCardLevel = 0;
  E_CARDTYPE m_eCardType{};
  int m_iAttackRange = 0;   // in cells; only for characters
  int ServerSlotIndex = 0;  // for drawn cards: the card's slot in the hand; below 0: the hand was full

  CardInfo() = default;
  CardInfo(int card_id, int card_grade, int card_level, E_CARDTYPE card_type) {
    SetInfo(card_id, card_grade, card_level, card_type);
  }
  void Reset();  // keeps ServerSlotIndex
  void SetInfo(int card_id, int card_grade, int card_level, E_CARDTYPE card_type);

  bool IsValid() const { return m_iCardID != -1; }
  int GradeDataID() const { return TBL::GradeKey(m_iCardID, m_iCardGrade); }
  int LevelDataID() const { return TBL::LevelKey(m_iCardID, m_iCardLevel); }
  bool IsSameCard(const CardInfo& other) const;  // compares id, grade and type, but not the level
  bool IsEnableCombine(const CardInfo& other) const;
  E_SUPPORTTYPE GetSupportType() const;

  // These functions return the team that the first action of a trap card affects, and the range of this action. For
  // other cards, both return 0.
  int GetTrapApplyTeamType() const;  // a SKillApplyType
  E_TARGETRANGETYPE GetTrapApplyTargetRangeType() const;
};

// The cards that are drawn together.
struct RandomBattleCard {
  List<CardInfo> m_RandomCards;
  List<bool> m_BonusRandomCards;  // for each card: whether it is a bonus card, which is shown in a second row

  void AddRandomCard(const CardInfo& random_card, bool is_bonus_draw);  // ignores an empty card
};
