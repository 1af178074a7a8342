// Sends a player's account to the client: the whole account when the player signs in, and most of it again when a
// season begins. Also handles the terms of use, the steps of the tutorial and the settings.
#include "backend/game/event_modes.h"
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/invitations.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_account.h"
#include "backend/game/new_day.h"
#include "backend/game/news.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "backend/game/seasons.h"
#include "backend/game/shop.h"
#include "protocol/account_generated.h"
#include "tables/mode_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

void SendMainData(Session& session, const Account& account, int unfinished_battle) {
  // The card pack of the quests is left out, since clients get it with S2C_User_Load_SubData.
  session.Send<S2C_User_Load_Data>({.NickName = account.nickname,
      .CardInfos = ToRecords(account.cards),
      .DeckInfos = ToNumberedRecords(account.decks),
      .UniqueMapID = unfinished_battle,
      .Userclass = account.player_class,
      .Iteminfos = ToRecords(account.items),
      .CardpackInfos = ToNumberedRecords(account.packs),
      .NMazeThemeID = account.maze_theme,
      .NClearedMazeIDList = ToRecords(account.mazes),
      .NUseDeckID = account.deck,
      .NUserLevel = account.level,
      .NPreferCardID = account.favourite,
      .StTicketInfoList = ToRecords(account.tickets),
      .NMaxCoopRound = account.feats.best_coop_round,
      .SUID = account.uid,
      .NTutorial = account.tutorial,
      .JoinSeason = 1,
      .NMazeChangeCount = account.maze_changes_left,
      .NMazeChargeMax = MaxExtraMazeChanges,
      .NMazeChargeRemain = account.extra_maze_changes_left,
      .NTermsOfUseFlag = account.has_accepted_terms});
}

void SendSubData(Session& session, const Account& account, const std::vector<Record<AttenInfo>>& attendance,
    const GameServer& server) {
  const std::int64_t now = server.Now();
  const auto season = CurrentSeason(now);

  std::vector<Record<CollectRewardInfo>> class_rewards;
  for (const int id : account.class_rewards) class_rewards.emplace_back(id, 0);
  std::vector<Record<AvatarInfo>> avatars;
  for (const int id : account.avatars) avatars.emplace_back(id);
  RecordList<EventModePack> modes;
  for (const auto& mode : TBL::EVENTMODEDATA_TABLE::RowsRef()) {
    const auto [from, to] = server.matchmaker->events.TimesOf(*mode, now);
    modes.push_back({.NID = mode->EventModeID,
        .NOnOff = mode->ModeOnOff,
        .TStart = from,
        .TEnd = to,
        .StEventModeInfoList = EventInfos(account, *mode)});
  }
  const Invitations invitations = InvitationsOf(account, server.accounts, now);
  std::vector<Record<UserDeckNameInfo>> deck_names;
  for (size_t i = 0; i < account.decks.size(); ++i) deck_names.emplace_back(i, account.decks[i].name);
  std::vector<Record<UserMasteryNameInfo>> mastery_names;
  for (size_t i = 0; i < account.masteries.size(); ++i) mastery_names.emplace_back(i, account.masteries[i].name);

  session.Send<S2C_User_Load_SubData>({.StPostInfoList = ToRecords(VisibleMails(account)),
      .StUserQuestPack = ToRecord(account.quests),
      .StUserCollectRewardPack = Record<UserCollectRewardPack>(CollectType::Trophy, class_rewards),
      .StSeasonPassInfoList = ToRecords(account.pass),
      .StEmotionInfoList = ToRecords(account.emoticons),
      .NMasteryDeckID = account.mastery_deck,
      .StMasteryDeckInfoList = ToNumberedRecords(account.masteries),
      .NAvatarID = account.avatar,
      .StAvatarInfoList = avatars,
      .StUserShopPack = ShopOffers(account, now),
      .StSettingInfoList = ToRecords(account.settings),
      .StAttenInfoList = attendance,
      .NCoopRewardCount = account.feats.exchangeable_coop_rounds,
      .NActiveSeasonID = season ? season->SeasonID : 0,
      .TSeasonEndTime = season ? EndOfDay(season->EndDay) : 0,
      .StGMEventInfoList = ToRecords(account, server.matchmaker->events.bonus),
      .NADCount = account.packs_opened_by_ads,
      .NChapterID = account.guide_mission.chapter,
      .NMissionID = account.guide_mission.id,
      .StUserSubMissionInfoList = ToRecords(account.guide_mission.subs),
      .NAllClear = account.guide_mission.all_clear,
      .StEventModePackList = modes,
      .NPrevClass = account.previous_class,
      .SInviteUID = account.inviter,
      .StInviteRewardInfoList = invitations.rewards,
      .StInviteFriendInfoList = invitations.friends,
      .TAccountCreateTime = account.created_at,
      .StDeckNameInfo = deck_names,
      .StMasteryNameInfo = mastery_names});
}

