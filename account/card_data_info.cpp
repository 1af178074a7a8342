#include "account/card_data_info.h"

#include "app/veltrane_app.h"
#include "engine/clamped_int.h"
#include "tables/text_tables.h"

using namespace TBL;

// The value of NowCardCount and NextCardLevelCount if there is no further upgrade.
static constexpr int NoUpgrade = -1;

void CardDataInfo::SetCardData(int id, int count, int level) {
  const auto card = CARDDATA_TABLE::FindById(id);
  CardType = card->CardType;
  StartLevel = card->StartCardLv;
  CardRating = card->CardRating;
  CardClassType = card->CardClassType;
  CardName = Text(card->CardName, "??");
  CardID = id;
  CardCount = count;
  Level = level;
  CardDataRefresh();
}

void CardDataInfo::CardDataRefresh() {
  Level = std::max(Level, StartLevel);
  NowCardCount = NextCardLevelCount = NoUpgrade;
  if (Level >= VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel")) return;
  const auto next_upgrade = CARDUPGRADEDATA_TABLE::FindById(UpgradeKey(CardRating, Level));
  if (!next_upgrade) return;
  // The UpgradeCount of a row includes the copies that all earlier upgrades have cost.
  int used_copies = 0;
  if (Level > StartLevel) {
    const auto previous_upgrade = CARDUPGRADEDATA_TABLE::FindById(UpgradeKey(CardRating, Level - 1));
    if (!previous_upgrade) return;
    used_copies = previous_upgrade->UpgradeCount;
  }
  NowCardCount = ClampedSum(CardCount, -used_copies);
  NextCardLevelCount = next_upgrade->UpgradeCount - used_copies;
}

bool CardDataInfo::IsEnableLevelup() const {
  const bool has_upgrade = NowCardCount != NoUpgrade && NextCardLevelCount != NoUpgrade;
  return CardCount > 0 && has_upgrade && NowCardCount >= NextCardLevelCount;
}

float CardDataInfo::Progress() const {
  return NextCardLevelCount > 0 ? static_cast<float>(NowCardCount) / static_cast<float>(NextCardLevelCount) : 1;
}

std::string CardDataInfo::CardClassIcon_Path() const {
  const auto card_class = CARDCLASSDATA_TABLE::FindById(CardClassType);
  return card_class ? card_class->ImagePath : "";
}

static std::string FramePicture(int rating, std::string CARDRATINGFRAMEDATA::* column) {
  const auto frame = CARDRATINGFRAMEDATA_TABLE::FindById(rating);
  return frame ? (*frame).*column : "";
}
std::string CardDataInfo::RatingBG_Path() const { return FramePicture(CardRating, &CARDRATINGFRAMEDATA::CardRatingBG); }
std::string CardDataInfo::RatingIcon_Path() const { return FramePicture(CardRating, &CARDRATINGFRAMEDATA::Ratingicon); }
std::string CardDataInfo::RatingInfoBG_Path() const {
  return FramePicture(CardRating, &CARDRATINGFRAMEDATA::nfo_Ratingicon);
}

engine::Color CardDataInfo::RatingColor() const {
  switch (CardRating) {
    case 1: return {0.8f, 1, 0.5f};
    case 2: return {0.45f, 0.88f, 1};
    case 3: return {0.9f, 0.6f, 1};
    case 4: return {0.9f, 1, 0.7f};
    default: return {};
  }
}
