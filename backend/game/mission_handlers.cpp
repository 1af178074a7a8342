// Guide missions.
#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"

using namespace NetworkVeltrane;

namespace backend {

static constexpr int NotDone = 1;

static bool IsDone(const SubMission& mission) {
  return mission.count >= MissionGoal(*TBL::SUBMISSIONDATA_TABLE::FindById(mission.id));
}

// The next mission of the chapter, or the first of the next chapter.
static void StartNext(Missions& missions) {
  missions.subs.clear();
  bool passed = false;
  for (const auto& chapter : TBL::CHAPTERMISSIONDATA_TABLE::RowsRef())
    for (const int id : chapter->MissionGroup) {
      if (passed) {
        missions = {chapter->ChapterID, id, {}, false};
        missions.subs.push_back({TBL::MISSIONDATA_TABLE::FindById(id)->SubMissionGroup[0], 0, false});
        return;
      }
      passed = id == missions.id;
    }
  missions.all_clear = true;
}

void AddMissionHandlers(GameServer& server) {
  server.On<C2S_User_SubMissionReward_Get>(
      [&server](Session& session, Account& account, const C2S_User_SubMissionReward_Get& request) {
    const int id = request.NSubMIssionID();
    const auto mission = std::ranges::find(account.missions.subs, id, &SubMission::id);
    if (mission == account.missions.subs.end() || mission->rewarded || !IsDone(*mission))
      return session.Refuse<S2C_User_SubMissionReward_Get>(NotDone);
    mission->rewarded = true;
    const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(id);
    const Reward reward = Give(account, {{row->RewardItemID, row->RewardItemAmount}}, server.Now());
    List<Item> bonus;
    if (row->AddReward) bonus = {{Id(UserItemType::Cash), row->AddRewardAmount}};
    session.Send<S2C_User_SubMissionReward_Get>(0, id, ToRecords(reward.items), ToRecords(reward.cards),
        ToRecords(reward.packs), ToRecords(reward.over), ToRecords(Give(account, bonus, server.Now()).items));
    TellTickets(session, account, reward);
  });

  server.On<C2S_User_MissionReward_Get>(
      [&server](Session& session, Account& account, const C2S_User_MissionReward_Get& request) {
    Missions& missions = account.missions;
    const auto row = TBL::MISSIONDATA_TABLE::FindById(missions.id);
    if (missions.all_clear || request.NMissionID() != missions.id ||
        missions.subs.size() < row->SubMissionGroup.size() ||
        !std::ranges::all_of(missions.subs, &SubMission::rewarded))
      return session.Refuse<S2C_User_MissionReward_Get>(NotDone);
    const List<SubMission> last = missions.subs;
    StartNext(missions);
    if (missions.all_clear) missions.subs = last;  // the last mission stays in sight
    const Reward reward = Give(account, {{row->RewardItemID, row->RewardItemAmount}}, server.Now());
    session.Send<S2C_User_MissionReward_Get>(0, missions.chapter, missions.id, ToRecord(missions.subs[0]),
        missions.all_clear, ToRecords(reward.items), ToRecords(reward.cards), ToRecords(reward.packs),
        ToRecords(reward.over));
    TellTickets(session, account, reward);
    if (!missions.all_clear)
      session.Send<S2C_User_SubMission_Update>(missions.chapter, missions.id, ToRecords(missions.subs));
  });
}

}  // namespace backend