// Gives the player the attendance rewards. The client adds most of these rewards to the account that it receives, so
// this function sends the account as it was before.
void RewardAttendanceAndSendAccount(GameServer& server, Session& session, Account& account, bool with_main_data) {
  const Account old_account = account;
  Reward separate_rewards;
  const auto attendance = GiveAttendanceRewards(account, server.Now(), separate_rewards);
  if (with_main_data) SendMainData(session, old_account, server.matchmaker->UnfinishedBattleId(account.uaid));
  SendSubData(session, old_account, attendance, server);
  // The client does not add `separate_rewards` and the new tickets itself, so they are sent here.
  SendSeparateRewards(session, std::move(separate_rewards));
  session.Send<S2C_User_Ticket_Update>(ToRecords(account.tickets));
}

}  // namespace

void BeginSeasonForOnlinePlayer(GameServer& server, Session& session, Account& account) {
  const Account old_account = account;
  if (!BeginSeason(account, server.Now())) return;
  BeginDay(account, server.Now());
  session.Send<S2C_User_Data_Changed>(account.player_class - old_account.player_class,
      ToRecords(ChangesOfSeason(old_account, account)), nullptr, nullptr);
  RewardAttendanceAndSendAccount(server, session, account, /*with_main_data=*/false);
  SendMazeState(session, account);  // BeginDay may have changed the maze's theme, which SendSubData doesn't send
  SendSeasonNotice(session, account, server.Now());
  SendMails(session, account);
  SendNews(session, server.settings.has_poster, server.Now());
}

void AddAccountHandlers(GameServer& server) {
  server.On<C2S_User_Load_Data>([&server](Session& session, Account& account, const C2S_User_Load_Data&) {
    const bool is_new_season = BeginSeason(account, server.Now());
    BeginDay(account, server.Now());
    DeleteExpiredMails(account, server.Now());
    RewardAttendanceAndSendAccount(server, session, account, /*with_main_data=*/true);
    session.has_received_account = true;
    if (is_new_season) SendSeasonNotice(session, account, server.Now());
    SendNews(session, server.settings.has_poster, server.Now());
  });

  server.On<C2S_User_TermsOfUse_Update>(
      [](Session&, Account& account, const C2S_User_TermsOfUse_Update&) { account.has_accepted_terms = true; });
  server.On<C2S_User_Tutorial_Update>(
      [&server](Session& session, Account& account, const C2S_User_Tutorial_Update& request) {
    // The tutorial begins with a battle in a maze.
    const bool had_won = HasTutorialStep(account.tutorial, TutorialID::MazeEnd);
    account.tutorial |= request.NTutorial();
    const bool has_won = HasTutorialStep(account.tutorial, TutorialID::MazeEnd);
    const bool has_skipped = HasTutorialStep(account.tutorial, TutorialID::SkipTutorial);
    if (has_won && !had_won && !has_skipped) GivePresent(session, account, {FirstVictoryPack, 1}, server.Now());
  });
  server.On<C2S_User_Setting_Change>([](Session&, Account& account, const C2S_User_Setting_Change& request) {
    for (const SettingInfo* changed : request.StSettingInfoList()) {
      const int type = static_cast<int>(changed->EPushType());
      std::erase_if(account.settings, [&](const Setting& setting) { return setting.type == type; });
      account.settings.push_back({type, changed->NValue() == 1});
    }
  });
}

}  // namespace backend
