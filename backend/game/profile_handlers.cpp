// Requests about names, profiles, past battles and rankings.
#include <algorithm>

#include "backend/game/game_data.h"
#include "backend/game/handlers.h"
#include "backend/game/news.h"
#include "backend/game/rankings.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "engine/clamped_int.h"
#include "engine/unicode.h"
#include "protocol/enums.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"
#include "protocol/rules.h"
#include "tables/mode_tables.h"
#include "tables/text_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum NicknameResult { WrongLength = 1, Taken = 2, CannotAfford = 4, Forbidden = 5 };

// Whether a nickname is neither too short nor too long. As on the client, letters beyond ASCII count twice, and emojis
// four times.
bool HasValidLength(const std::string& name) {
  size_t weight = 0;
  for (const char16_t letter : engine::ToUtf16(name)) weight += letter < 0x80 ? 1 : 2;
  return weight >= 4 && weight <= 16;
}

// Returns false if the name contains blank or invisible letters, or begins with a combining letter. Such a name could
// look empty, or like the name of another player.
bool IsReadable(const std::string& name) {
  const std::u32string letters = engine::ToUtf32(name);
  return !engine::IsCombining(letters.front()) && std::ranges::none_of(letters, [](char32_t letter) {
    return engine::IsBlank(letter) || engine::IsInvisible(letter);
  });
}

bool HasForbiddenWord(const std::string& name) {
  const std::string lower = engine::ToLower(name);
  return std::ranges::any_of(
      TBL::FILTERLINGWORDDATA_TABLE::RowsRef(), [&](const auto& row) { return lower.find(row->Words) != lower.npos; });
}

void AddNicknameHandler(GameServer& server) {
  server.On<C2S_User_Nickname_Change>(
      [&server](Session& session, Account& account, const C2S_User_Nickname_Change& request) {
    // Unicode can write a letter such as é in two ways. Composed returns the same text for both, so that equal names
    // are found below.
    const std::string name = engine::Composed(request.SNickname());
    const auto refuse = [&](NicknameResult result) {
      session.Send<S2C_User_Nickname_Change>(result, account.nickname, nullptr);
    };
    if (!HasValidLength(name)) {
      refuse(WrongLength);
      return;
    }
    if (!IsReadable(name) || HasForbiddenWord(name)) {
      refuse(Forbidden);
      return;
    }
    for (const auto& other : server.accounts.All())
      if (other.get() != &account && engine::ToLower(other->nickname) == engine::ToLower(name)) {
        refuse(Taken);
        return;
      }
    const bool is_first_name = !HasTutorialStep(account.tutorial, TutorialID::CreateNicName);
    const Item price{GameConstant("NickNameChangeCostID")->IntValue, GameConstant("NickNameChangeCostCount")->IntValue};
    const auto paid = Pay(account, is_first_name ? Item{} : price);
    if (!paid) {
      refuse(CannotAfford);
      return;
    }
    account.nickname = name;
    session.Send<S2C_User_Nickname_Change>(0, name, ToRecords(*paid));
  });
}

int ShownRank(int trophies, int rank) { return trophies >= MinTrophiesForRank ? rank : 0; }

void SendProfile(Session& session, const Account& account, int rank, std::int64_t now) {
  Standing standing = account.standing;
  UpdateBestRank(standing, rank);  // the stored best rank is only updated when the player's own trophies change
  const PastSeason& past = standing.past_season;
  const int trophies = standing.trophies;
  // If the player is unknown, `account` is empty and has no decks. The profile then shows 8 empty places for cards.
  const List<int> deck = account.decks.empty() ? List<int>(8) : account.decks[account.deck].cards;
  std::vector<int> levels;
  for (const int id : deck) levels.push_back(account.LevelOf(id));
  int copy_count = 0;
  for (const Card& card : account.cards) copy_count = ClampedSum(copy_count, card.count);
  std::vector<Record<UserMazeInfo>> mazes;
  for (const auto& [stage, play_count] : account.feats.maze_plays)
    mazes.emplace_back(TBL::MazeTheme(stage), stage, play_count, 0);
  std::vector<Record<UserBadgeInfo>> badges;
  for (const Badge& badge : account.feats.badges) badges.emplace_back(badge.id, badge.season_rank);
  const auto season = CurrentSeason(now);
  const Duels &duels = account.feats.duels, &season_duels = account.feats.season_duels;
  session.Send<S2C_User_Profile_Load>({.NUAID = account.uaid,
      .SNickname = account.nickname,
      .NAvatarID = account.avatar,
      .NLevel = account.level,
      .NTrophy = trophies,
      .NDeckList = deck,
      .NLevelList = levels,
      .TAccountCreateTime = account.created_at,
      .StCurrent =
          Record<UserSeasonInfo>(season ? season->SeasonID : 0, trophies, season_duels.fights, season_duels.wins),
      .StPrevious = Record<UserSeasonInfo>(past.id, past.trophies, past.duels.fights, past.duels.wins),
      .StUserPVPInfo = Record<UserPVPInfo>(trophies, duels.fights, duels.wins),
      .StUserMazeInfoList = mazes,
      .StMasteryDeckInfoList = ToNumberedRecords(account.masteries),
      .StBadgeList = badges,
      .NMaxCoopRound = account.feats.best_coop_round,
      .NCurRank = ShownRank(trophies, rank),
      .NPrevRank = ShownRank(past.trophies, past.rank),
      .NPrevTrophy = past.trophies,
      .NMaxAllRank = standing.best_rank,
      .NMaxAllTrophy = standing.best_trophies,
      .NCardCount = static_cast<int>(account.cards.size()),
      .NTotalCardCount = copy_count,
      .NPreferCardID = account.favourite,
      .NClass = ShownClass(account),
      .SUID = account.uid});
}

