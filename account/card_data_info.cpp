#include "account/card_data_info.h"

#include "app/veltrane_app.h"
#include "engine/amount.h"
#include "tables/text_tables.h"

using namespace TBL;

void CardDataInfo::SetCardData(int id, int count, int level) {
  const auto card = CARDDATA_TABLE::FindById(id);
  CardType = card->CardType;
  StartLevel = card->StartCardLv;
  CardRating = card->CardRating;
  CardClassType = card->CardClassType;
  CardName = Text(card->CardName, "??");
  CardID = id;
  CardCount = count;
  Level = std::max(level, StartLevel);
}

void CardDataInfo::CardDataRefresh() {
  Level = std::max(Level, StartLevel);
  NowCardCount = NextCardLevelCount = -1;
  if (Level >= VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel")) return;
  const auto step = CARDUPGRADEDATA_TABLE::FindById(UpgradeKey(CardRating, Level));
  if (!step) return;
  int used = 0;  // copies that earlier levels used up
  if (Level > StartLevel) {
    const auto last = CARDUPGRADEDATA_TABLE::FindById(UpgradeKey(CardRating, Level - 1));
    if (!last) return;
    used = last->UpgradeCount;
  }
  NowCardCount = ClampedSum(CardCount, -used);
  NextCardLevelCount = step->UpgradeCount - used;
}

bool CardDataInfo::IsEnableLevelup() const {
  return CardCount > 0 && NowCardCount != -1 && NextCardLevelCount != -1 && NowCardCount >= NextCardLevelCount;
}

float CardDataInfo::Progress() const {
  return NextCardLevelCount > 0 ? static_cast<float>(NowCardCount) / static_cast<float>(NextCardLevelCount) : 1;
}

std::string CardDataInfo::CardClassIcon_Path() const {
  const auto card_class = CARDCLASSDATA_TABLE::FindById(CardClassType);
  return card_class ? card_class->ImagePath : "";
}

static std::string Path(int rating, std::string CARDRATINGFRAMEDATA::* picture) {
  const auto frame = CARDRATINGFRAMEDATA_TABLE::FindById(rating);
  return frame ? (*frame).*picture : "";
}
std::string CardDataInfo::RatingBG_Path() const { return Path(CardRating, &CARDRATINGFRAMEDATA::CardRatingBG); }
std::string CardDataInfo::RatingIcon_Path() const { return Path(CardRating, &CARDRATINGFRAMEDATA::Ratingicon); }
std::string CardDataInfo::RatingInfoBG_Path() const { return Path(CardRating, &CARDRATINGFRAMEDATA::nfo_Ratingicon); }

engine::Color CardDataInfo::RatingColor() const {
  switch (CardRating) {
    case 1: return {0.8f, 1, 0.5f};
    case 2: return {0.45f, 0.88f, 1};
    case 3: return {0.9f, 0.6f, 1};
    case 4: return {0.9f, 1, 0.7f};
    default: return {};
  }
}
