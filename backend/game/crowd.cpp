#include "backend/game/crowd.h"

#include "backend/game/event_modes.h"
#include "backend/game/game_data.h"
#include "backend/game/new_account.h"
#include "backend/game/progress.h"
#include "backend/game/rewards.h"
#include "engine/random.h"
#include "tables/card_tables.h"

using engine::Random;

namespace backend {

// Three syllables; a name comes again only after 4096 numbers.
static std::string MadeUpName(int number) {
  constexpr std::string_view Syllables[] = {
      "ba", "do", "fe", "gi", "ha", "ju", "ka", "lo", "ma", "ne", "pi", "ru", "sa", "te", "vo", "wi"};
  constexpr unsigned Apart = 1103;  // between consecutive numbers, so that their names look unrelated
  std::string name;
  for (unsigned rest = static_cast<unsigned>(number) * Apart; name.size() < 6; rest /= 16) name += Syllables[rest % 16];
  name[0] = static_cast<char>(name[0] - 'a' + 'A');
  return name;
}

void AddCrowd(AccountStore& accounts, int number, const Events& events, std::int64_t now) {
  constexpr int MostTrophies = 9000, TrophiesOfDuel = 20, LongestStreak = 12, MostWonToday = 100;
  List<int> characters;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (card->OnOff && card->CardType == E_CARDTYPE::Character) characters.push_back(card->CardID);
  const auto duel = events.Running(EventModeType::DeathMatchMode, now);
  for (int i = 0; i < number; ++i) {
    Account& account = *accounts.Create();
    FillNewAccount(account, now, FreeLobby);
    account.nickname = MadeUpName(account.uaid);
    account.favourite = characters[Random::Range(0, static_cast<int>(characters.size()))];
    account.created = now - Random::Range(1, 300) * DaySeconds;
    const int trophies = Random::Range(0, MostTrophies);
    account.Add(Id(UserItemType::Trophy), trophies);
    account.standing.trophies = std::max(trophies + Random::Range(-MostWonToday, MostWonToday), 0);
    FollowTrophies(account);
    account.level = account.player_class;
    account.feats.duels = account.feats.season_duels = {trophies / TrophiesOfDuel, trophies / TrophiesOfDuel * 3 / 5};
    if (duel) ValueOf(account.feats.events, duel->EventModeID) = Random::Range(0, LongestStreak);
  }
}

}  // namespace backend
