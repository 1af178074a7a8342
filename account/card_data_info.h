#pragma once
#include "engine/values.h"
#include "tables/card_tables.h"

// A card, the number of its copies that the player owns, and its level. The collection, the decks and the screens share
// one object for each card.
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

  void SetCardData(int id, int count, int level);  // the caller must then call CardDataRefresh
  void CardDataRefresh();  // updates NowCardCount and NextCardLevelCount after a change of CardCount or Level
  bool IsEnableLevelup() const;
  float Progress() const;  // NowCardCount / NextCardLevelCount, which may be above 1; 1 at the highest level

  std::string CardClassIcon_Path() const;
  std::string RatingBG_Path() const;
  std::string RatingIcon_Path() const;
  std::string RatingInfoBG_Path() const;
  engine::Color RatingColor() const;
};