Record<PlayerRecordInfo> FighterRecord(const Fighter& fighter) {
  return Record<PlayerRecordInfo>({.NUAID = fighter.uaid,
      .SNickname = engine::ToUtf16(fighter.name),
      .NAvatarID = fighter.avatar,
      .NLevel = fighter.level,
      .NTrophy = fighter.trophies,
      .NRewardTrophy = fighter.trophy_change,
      .NDeckList = fighter.deck,
      .NLevelList = fighter.levels,
      .NPerfectCount = fighter.perfect_round_count});
}

}  // namespace

void AddProfileHandlers(GameServer& server) {
  AddNicknameHandler(server);

  server.On<C2S_User_Profile_Load>([&server](Session& session, Account&, const C2S_User_Profile_Load& request) {
    const auto found = server.accounts.Find(request.NUAID());
    if (!found) {
      SendProfile(session, {}, 0, server.Now());  // an empty profile, since the client waits until it gets one
      return;
    }
    SendProfile(session, *found, RankIn(Ranking(server.accounts), *found), server.Now());
  });
  server.On<C2S_User_BattleRecord_Load>([](Session& session, Account& account, const C2S_User_BattleRecord_Load&) {
    RecordList<BattleRecordInfo> battles;
    for (const PastBattle& battle : account.feats.history)
      battles.push_back({.NRecordDate = battle.time,
          .EBattleZoneType = static_cast<BattleZoneType>(battle.type),
          .NRound = battle.rounds,
          .NWin = battle.won,
          .NMazeID = battle.stage_or_opponent,
          .StMyPlayerRecordInfo = FighterRecord(battle.own),
          .StYrPlayerRecordInfo = FighterRecord(battle.other)});
    session.Send<S2C_User_BattleRecord_Load>(battles);
  });

  server.On<C2S_User_Ranking_Load>([&server](Session& session, Account& account, const C2S_User_Ranking_Load&) {
    const std::int64_t now = server.Now();
    const RankedAccounts at_midnight = RankingAtLastMidnight(server.accounts, now);
    RecordList<RankingInfo> top, own_row, past;
    for (int rank = 1; const auto& ranked : Ranking(server.accounts)) {
      const bool is_in_top = rank <= MaxShownRank;
      if (is_in_top || ranked.get() == &account) {
        const int old_rank = RankIn(at_midnight, *ranked);
        const int rise = old_rank ? old_rank - rank : 0;
        auto& rows = is_in_top ? top : own_row;
        rows.push_back({.NRank = rank,
            .NChangeRank = rise,
            .NUAID = ranked->uaid,
            .NPreferCardID = ranked->favourite,
            .SNickname = ranked->nickname,
            .NTrophy = ranked->standing.trophies});
      }
      ++rank;
    }
    for (const auto& ranked : PastRanking(server.accounts)) {
      const PastSeason& season = ranked->standing.past_season;
      past.push_back({.NRank = season.rank,
          .NUAID = ranked->uaid,
          .NPreferCardID = ranked->favourite,
          .SNickname = ranked->nickname,
          .NTrophy = season.trophies});
    }
    const std::int64_t last_midnight = StartOfNextDay(now) - DaySeconds;
    session.Send<S2C_User_Ranking_Load>(top, own_row, past, last_midnight);
  });
}

}  // namespace backend
