// Requests about the card packs in the lobby's four slots. Unpacking a card pack takes time, and the player can reserve
// the pack that will be unpacked next. CardPack (account.h) explains the times that are stored for this.
#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/collection_generated.h"
#include "protocol/rules.h"
#include "tables/card_pack_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum PackResult { NotPossible = 1, CannotAfford = 4 };

int UnpackingSeconds(const Account& account, const CardPack& pack) {
  const int seconds = TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack.id, pack.player_class))->UnpackingTime;
  return HasSeasonPass(account) ? TBL::ShortenedTime(seconds, GameConstant("SeasonPassBonusOpenTime")->FloatValue)
                                : seconds;
}

// How many seconds remain until the pack is ready, or would be ready if its unpacking began now.
std::int64_t SecondsLeft(const Account& account, const CardPack& pack, std::int64_t now) {
  if (!pack.unpacking_start) return UnpackingSeconds(account, pack);
  // `now` is rounded down, so up to one more second may have passed. The player must not pay for this second.
  return pack.ready_at - now - 1;
}

// Returns when the last pack whose unpacking has begun is ready, or 0 if there is no such pack.
std::int64_t LastReadyTime(const Account& account) {
  std::int64_t time = 0;
  for (const CardPack& pack : account.packs) time = std::max(time, pack.ready_at);
  return time;
}

void StartUnpacking(const Account& account, CardPack& pack, std::int64_t start) {
  pack.unpacking_start = start;
  pack.ready_at = start + UnpackingSeconds(account, pack);
  pack.earliest_start = 0;
}

void Refuse(Session& session, const Account& account, PackResult result) {
  session.Send<S2C_User_CardPack_Open>({.NResult = result, .NADCount = account.packs_opened_by_ads});
}

// Gives the player the contents of the pack. `paid` is what the player has paid to open the pack early.
void Open(Session& session, Account& account, size_t slot, const List<Item>& paid, std::int64_t now) {
  CardPack& pack = account.packs[slot];
  const OpenedPack opened = OpenPack(account, pack.id, pack.player_class);
  pack = {};
  session.Send<S2C_User_CardPack_Open>({.StChangedCardPackInfo = ToRecord(slot, pack),
      .StChangedItemInfoList = ToRecords(opened.items),
      .StChangedCardInfoList = ToRecords(opened.cards),
      .StUsedItemInfoList = ToRecords(paid),
      .StCountOverInfoList = ToRecords(opened.surplus),
      .NADCount = account.packs_opened_by_ads});
  // If this pack was opened before it was ready, the reserved pack had to wait for it until now, however long ago the
  // others were ready.
  for (CardPack& other : account.packs)
    if (other.IsReserved()) other.earliest_start = now;
  StartReservedPackIfPossible(session, account, now);
}

void OpenForAd(Session& session, Account& account, size_t slot, std::int64_t now) {
  const bool has_ads_left = account.packs_opened_by_ads < GameConstant("CardPackOpenADCount")->IntValue;
  if (!has_ads_left || SecondsLeft(account, account.packs[slot], now) > MaxSecondsLeftForAdvert) {
    Refuse(session, account, NotPossible);
    return;
  }
  ++account.packs_opened_by_ads;
  Open(session, account, slot, {}, now);
}

void StartUnpackingAndAnswer(Session& session, Account& account, size_t slot, std::int64_t now) {
  CardPack& pack = account.packs[slot];
  StartUnpacking(account, pack, now);
  session.Send<S2C_User_CardPack_Open>(
      {.StChangedCardPackInfo = ToRecord(slot, pack), .NADCount = account.packs_opened_by_ads});
}

void OpenForJewels(Session& session, Account& account, size_t slot, std::int64_t now) {
  const auto seconds_left = static_cast<double>(SecondsLeft(account, account.packs[slot], now));
  const int price = TBL::OpeningPrice(seconds_left, GameConstant("CardPack_Open_CashTime")->IntValue,
      GameConstant("CardPack_Open_CashAmount")->IntValue);
  const auto paid = Pay(account, {Id(UserItemType::Cash), price});
  if (!paid) {
    Refuse(session, account, CannotAfford);
    return;
  }
  Open(session, account, slot, *paid, now);
}

bool CanReserve(const Account& account, size_t slot) {
  const bool is_waiting = slot < account.packs.size() && account.packs[slot].id && !account.packs[slot].unpacking_start;
  const bool is_any_reserved = std::ranges::any_of(account.packs, &CardPack::IsReserved);
  return is_waiting && !is_any_reserved && HasSeasonPass(account);
}

}  // namespace

void StartReservedPackIfPossible(Session& session, Account& account, std::int64_t now) {
  const auto reserved = std::ranges::find_if(account.packs, &CardPack::IsReserved);
  const std::int64_t others_ready_at = LastReadyTime(account);
  if (reserved == account.packs.end() || others_ready_at > now) return;
  // The unpacking counts from the moment when the last other pack was ready, even if the player was offline then.
  StartUnpacking(account, *reserved, std::max(others_ready_at, reserved->earliest_start));
  session.Send<S2C_User_CardPack_Update>(ToNumberedRecords(account.packs));
}

void AddCardPackHandlers(GameServer& server) {
  // The player has pressed a card pack. The first of these cases that applies decides what happens:
  //   the pack is ready                        opens it
  //   the player has watched an advertisement  opens it, if it would soon be ready
  //   no pack is being unpacked                starts to unpack it
  //   otherwise                                opens it for jewels
  server.On<C2S_User_CardPack_Open>(
      [&server](Session& session, Account& account, const C2S_User_CardPack_Open& request) {
    const std::int64_t now = server.Now();
    StartReservedPackIfPossible(session, account, now);
    const size_t slot = request.NSlot();
    if (slot >= account.packs.size() || !account.packs[slot].id) {
      Refuse(session, account, NotPossible);
      return;
    }
    const CardPack& pack = account.packs[slot];
    const bool is_ready = pack.unpacking_start && pack.ready_at <= now;
    // NUseCash is 0 only after the player has watched an advertisement. All other requests have 1, even free ones.
    const bool has_watched_ad = !request.NUseCash();
    const bool is_any_unpacking = LastReadyTime(account) > now;
    if (is_ready) {
      Open(session, account, slot, {}, now);
    } else if (has_watched_ad) {
      OpenForAd(session, account, slot, now);
    } else if (!is_any_unpacking) {
      StartUnpackingAndAnswer(session, account, slot, now);
    } else {
      OpenForJewels(session, account, slot, now);
    }
  });

  server.On<C2S_User_CardPack_ReserveOpen>(
      [&server](Session& session, Account& account, const C2S_User_CardPack_ReserveOpen& request) {
    const size_t slot = request.NSlot();
    if (!CanReserve(account, slot)) {
      session.Refuse<S2C_User_CardPack_ReserveOpen>(NotPossible);
      return;
    }
    account.packs[slot].earliest_start = server.Now();
    session.Send<S2C_User_CardPack_ReserveOpen>(0, ToRecord(slot, account.packs[slot]));
    StartReservedPackIfPossible(session, account, server.Now());
  });
}

}  // namespace backend
