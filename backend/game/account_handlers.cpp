// The account as a whole.
#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/quests.h"
#include "backend/game/records.h"
#include "backend/game/shop.h"
#include "tables/mission_tables.h"
#include "tables/mode_tables.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

void SendAccount(Session& session, const Account& account) {
  session.Send<S2C_User_Load_Data>(0, account.nickname, ToRecords(account.cards), ToPlacedRecords(account.decks), 0,
                                   account.player_class, ToRecords(account.items), ToPlacedRecords(account.packs),
                                   account.maze_theme, ToRecords(account.mazes), account.deck, account.level,
                                   account.favourite, 0, 0, ToRecords(account.tickets), 0, account.uid,
                                   account.tutorial, 1, account.maze_changes, 0, 0, account.terms);
}

void SendRest(Session& session, const Account& account, std::int64_t now) {
  const auto season = CurrentSeason(now);

  std::vector<Record<CollectRewardInfo>> class_rewards;
  for (const int id : account.class_rewards) class_rewards.emplace_back(id, 0);
  std::vector<Record<AvatarInfo>> avatars;
  for (const int id : account.avatars) avatars.emplace_back(id);
  std::vector<Record<EventModePack>> modes;
  for (const auto& mode : TBL::EVENTMODEDATA_TABLE::RowsRef())
    modes.emplace_back(mode->EventModeID, mode->ModeOnOff, StartOfDay(mode->StartDay), EndOfDay(mode->EndDay), nullptr);
  std::vector<Record<InviteRewardInfo>> invitations;
  for (const auto& reward : TBL::INVITEFRIENDREWARDDATA_TABLE::RowsRef())
    invitations.emplace_back(reward->InviteRewardID, static_cast<InviteRewardType>(reward->InviteRewardType),
                             InviteRewardState::None);
  std::vector<Record<UserDeckNameInfo>> deck_names;
  for (size_t i = 0; i < account.decks.size(); ++i) deck_names.emplace_back(i, account.decks[i].name);
  std::vector<Record<UserMasteryNameInfo>> mastery_names;
  for (size_t i = 0; i < account.masteries.size(); ++i) mastery_names.emplace_back(i, account.masteries[i].name);

  session.Send<S2C_User_Load_SubData>(
      ToRecords(account.mails), ToRecord(account.quests),
      Record<UserCollectRewardPack>(CollectType::Trophy, class_rewards), ToRecords(account.pass),
      ToRecords(account.emoticons), account.mastery_deck, ToPlacedRecords(account.masteries), account.avatar, avatars,
      ShopOffers(account, now), ToRecords(account.settings), nullptr, 0, season ? season->SeasonID : 0,
      season ? EndOfDay(season->EndDay) : 0, nullptr, account.ads, account.missions.chapter, account.missions.id,
      ToRecords(account.missions.subs), account.missions.all_clear, modes, account.previous_class, account.inviter,
      invitations, nullptr, account.created, deck_names, mastery_names);
}

}  // namespace

void AddAccountHandlers(GameServer& server) {
  server.On<C2S_User_Load_Data>([&server](Session& session, Account& account, const C2S_User_Load_Data&) {
    RenewQuests(account, server.Now());
    RenewShop(account, server.Now());
    server.accounts.Changed();
    SendAccount(session, account);
    SendRest(session, account, server.Now());
  });

  server.On<C2S_User_TermsOfUse_Update>([&server](Session&, Account& account, const C2S_User_TermsOfUse_Update&) {
    account.terms = true;
    server.accounts.Changed();
  });
  server.On<C2S_User_Tutorial_Update>([&server](Session&, Account& account, const C2S_User_Tutorial_Update& request) {
    account.tutorial |= request.NTutorial();
    server.accounts.Changed();
  });
  server.On<C2S_User_Setting_Change>([&server](Session&, Account& account, const C2S_User_Setting_Change& request) {
    for (const SettingInfo* changed : request.StSettingInfoList()) {
      const int type = static_cast<int>(changed->EPushType());
      std::erase_if(account.settings, [&](const Setting& one) { return one.type == type; });
      account.settings.push_back({type, changed->NValue() == 1});
    }
    server.accounts.Changed();
  });
}

}  // namespace backend
