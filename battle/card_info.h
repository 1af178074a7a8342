#pragma once
#include "tables/card_tables.h"

enum class E_TARGETRANGETYPE;

// A card of the battle, in a slot or on its way there.
struct CardInfo {
  int m_iCardID = -1;  // -1: the slot is empty
  int m_iCardGrade = 0, m_iCardLevel = 0;
  E_CARDTYPE m_eCardType{};
  int m_iAttackRange = 0;   // cells, of a character
  int ServerSlotIndex = 0;  // where a drawn card enters the hand; below 0 there was no room

  CardInfo() = default;
  CardInfo(int iCardID, int iCardGrade, int iLevel, E_CARDTYPE eCardType) {
    SetInfo(iCardID, iCardGrade, iLevel, eCardType);
  }
  void Reset();  // the slot of the hand stays
  void SetInfo(int iCardID, int iCardGrade, int iLevel, E_CARDTYPE eCardType);

  bool IsValid() const { return m_iCardID != -1; }
  int GradeDataID() const { return TBL::GradeKey(m_iCardID, m_iCardGrade); }
  int LevelDataID() const { return TBL::LevelKey(m_iCardID, m_iCardLevel); }
  bool IsSameCard(const CardInfo& other) const;  // whatever their levels
  bool IsEnableCombine(const CardInfo& other) const;
  E_SUPPORTTYPE GetSupportType() const;

  // Of a trap, from the first of its actions that exists; else 0.
  int GetTrapApplyTeamType() const;
  E_TARGETRANGETYPE GetTrapApplyTargetRangeType() const;
};

// The cards of one draw, each with its mark of a bonus.
struct RandomBattleCard {
  List<CardInfo> m_RandomCards;
  List<bool> m_BonusRandomCards;

  void AddRandomCard(const CardInfo& RandomCard, bool bBonusDraw);  // an empty one is ignored
};
