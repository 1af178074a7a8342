#pragma once
#include "engine/values.h"
#include "tables/card_tables.h"

// What the account holds of one card. Collection, decks and screens share the record.
struct CardDataInfo {
  int CardID = 0;
  int CardCount = 0;  // copies; 0 for a card that the player does not own
  int Level = 0, StartLevel = 0;
  int CardRating = 0;
  std::string CardName = {};
  int CardClassType = 0;
  E_CARDTYPE CardType{};
  // Copies available for the next level, and copies required for it. Both are -1 at the highest level.
  int NowCardCount = 0, NextCardLevelCount = 0;
  bool NewCard = false;  // the player has received the card, but not looked at it yet

  void SetCardData(int id, int count, int level);  // call CardDataRefresh afterwards, to update the counts
  void CardDataRefresh();
  bool IsEnableLevelup() const;
  float Progress() const;  // part of the copies required for the next level; more than 1 if there are more

  std::string CardClassIcon_Path() const;
  std::string RatingBG_Path() const;
  std::string RatingIcon_Path() const;
  std::string RatingInfoBG_Path() const;
  engine::Color RatingColor() const;
};
