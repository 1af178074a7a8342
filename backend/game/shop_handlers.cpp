// Requests to buy something with the game's own currencies, to exchange the shop's offers for others, and to redeem
// coupons.
#include <tuple>

#include "backend/game/deeds.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "engine/unicode.h"
#include "protocol/enums.h"
#include "protocol/shop_generated.h"
#include "tables/shop_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum ShopResult { NotPossible = 1, CannotAfford = 4 };

bool IsDoublePress(const Purchase& last, const Purchase& requested) {
  const auto product = [](const Purchase& purchase) {
    return std::tie(purchase.shop, purchase.offer, purchase.item, purchase.rotations, purchase.until);
  };
  return requested.time - last.time < 1 && product(last) == product(requested);
}

struct Product {
  Item goods, price;
  BonusOffer* offer = nullptr;  // the offer in the bonus shop; null if another shop sells the product
};

// Returns nothing if there is no such product, if it is sold out, or if only the app store sells it.
std::optional<Product> FindProduct(Account& account, ShopType shop, int id) {
  if (shop == ShopType::Basic) {
    const auto row = TBL::SHOPDATA_TABLE::FindById(id);
    if (!row || row->ProductID || std::ranges::count(account.emoticons, row->ItemID, &Emoticon::id))
      return std::nullopt;
    return Product{{row->ItemID, row->ItemCount}, {row->MoneyID, row->MoneyCount}};
  }
  const size_t slot = static_cast<size_t>(id) - 1;
  if (shop != ShopType::Bonus || slot >= account.shop.bonus.size() || account.shop.bonus[slot].bought)
    return std::nullopt;
  BonusOffer& offer = account.shop.bonus[slot];
  const auto product = [&](const auto& row) {
    return Product{{row->ItemID, row->ItemAmount}, {row->PriceType, row->PriceAmount}, &offer};
  };
  return offer.random_id ? product(TBL::BONUSSHOPRANDOMDATA_TABLE::FindById(offer.random_id))
                         : product(TBL::BONUSSHOPSEQDATA_TABLE::FindById(offer.sequence_id));
}

}  // namespace

void AddShopHandlers(GameServer& server) {
  server.On<C2S_User_Shop_Buy>([&server](Session& session, Account& account, const C2S_User_Shop_Buy& request) {
    const auto answer = [&](int result, const Reward& reward) {
      session.Send<S2C_User_Shop_Buy>({.NResult = result,
          .EShopType = request.EShopType(),
          .EPackageType = request.EPackageType(),
          .NShopID = request.NShopID(),
          .NItemID = request.NItemID(),
          .StChangedItemInfoList = ToRecords(reward.items),
          .StChangedCardInfoList = ToRecords(reward.cards),
          .StPostGetCardPackInfoList = ToRecords(reward.packs),
          .StCountOverInfoList = ToRecords(reward.surplus)});
    };
    const Purchase requested{request.EShopType(), request.NShopID(), request.NItemID(), account.shop.rotations,
        account.shop.until, server.schedule.now};
    if (IsDoublePress(session.last_purchase, requested)) {
      answer(0, {});
      return;
    }
    const auto product = FindProduct(account, request.EShopType(), request.NShopID());
    // If the offers have changed since the player opened the shop, NShopID may now be the number of another item.
    if (!product || product->goods.id != request.NItemID()) {
      answer(NotPossible, {});
      return;
    }
    const auto changes = Pay(account, product->price);
    if (!changes) {
      answer(CannotAfford, {});
      return;
    }
    Reward reward;
    reward.items = *changes;  // the answer also lists what the player has paid
    Give(account, product->goods, server.Now(), reward);
    session.last_purchase = requested;
    answer(0, reward);
    SendTicketsIfRewarded(session, account, reward);
    if (product->offer) product->offer->bought = true;
    const bool is_sold_out = product->offer || std::ranges::count(account.emoticons, product->goods.id, &Emoticon::id);
    if (is_sold_out) session.Send<S2C_User_Shop_Data>(ShopOffers(account, server.Now()));
    if (product->offer) CountDeed(session, account, Deed::BuyBonus);
  });

  server.On<C2S_User_Shop_Rotate>([&server](Session& session, Account& account, const C2S_User_Shop_Rotate& request) {
    const auto answer = [&](int result, const List<Item>& changes) {
      session.Send<S2C_User_Shop_Rotate>(result, request.EShopType(), request.EPackageType(), ToRecords(changes));
    };
    const bool is_bonus = request.EShopType() == ShopType::Bonus;
    const bool is_class_package =
        request.EShopType() == ShopType::Package && request.EPackageType() == PackageType::Class;
    if (!is_bonus && !is_class_package) {
      answer(NotPossible, {});
      return;
    }
    int& rotations = is_bonus ? account.shop.rotations : account.shop.package_rotations;
    const int next_package = is_class_package ? NextClassPackage(account, server.Now()) : 0;
    const bool has_next_offer = is_bonus || next_package != 0;
    if (rotations >= MaxRotations || !has_next_offer) {
      answer(NotPossible, {});
      return;
    }
    const std::string prefix = is_bonus ? "BonusRotation" : "PackageRotation";
    const Item price{GameConstant(prefix + "ItemID")->IntValue, GameConstant(prefix + "ItemAmount")->IntValue};
    const bool has_watched_ad = !request.NUseCash();
    const auto changes = Pay(account, has_watched_ad ? Item{} : price);
    if (!changes) {
      answer(CannotAfford, {});
      return;
    }
    ++rotations;
    if (is_bonus) {
      FillBonusShop(account.shop);
    } else {
      account.shop.shown_offer = next_package;
    }
    answer(0, *changes);
    session.Send<S2C_User_Shop_Data>(ShopOffers(account, server.Now()));
  });

  server.On<C2S_User_Coupon_Update>(
      [&server](Session& session, Account& account, const C2S_User_Coupon_Update& request) {
    enum { NoSuchCoupon = 1, Used = 2 };
    const auto coupon = server.settings.coupons.find(engine::ToLower(request.SCouponString()));
    if (coupon == server.settings.coupons.end()) {
      session.Refuse<S2C_User_Coupon_Update>(NoSuchCoupon);
      return;
    }
    if (std::ranges::count(account.coupons, coupon->first)) {
      session.Refuse<S2C_User_Coupon_Update>(Used);
      return;
    }
    account.coupons.push_back(coupon->first);
    AddMail(account, "Mail_Coupon", {coupon->second}, server.Now());
    SendMails(session, account);
    session.Send<S2C_User_Coupon_Update>(0);
  });
}

}  // namespace backend
