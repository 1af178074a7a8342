#include "tables/card_tables.h"

#include "tables/table_fields.h"

TABLE(CARDDATA, CardID, OnOff, CardType, SupportType, CardName, CardRating, CardClassType, CharacterType, Gender,
    CardSkillName, CardSkillInfo, CardProfile, VideoPath, StartCardLv, AddSupportEffectPrefab)
TABLE(STATSDATA, ID, MaxHP, StartSp, MaxSp, AttackDamage, Armor, SkillArmor, Range, MoveSpeed, AttackSpeed,
    CriticalStrikeChance, CriticalDamage, List)
TABLE(CARDUPGRADEDATA, ID, CardRating, CardLv, UpgradeCount, ItemID, UpgradeCost, Exp)
TABLE(CARDRATINGFRAMEDATA, ID, CardRatingFrame, CardRatingBG, BattleCardRatingFrame, BattleCardRatingBG,
    RatingTypeFrame, SupportRatingTypeFrame, Ratingicon, nfo_Ratingicon, Result_CardRatingBG)
TABLE(CARDCLASSDATA, CardClassID, ClassName, Tooltip, ImagePath)
TABLE(PLUSSTATSDATA, ID, ApplyText, ApplyNext, CardSkillName, ApplyStatType, ApplyStatVarType, IconPath)
TABLE(CARDPRICEDATA, ID, BuyCost, SellCost)

Shared<const TBL::CARDRATINGFRAMEDATA> TBL::RatingFrame(int rating) {
  return CARDRATINGFRAMEDATA_TABLE::FindById(std::max(rating, 1));
}
