#include "backend/game/fake_accounts.h"

#include "backend/game/event_modes.h"
#include "backend/game/game_data.h"
#include "backend/game/new_account.h"
#include "backend/game/progress.h"
#include "backend/game/rewards.h"
#include "engine/random.h"
#include "tables/card_tables.h"

using engine::Random;

namespace backend {

// A name of three syllables. Only numbers that differ by a multiple of 4096 have the same name.
static std::string MadeUpName(int number) {
  constexpr std::string_view Syllables[] = {
      "ba", "do", "fe", "gi", "ha", "ju", "ka", "lo", "ma", "ne", "pi", "ru", "sa", "te", "vo", "wi"};
  constexpr unsigned Factor = 1103;  // makes the names of consecutive numbers look unrelated
  std::string name;
  for (unsigned rest = static_cast<unsigned>(number) * Factor; name.size() < 6; rest /= 16)
    name += Syllables[rest % 16];
  name[0] = static_cast<char>(name[0] - 'a' + 'A');
  return name;
}

void AddFakeAccounts(AccountStore& accounts, int count, const Events& events, std::int64_t now) {
  constexpr int MaxTrophies = 9000, TrophiesPerDuel = 20, MaxWinsInRow = 12, MaxTrophyChange = 100;
  List<int> characters;
  for (const auto& card : TBL::CARDDATA_TABLE::RowsRef())
    if (card->OnOff && card->CardType == E_CARDTYPE::Character) characters.push_back(card->CardID);
  const auto death_match = events.FindRunning(EventModeType::DeathMatchMode, now);
  for (int i = 0; i < count; ++i) {
    Account& account = *accounts.Create();
    FillNewAccount(account, now, TutorialDone);
    account.nickname = MadeUpName(account.uaid);
    account.favourite = characters[Random::Range(0, static_cast<int>(characters.size()))];
    account.created_at = now - Random::Range(1, 300) * DaySeconds;
    const int trophies = Random::Range(0, MaxTrophies);
    account.Add(Id(UserItemType::Trophy), trophies);
    // `standing.trophies` is the number of trophies in the last ranking. Here, it differs a little from `trophies`, so
    // that the next ranking shows a rise or fall since midnight. UpdateStandings then sets it to `trophies`.
    account.standing.trophies = std::max(trophies + Random::Range(-MaxTrophyChange, MaxTrophyChange), 0);
    UpdateClass(account);
    account.level = account.player_class;
    const int duels = trophies / TrophiesPerDuel;
    account.feats.duels = account.feats.season_duels = {.fights = duels, .wins = duels * 3 / 5};
    if (death_match)
      FindOrAddNumber(account.feats.event_progress, death_match->EventModeID) = Random::Range(0, MaxWinsInRow);
  }
}

}  // namespace backend
