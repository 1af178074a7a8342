#include "backend/game/zone_player.h"

#include <algorithm>

#include "backend/game/rewards.h"

using namespace NetworkVeltrane;

namespace backend {

float ZonePlayer::MasteryValue(E_MASTERYTYPE type) const {
  float sum = 0;
  for (const int id : masteries)
    if (const auto detail = TBL::MASTERYDETAILDATA_TABLE::FindById(id);
        detail && TBL::MASTERYDATA_TABLE::FindById(detail->MasteryNo)->MasteryType == type)
      sum += detail->ApplyValue;
  return sum;
}

int ZonePlayer::CountCardsInHand() const {
  return static_cast<int>(std::ranges::count_if(hand, [](const ZoneSlot& slot) { return slot.card.id != 0; }));
}

ZonePlayer PlayerOf(const Account& account) {
  ZonePlayer player;
  player.uaid = account.uaid;
  player.name = account.nickname;
  player.player_class = account.player_class;
  player.level = account.level;
  player.avatar = account.avatar;
  player.trophies = account.Count(Id(UserItemType::Trophy));
  for (const int card : account.decks[account.deck].cards) player.deck.push_back({card, 1, account.LevelOf(card)});
  const List<int>& levels = account.masteries[account.mastery_deck].levels;
  for (size_t i = 0; i < levels.size(); ++i)
    if (levels[i] > 0) player.masteries.push_back(TBL::MasteryKey(static_cast<int>(i) + 1, levels[i]));
  List<Emoticon> by_slot = account.emoticons;
  std::ranges::sort(by_slot, {}, &Emoticon::slot);
  for (const Emoticon& emoticon : by_slot)
    if (emoticon.slot > 0) player.emoticons.push_back(emoticon.id);
  return player;
}

ZonePlayer ComputerOf(const TBL::EVENTMODEAIDATA& row) {
  ZonePlayer player;
  player.uaid = -row.EventAI_ID;
  player.name = row.EventAI_Name;
  player.player_class = TBL::ClassOfTrophies(row.EventAI_Trophy);
  player.level = row.EventAI_Level;
  player.trophies = row.EventAI_Trophy;
  player.avatar = row.EventAI_AVTID;
  player.computer_id = row.EventAI_ID;
  for (const auto& [card, level] : TBL::DeckOf(row)) player.deck.push_back({card, 1, level});
  return player;
}

ZonePlayer ComputerSimilarTo(const ZonePlayer& player, const List<PastBattle>& past_battles) {
  const auto battles_since_last_meeting = [&](const TBL::EVENTMODEAIDATA& row) {
    const auto uaid_of_other = [](const PastBattle& battle) { return battle.other.uaid; };
    return std::ranges::find(past_battles, -row.EventAI_ID, uaid_of_other) - past_battles.begin();
  };
  const auto nearest = std::ranges::min_element(TBL::EVENTMODEAIDATA_TABLE::RowsRef(), {}, [&](const auto& row) {
    return std::pair(std::abs(row->EventAI_Trophy - player.trophies), -battles_since_last_meeting(*row));
  });
  ZonePlayer computer = ComputerOf(**nearest);
  computer.player_class = player.player_class;
  return computer;
}

Record<BattleZoneUserInfo> ToRecord(const ZonePlayer& player) {
  std::vector<Record<st_battle_deck_info>> deck;
  for (const ZoneCard& card : player.deck) deck.emplace_back(deck.size(), card.id, card.level);
  return Record<BattleZoneUserInfo>({.UAID = player.uaid,
      .NickName = player.name,
      .BattleEnergyMax = player.max_life,
      .BattleEnergy = player.life,
      .TeamType = player.team,
      .LocationType = player.location,
      .Class = player.player_class,
      .Level = player.level,
      .DeckInfo = deck,
      .MasterySkills = player.masteries,
      .Emoticons = player.emoticons,
      .AvatarID = player.avatar,
      .AIDataID = player.computer_id});
}

Record<NetworkVeltrane::CardInfo> ToRecord(const ZoneCard& card) {
  return Record<NetworkVeltrane::CardInfo>(card.id, card.grade, card.level);
}
Record<BattleCardInfo> ToRecord(const ZoneSlot& slot) {
  return Record<BattleCardInfo>(ToRecord(slot.card), ToRecords(slot.supports));
}

}  // namespace backend
