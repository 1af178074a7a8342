#include "backend/game/shop.h"

#include <algorithm>
#include <map>

#include "backend/game/game_data.h"
#include "engine/random.h"
#include "protocol/enums.h"
#include "tables/item_tables.h"
#include "tables/shop_tables.h"

using namespace NetworkVeltrane;

namespace backend {

// One offer from the sequence, and others by chance.
void FillBonusShop(Shop& shop) {
  const auto& sequence = TBL::BONUSSHOPSEQDATA_TABLE::RowsRef();
  const int last = shop.bonus.empty() ? 0 : shop.bonus[0].sequence;
  const auto next = std::ranges::find_if(sequence, [&](const auto& row) { return row->SequenceID > last; });
  shop.bonus = {{(next == sequence.end() ? sequence.at(0) : *next)->SequenceID, 0, false}};

  std::map<int, List<int>> groups;  // each gives one
  for (const auto& row : TBL::BONUSSHOPRANDOMDATA_TABLE::RowsRef()) groups[row->BonusRandomID].push_back(row->RandomID);
  for (const auto& [_, offers] : groups)
    shop.bonus.push_back(
        {0, offers[static_cast<size_t>(engine::Random::Range(0, static_cast<int>(offers.size())))], false});
}

void RenewShop(Account& account, std::int64_t now) {
  if (now < account.shop.until) return;
  account.shop.until = NextDay(now);
  account.shop.rotations = 0;
  FillBonusShop(account.shop);
}

static Record<BonusShopSlotInfo> ToRecord(size_t slot, const BonusOffer& offer) {
  const auto record = [&](const auto& row) {
    return Record<BonusShopSlotInfo>(slot + 1, row->ItemID, row->ItemAmount, row->PriceType, row->PriceAmount,
        offer.bought, offer.sequence, offer.random);
  };
  return offer.random ? record(TBL::BONUSSHOPRANDOMDATA_TABLE::FindById(offer.random))
                      : record(TBL::BONUSSHOPSEQDATA_TABLE::FindById(offer.sequence));
}

Record<UserShopPack> ShopOffers(const Account& account, std::int64_t now) {
  const auto season = CurrentSeason(now);
  const auto pass = season ? TBL::SEASONPASSSHOPDATA_TABLE::FindById(season->SeasonID) : nullptr;
  const Record<SeasonPassShopInfo> season_pass(pass ? pass->SeasonID : 0, pass ? pass->PVEPlayCountPlus : 0,
      pass ? pass->CoopPlayCountPlus : 0, account.Count(static_cast<int>(UserItemType::SeasonPassTicket)),
      pass ? pass->SeasonID : 0, season ? EndOfDay(season->EndDay) : 0);

  const auto bought = [&](int package) {
    const auto found = std::ranges::find(account.shop.packages, package, &Item::id);
    return found == account.shop.packages.end() ? 0 : found->count;
  };
  std::vector<Record<PackageShopInfo>> packages;
  for (const auto& row : TBL::ALLPACKAGEDATA_TABLE::RowsRef())
    if (StartOfDay(row->StartDay) <= now && now < EndOfDay(row->EndDay))
      packages.emplace_back(PackageType::All, row->AllPackageID, 0, row->PackageSlot, row->PackageID,
          bought(row->PackageID), row->BuyCount, 0, 0, 0);

  // The other half of the offers are those that an event puts in the place of their neighbours.
  const auto& rows = TBL::SHOPDATA_TABLE::RowsRef();
  std::vector<Record<BasicShopInfo>> basic;
  for (const auto& row : rows)
    if (std::ranges::none_of(rows, [&](const auto& one) { return one->TwicePointIDForClient == row->ShopID; }))
      basic.emplace_back(row->ShopID, row->ItemID, row->TwicePointIDForClient, row->ItemCount, row->MoneyID,
          row->MoneyCount, row->ProductID, row->ItemSlot);

  std::vector<Record<BonusShopSlotInfo>> slots;
  for (size_t i = 0; i < account.shop.bonus.size(); ++i) slots.push_back(ToRecord(i, account.shop.bonus[i]));
  return Record<UserShopPack>(season_pass, packages,
      Record<BonusShopInfo>(slots, account.shop.rotations, MostRotations, account.shop.until), basic);
}

}  // namespace backend
