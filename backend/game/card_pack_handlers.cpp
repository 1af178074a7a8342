// Requests about the card packs in the lobby's four slots. Unpacking a card pack takes time, and the player can reserve
// the pack that will be unpacked next. CardPack contains these times:
//   unpacking_began  start of the unpacking; 0 if it has not begun
//   ready            end of the unpacking
//   reserved         earliest start of the unpacking, for the reserved pack; 0 for all others
#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/collection_generated.h"
#include "tables/card_pack_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum PackResult { NotPossible = 1, CannotAfford = 4 };
constexpr int MaxSecondsLeftForAd = 1800;  // with more time left, an advertisement can't open the pack

int UnpackingTime(const Account& account, const CardPack& pack) {
  const int seconds = TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack.id, pack.player_class))->UnpackingTime;
  const bool has_season_pass = account.Count(Id(UserItemType::SeasonPassTicket)) > 0;
  return has_season_pass ? TBL::ShortenedTime(seconds, GameConstant("SeasonPassBonusOpenTime")->FloatValue) : seconds;
}

bool IsUnpacking(const CardPack& pack, std::int64_t now) { return pack.id && pack.unpacking_began && pack.ready > now; }
bool IsAnyUnpacking(const Account& account, std::int64_t now) {
  return std::ranges::any_of(account.packs, [now](const CardPack& pack) { return IsUnpacking(pack, now); });
}

void StartUnpacking(const Account& account, CardPack& pack, std::int64_t start) {
  pack.unpacking_began = start;
  pack.ready = start + UnpackingTime(account, pack);
  pack.reserved = 0;
}

void Refuse(Session& session, const Account& account, PackResult result) {
  session.Send<S2C_User_CardPack_Open>(result, nullptr, nullptr, nullptr, nullptr, nullptr, account.ads);
}

}  // namespace

// Returns when the last of the other packs is ready; 0 if the unpacking of no other pack has begun.
static std::int64_t ReadyTimeOfOthers(const Account& account, const CardPack& pack) {
  std::int64_t time = 0;
  for (const CardPack& other : account.packs)
    if (&other != &pack && other.id && other.unpacking_began) time = std::max(time, other.ready);
  return time;
}

void StartReservedPack(Session& session, Account& account, std::int64_t now) {
  for (CardPack& pack : account.packs) {
    if (!pack.reserved) continue;
    const std::int64_t others_ready_at = ReadyTimeOfOthers(account, pack);
    if (others_ready_at > now) continue;
    // The last of the other packs may have been ready long ago, while the player was offline. So the unpacking of this
    // pack is dated back to that time, but not to a time before `reserved`.
    StartUnpacking(account, pack, others_ready_at ? std::max(others_ready_at, pack.reserved) : now);
    session.Send<S2C_User_CardPack_Update>(ToNumberedRecords(account.packs));
    return;
  }
}

// Gives the player the contents of the pack, and then starts the unpacking of the reserved pack if possible. `paid` is
// what the player has paid to open the pack early.
static void Open(Session& session, Account& account, size_t slot, const List<Item>& paid, std::int64_t now) {
  CardPack& pack = account.packs[slot];
  const OpenedPack opened = OpenPack(account, pack.id, pack.player_class);
  pack = {};
  session.Send<S2C_User_CardPack_Open>(0, ToRecord(slot, pack), ToRecords(opened.items), ToRecords(opened.cards),
      ToRecords(paid), ToRecords(opened.surplus), account.ads);
  // The reserved pack may have waited for the opened pack until now. So its unpacking starts now at the earliest, even
  // if all other packs were ready long ago.
  for (CardPack& other : account.packs)
    if (other.reserved) other.reserved = now;
  StartReservedPack(session, account, now);
}

void AddCardPackHandlers(GameServer& server) {
  // Opens the pack if it is ready, or if the player has watched an advertisement. If not, starts the unpacking of the
  // pack. While this pack or another one is being unpacked, opens the pack for jewels instead.
  server.On<C2S_User_CardPack_Open>(
      [&server](Session& session, Account& account, const C2S_User_CardPack_Open& request) {
    const std::int64_t now = server.Now();
    StartReservedPack(session, account, now);
    const size_t slot = request.NSlot();
    if (slot >= account.packs.size() || !account.packs[slot].id) {
      Refuse(session, account, NotPossible);
      return;
    }
    CardPack& pack = account.packs[slot];
    const bool is_ready = pack.unpacking_began && pack.ready <= now;
    if (is_ready) {
      Open(session, account, slot, {}, now);
      return;
    }
    // `now` is rounded down, so up to one more second may have passed. The player must not pay for this second.
    const std::int64_t seconds_left = pack.unpacking_began ? pack.ready - now - 1 : UnpackingTime(account, pack);
    // NUseCash is 0 only after the player has watched an advertisement. All other requests have 1, even free ones.
    const bool has_watched_ad = !request.NUseCash();
    if (has_watched_ad) {
      if (account.ads >= GameConstant("CardPackOpenADCount")->IntValue || seconds_left > MaxSecondsLeftForAd) {
        Refuse(session, account, NotPossible);
        return;
      }
      ++account.ads;
      Open(session, account, slot, {}, now);
      return;
    }
    const bool can_start = !pack.unpacking_began && !IsAnyUnpacking(account, now);
    if (can_start) {
      StartUnpacking(account, pack, now);
      session.Send<S2C_User_CardPack_Open>(0, ToRecord(slot, pack), nullptr, nullptr, nullptr, nullptr, account.ads);
      return;
    }
    const int price = TBL::OpeningPrice(static_cast<double>(seconds_left),
        GameConstant("CardPack_Open_CashTime")->IntValue, GameConstant("CardPack_Open_CashAmount")->IntValue);
    const auto paid = Pay(account, {Id(UserItemType::Cash), price});
    if (!paid) {
      Refuse(session, account, CannotAfford);
      return;
    }
    Open(session, account, slot, *paid, now);
  });

  server.On<C2S_User_CardPack_ReserveOpen>(
      [&server](Session& session, Account& account, const C2S_User_CardPack_ReserveOpen& request) {
    const size_t slot = request.NSlot();
    const bool can_reserve =
        slot < account.packs.size() && account.packs[slot].id && !account.packs[slot].unpacking_began &&
        account.Count(Id(UserItemType::SeasonPassTicket)) > 0 &&
        std::ranges::none_of(account.packs, [](const CardPack& pack) { return pack.reserved != 0; });
    if (!can_reserve) {
      session.Refuse<S2C_User_CardPack_ReserveOpen>(NotPossible);
      return;
    }
    account.packs[slot].reserved = server.Now();
    session.Send<S2C_User_CardPack_ReserveOpen>(0, ToRecord(slot, account.packs[slot]));
    // If no other pack is being unpacked, the unpacking of the reserved pack starts at once.
    StartReservedPack(session, account, server.Now());
  });
}

}  // namespace backend
