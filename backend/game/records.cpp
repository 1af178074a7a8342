#include "backend/game/records.h"

#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/quests.h"
#include "backend/game/rewards.h"
#include "protocol/account_generated.h"
#include "protocol/enums.h"

using namespace NetworkVeltrane;

namespace backend {

Record<ItemInfo> ToRecord(const Item& item) { return Record<ItemInfo>(item.id, item.count); }
Record<st_card_info> ToRecord(const Card& card) { return Record<st_card_info>(card.id, card.level, card.count); }
Record<PostGetCardPackInfo> ToRecord(const OpenedPack& pack) {
  return Record<PostGetCardPackInfo>(pack.id, ToRecords(pack.items), ToRecords(pack.cards), ToRecords(pack.surplus));
}
Record<ItemInfo_CountOver> ToRecord(const Surplus& surplus) {
  return Record<ItemInfo_CountOver>({.NID = surplus.id,
      .NLevel = surplus.level,
      .NCount = surplus.count,
      .NCountOverID = surplus.replacement.id,
      .NCountOverCount = surplus.replacement.count});
}
Record<TicketInfo> ToRecord(const Ticket& ticket) {
  return Record<TicketInfo>(ticket.id, ticket.count, ticket.daily_count, ticket.next_refill);
}
Record<MazeClearInfo> ToRecord(const MazeClear& clear) {
  return Record<MazeClearInfo>(clear.theme, clear.highest_stage);
}
Record<PostInfo> ToRecord(const Mail& mail) {
  const auto type = mail.items.empty() ? PostType::Notice : PostType::Reward;
  return Record<PostInfo>({.PostID = mail.id,
      .PostType = static_cast<int>(type),
      .SenderType = static_cast<int>(SenderType::System),
      .Sender = mail.sender,
      .Title = mail.title,
      .Body = mail.body,
      .CreateTime = mail.sent_at,
      .EndTime = mail.expires_at,
      .Read = mail.is_read,
      .Get = mail.items.empty(),
      .ItemInfoList = ToRecords(mail.items)});
}
Record<SeasonPassInfo> ToRecord(const PassTier& tier) {
  return Record<SeasonPassInfo>(tier.tier, tier.took_paid_reward, tier.took_free_reward);
}
Record<EmoticonInfo> ToRecord(const Emoticon& emoticon) {
  return Record<EmoticonInfo>(emoticon.id, emoticon.slot, emoticon.received_at);
}
Record<SettingInfo> ToRecord(const Setting& setting) {
  return Record<SettingInfo>(static_cast<PushType>(setting.type), setting.is_on);
}
Record<UserSubMissionInfo> ToRecord(const SubMission& step) {
  return Record<UserSubMissionInfo>(step.id, step.count, step.rewarded);
}

Record<st_cardpack_info> ToRecord(size_t slot, const CardPack& pack) {
  return Record<st_cardpack_info>({.NSlot = static_cast<int>(slot),
      .NID = pack.id,
      .NClass = pack.player_class,
      .TOpenTime = pack.unpacking_start,
      .TWaitTime = pack.ready_at,
      .TReserveTime = pack.earliest_start});
}
Record<st_deck_info> ToRecord(size_t slot, const Deck& deck) { return Record<st_deck_info>(slot, deck.cards); }
Record<MasteryDeckInfo> ToRecord(size_t slot, const MasteryDeck& deck) {
  std::vector<Record<MasteryInfo>> masteries;
  for (size_t i = 0; i < deck.levels.size(); ++i) masteries.emplace_back(i + 1, deck.levels[i]);
  return Record<MasteryDeckInfo>(slot, deck.points, masteries);
}
Record<QuestInfo> ToRecord(size_t slot, const Quest& quest) {
  return Record<QuestInfo>(slot, quest.id, static_cast<QuestState>(quest.state), quest.count);
}
Record<DailyRewardInfo> ToRecord(size_t slot, const DailyReward& reward) {
  // At midnight, the player gets new daily rewards. So the wait for the next reward ends at midnight at the latest.
  const std::int64_t next = std::min(reward.next_reward_at, StartOfNextDay(reward.taken_at));
  return Record<DailyRewardInfo>(slot, reward.id, reward.taken_at, next);
}

Record<UserQuestPack> ToRecord(const Quests& quests) {
  const auto [pack, points] = CurrentPack(quests);
  return Record<UserQuestPack>({.NCardPackID = pack,
      .NNeedQuestPoint = points,
      .StDailyRewardInfoList = ToNumberedRecords(quests.daily),
      .StQuestInfoList = ToNumberedRecords(quests.slots),
      .TResetTime = quests.next_renewal,
      .StChangeQuestCostInfo = ToRecord(CostOfChange(quests)),
      .StAddQuestCostInfo = ToRecord(CostOfAddition(quests)),
      .NChangeQuestCount = quests.changes_today,
      .NChangeQuestCountMax = MaxQuestChanges(),
      .NAddQuestCount = quests.additions_today,
      .NAddQuestCountMax = MaxQuestAdditions()});
}

}  // namespace backend
