#pragma once
#include "engine/values.h"
#include "tables/card_tables.h"

// A card, its level, and the copies that the player has received. The collection, the decks and the screens share
// one object for each card.
struct CardDataInfo {
  int CardID = 0;
  int CardCount = 0;  // received copies, including those that upgrades have used; 0 if the player does not own the card
  int Level = 0, StartLevel = 0;
  int CardRating = 0;
  std::string CardName = {};
  int CardClassType = 0;
  E_CARDTYPE CardType{};
  int NowCardCount = 0;        // received copies that upgrades have not used yet; -1 at the highest level
  int NextCardLevelCount = 0;  // how many copies the next upgrade uses; -1 at the highest level
  bool NewCard = false;        // marks a card that the player has just received for the first time

  void SetCardData(int id, int count, int level);
  void CardDataRefresh();  // updates NowCardCount and NextCardLevelCount after a change of CardCount or Level
  bool IsEnableLevelup() const;
  float Progress() const;  // NowCardCount / NextCardLevelCount, so it can be above 1; always 1 at the highest level

  std::string CardClassIcon_Path() const;
  std::string RatingBG_Path() const;
  std::string RatingIcon_Path() const;
  std::string RatingInfoBG_Path() const;
  engine::Color RatingColor() const;
};
