#include "backend/game/shop.h"

#include <algorithm>
#include <map>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/rewards.h"
#include "engine/random.h"
#include "protocol/account_generated.h"
#include "protocol/enums.h"
#include "protocol/shop_generated.h"
#include "tables/item_tables.h"
#include "tables/shop_tables.h"

using namespace NetworkVeltrane;

namespace backend {

// The first offer is the next one of a fixed sequence. The others are random, but differ from those before, since
// players pay to get other offers.
void FillBonusShop(Shop& shop) {
  const auto& sequence = TBL::BONUSSHOPSEQDATA_TABLE::RowsRef();
  const int last = shop.bonus.empty() ? 0 : shop.bonus[0].sequence_id;
  const auto next = std::ranges::find_if(sequence, [&](const auto& row) { return row->SequenceID > last; });
  const List<BonusOffer> old_offers =
      std::exchange(shop.bonus, {{(next == sequence.end() ? sequence.at(0) : *next)->SequenceID, 0, false}});
  const auto is_old = [&](int id) { return std::ranges::count(old_offers, id, &BonusOffer::random_id) > 0; };

  std::map<int, List<int>> groups;  // each group gives one offer
  for (const auto& row : TBL::BONUSSHOPRANDOMDATA_TABLE::RowsRef()) groups[row->BonusRandomID].push_back(row->RandomID);
  for (auto& [_, offers] : groups) {
    if (!std::ranges::all_of(offers, is_old)) std::erase_if(offers, is_old);
    shop.bonus.push_back({0, offers[engine::Random::Range(0, static_cast<int>(offers.size()))], false});
  }
}

void RenewShop(Account& account, std::int64_t now) {
  if (now < account.shop.until) return;
  account.shop.until = StartOfNextDay(now);
  account.shop.rotations = account.shop.package_rotations = 0;
  FillBonusShop(account.shop);
}

// ---- packages for one player ----

namespace {

// A package that is offered to players who have reached a certain class or level, or got a certain card.
struct PersonalPackage {
  PackageType type{};
  int row_id = 0;      // in the type's table: CLASSPACKAGEDATA, LVUPPACKAGEDATA or CARDPACKAGEDATA
  int required = 0;    // the class, the level or the card's id
  int package_id = 0;  // in PACKAGEDATA
  int max_purchases = 0;
  int seconds = 0;  // how long the package is offered
};

List<PersonalPackage> PersonalPackages() {
  List<PersonalPackage> all;
  for (const auto& row : TBL::CLASSPACKAGEDATA_TABLE::RowsRef())
    all.push_back(
        {PackageType::Class, row->ClassPackageID, row->ClassLv, row->PackageID, row->BuyCount, row->PackageTime});
  for (const auto& row : TBL::LVUPPACKAGEDATA_TABLE::RowsRef())  // in this table, ClassLv is the player's level
    all.push_back(
        {PackageType::LevelUP, row->LvUpPackageID, row->ClassLv, row->PackageID, row->BuyCount, row->PackageTime});
  for (const auto& row : TBL::CARDPACKAGEDATA_TABLE::RowsRef())
    all.push_back(
        {PackageType::Card, row->CardPackageID, row->CardID, row->PackageID, row->BuyCount, row->PackageTime});
  return all;
}

bool HasReached(const Account& account, const PersonalPackage& package) {
  switch (package.type) {
    case PackageType::Class: return account.player_class >= package.required;
    case PackageType::LevelUP: return account.level >= package.required;
    default: return account.LevelOf(package.required) > 0;
  }
}

const PackageOffer* FindOffer(const Account& account, const PersonalPackage& package) {
  const auto offer = std::ranges::find_if(account.shop.offers, [&](const PackageOffer& other) {
    return other.type == static_cast<int>(package.type) && other.row_id == package.row_id;
  });
  return offer == account.shop.offers.end() ? nullptr : &*offer;
}

// The class packages that are offered now: ids in CLASSPACKAGEDATA.
List<int> OfferedClassPackages(const Account& account, std::int64_t now) {
  List<int> rows;
  for (const PackageOffer& offer : account.shop.offers)
    if (offer.type == static_cast<int>(PackageType::Class) && offer.until > now) rows.push_back(offer.row_id);
  return rows;
}

}  // namespace

void UpdateOffers(Session& session, Account& account, std::int64_t now) {
  bool has_changed = false;
  for (const PersonalPackage& package : PersonalPackages()) {
    if (FindOffer(account, package) || !HasReached(account, package)) continue;
    account.shop.offers.push_back({static_cast<int>(package.type), package.row_id, now + package.seconds});
    if (package.type == PackageType::Class) account.shop.shown_offer = package.row_id;
    has_changed = true;
  }
  // Offers that are over stay in the list, so that their packages are not offered again.
  for (PackageOffer& offer : account.shop.offers)
    if (offer.until && offer.until <= now) {
      offer.until = 0;
      has_changed = true;
    }
  const List<int> offered = OfferedClassPackages(account, now);
  if (!std::ranges::count(offered, account.shop.shown_offer))
    account.shop.shown_offer = offered.empty() ? 0 : offered.front();
  if (has_changed && session.has_received_account) session.Send<S2C_User_Shop_Data>(ShopOffers(account, now));
}

int NextClassPackage(const Account& account, std::int64_t now) {
  const List<int> offered = OfferedClassPackages(account, now);
  if (offered.size() < 2) return 0;
  const auto shown = std::ranges::find(offered, account.shop.shown_offer);
  return shown == offered.end() || shown + 1 == offered.end() ? offered.front() : shown[1];
}

// ---- all offers ----

static Record<BonusShopSlotInfo> ToRecord(size_t slot, const BonusOffer& offer) {
  const auto record = [&](const auto& row) {
    return Record<BonusShopSlotInfo>({.NShopID = static_cast<int>(slot) + 1,
        .NItemID = row->ItemID,
        .NItemCount = row->ItemAmount,
        .NCostID = row->PriceType,
        .NCostCount = row->PriceAmount,
        .NBuyCount = offer.bought,
        .NSequenceID = offer.sequence_id,
        .NRandomID = offer.random_id});
  };
  return offer.random_id ? record(TBL::BONUSSHOPRANDOMDATA_TABLE::FindById(offer.random_id))
                         : record(TBL::BONUSSHOPSEQDATA_TABLE::FindById(offer.sequence_id));
}

static RecordList<PackageShopInfo> OfferedPackages(const Account& account, std::int64_t now) {
  RecordList<PackageShopInfo> packages;
  for (const auto& row : TBL::ALLPACKAGEDATA_TABLE::RowsRef())
    if (StartOfDay(row->StartDay) <= now && now < EndOfDay(row->EndDay))
      packages.push_back({.EPackageType = PackageType::All,
          .NShopID = row->AllPackageID,
          .NPackageSlot = row->PackageSlot,
          .NPackageID = row->PackageID,
          .NBuyCount = FindNumber(account.shop.bought_packages, row->PackageID),
          .NBuyCountMax = row->BuyCount});
  const bool can_exchange_package = OfferedClassPackages(account, now).size() > 1;
  for (const PersonalPackage& package : PersonalPackages()) {
    const PackageOffer* const offer = FindOffer(account, package);
    const bool is_for_class = package.type == PackageType::Class;
    if (!offer || offer->until <= now || (is_for_class && account.shop.shown_offer != package.row_id)) continue;
    packages.push_back({.EPackageType = package.type,
        .NShopID = package.row_id,
        .NShopValue = package.required,
        .NPackageSlot = package.row_id,
        .NPackageID = package.package_id,
        .NBuyCount = FindNumber(account.shop.bought_packages, package.package_id),
        .NBuyCountMax = package.max_purchases,
        .TLimitTime = offer->until,
        .NRotationCount = is_for_class ? account.shop.package_rotations : 0,
        .NRotationCountMax = is_for_class && can_exchange_package ? MaxRotations : 0});
  }
  return packages;
}

// The shop page tells players when its emoticons change. So each emoticon is missing on one day of the cycle.
static bool IsOnOffer(const TBL::SHOPDATA& product, std::int64_t now) {
  constexpr int DaysOfCycle = 4;
  const bool is_emoticon = TBL::ITEMDATA_TABLE::FindById(product.ItemID)->ItemType == UserItemType::Emoticon;
  return !is_emoticon || product.ItemSlot % DaysOfCycle != Day(now) % DaysOfCycle;
}

Record<UserShopPack> ShopOffers(const Account& account, std::int64_t now) {
  const auto season = CurrentSeason(now);
  const auto pass = season ? TBL::SEASONPASSSHOPDATA_TABLE::FindById(season->SeasonID) : nullptr;
  const Record<SeasonPassShopInfo> season_pass({.NShopID = pass ? pass->SeasonID : 0,
      .NPVEPlayCountPlus = pass ? pass->PVEPlayCountPlus : 0,
      .NCoopPlayCountPlus = pass ? pass->CoopPlayCountPlus : 0,
      .NBuyCount = account.Count(static_cast<int>(UserItemType::SeasonPassTicket)),
      .NSeasonID = pass ? pass->SeasonID : 0,
      .TSeasonLimitTime = season ? EndOfDay(season->EndDay) : 0});

  // Some rows of SHOPDATA are not products. They only contain the number of items that a product gives during an event,
  // and the product's TwicePointIDForClient refers to them. These rows are left out.
  const auto& rows = TBL::SHOPDATA_TABLE::RowsRef();
  RecordList<BasicShopInfo> basic;
  for (const auto& row : rows)
    if (IsOnOffer(*row, now) &&
        std::ranges::none_of(rows, [&](const auto& other) { return other->TwicePointIDForClient == row->ShopID; }))
      basic.push_back({.NShopID = row->ShopID,
          .NItemID = row->ItemID,
          .NTwicePointID = row->TwicePointIDForClient,
          .NItemCount = row->ItemCount,
          .NMoneyID = row->MoneyID,
          .NMoneyCount = row->MoneyCount,
          .NProductID = row->ProductID,
          .NItemSlot = row->ItemSlot});

  std::vector<Record<BonusShopSlotInfo>> slots;
  for (size_t i = 0; i < account.shop.bonus.size(); ++i) slots.push_back(ToRecord(i, account.shop.bonus[i]));
  return Record<UserShopPack>(season_pass, OfferedPackages(account, now),
      Record<BonusShopInfo>(slots, account.shop.rotations, MaxRotations, account.shop.until), basic);
}

// ---- products that the app store sells ----

// How many tickets of this type the pass adds each day.
static int DailyTickets(const TBL::SEASONPASSSHOPDATA& pass, int ticket) {
  switch (static_cast<UserItemType>(ticket)) {
    case UserItemType::PVETicket: return pass.PVEPlayCountPlus;
    case UserItemType::CoopTicket: return pass.CoopPlayCountPlus;
    default: return 0;
  }
}

void ChangePassTickets(Account& account, int season, int added_passes) {
  const auto pass = TBL::SEASONPASSSHOPDATA_TABLE::FindById(season);
  if (!pass) return;
  for (Ticket& ticket : account.tickets) {
    const int change = DailyTickets(*pass, ticket.id) * added_passes;
    ticket.daily_count += change;
    ticket.count = std::max(0, ticket.count + change);
  }
}

static void DeliverSeasonPass(Session& session, Account& account, std::int64_t now) {
  PastSeason& past = account.standing.past_season;
  const bool has_season_begun = past.settled;  // for this account
  const bool is_owned = has_season_begun ? HasSeasonPass(account) : past.has_bought_pass;
  if (is_owned) throw std::runtime_error("the season pass is owned already");
  if (!has_season_begun) {
    past.has_bought_pass = true;  // BeginSeason will give the pass when it begins the new season for this account
    return;
  }
  GivePresent(session, account, {Id(UserItemType::SeasonPassTicket), 1}, now);
  session.Send<S2C_User_Shop_Data>(ShopOffers(account, now));
}

// The goods of a product from the shop's basic offers, which are not packages. Empty if there is no such product.
static List<Item> FindBasicGoods(int product) {
  for (const auto& row : TBL::SHOPDATA_TABLE::RowsRef()) {
    if (row->ProductID != product) continue;
    // During an event, TwicePointEvent is not empty, and the number of items is in the row whose id is
    // TwicePointIDForClient.
    const auto event_row = TBL::SHOPDATA_TABLE::FindById(row->TwicePointEvent.empty() ? 0 : row->TwicePointIDForClient);
    return {{row->ItemID, (event_row ? event_row : row)->ItemCount}};
  }
  return {};
}

void DeliverPurchase(Session& session, Account& account, int product, std::int64_t now) {
  const auto season = CurrentSeason(now);
  const auto pass = season ? TBL::SEASONPASSSHOPDATA_TABLE::FindById(season->SeasonID) : nullptr;
  if (pass && pass->ProductID == product) {
    DeliverSeasonPass(session, account, now);
    return;
  }
  List<Item> goods = FindBasicGoods(product);
  for (const auto& row : TBL::PACKAGEDATA_TABLE::RowsRef()) {
    if (row->ProductID != product) continue;
    for (size_t i = 0; i < row->ItemID.size(); ++i) goods.push_back({row->ItemID[i], row->ItemCount[i]});
    ++FindOrAddNumber(account.shop.bought_packages, row->PackageID);
  }
  if (goods.empty()) throw std::runtime_error("there is no such product");
  // Jewels that were bought with money are counted as a separate item, ChargedCash.
  for (Item& item : goods)
    if (item.id == Id(UserItemType::Cash)) item.id = Id(UserItemType::ChargedCash);
  AddMail(account, "Mail_Purchase", goods, now);
  // Purchases come first in the mail box, so that even a full box shows them, and stay there for a year.
  std::ranges::rotate(account.mails, account.mails.end() - 1);
  account.mails.front().expires_at = now + 365 * DaySeconds;
  SendMails(session, account);
  session.Send<S2C_User_Shop_Data>(ShopOffers(account, now));
}

}  // namespace backend
