// Handles requests for the rewards of guide missions and of their steps.
#include <algorithm>

#include "backend/game/deeds.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/missions.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/progression_generated.h"
#include "tables/mission_tables.h"

using namespace NetworkVeltrane;

namespace backend {

static constexpr int RewardNotAvailable = 1;

void AddMissionHandlers(GameServer& server) {
  server.On<C2S_User_SubMissionReward_Get>(
      [&server](Session& session, Account& account, const C2S_User_SubMissionReward_Get& request) {
    const int id = request.NSubMIssionID();
    const auto step = std::ranges::find(account.guide_mission.subs, id, &SubMission::id);
    if (step == account.guide_mission.subs.end() || step->rewarded || !IsDone(*step)) {
      session.Refuse<S2C_User_SubMissionReward_Get>(RewardNotAvailable);
      return;
    }
    step->rewarded = true;
    const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(id);
    const Reward reward = Give(account, {{row->RewardItemID, row->RewardItemAmount}}, server.Now());
    Reward bonus;
    if (row->AddReward) bonus = Give(account, {{Id(UserItemType::Cash), row->AddRewardAmount}}, server.Now());
    session.Send<S2C_User_SubMissionReward_Get>({.NSubMissionID = id,
        .StChangeItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StPostGetCardPackInfoList = ToRecords(reward.packs),
        .StCountOverInfoList = ToRecords(reward.surplus),
        .StChangeBonusItemInfoList = ToRecords(bonus.items)});
    SendTicketsIfRewarded(session, account, reward);
  });

  server.On<C2S_User_MissionReward_Get>(
      [&server](Session& session, Account& account, const C2S_User_MissionReward_Get& request) {
    GuideMission& mission = account.guide_mission;
    const auto row = TBL::MISSIONDATA_TABLE::FindById(mission.id);
    const bool is_last_step_reached = mission.subs.size() >= row->SubMissionGroup.size();
    const bool is_done = is_last_step_reached && std::ranges::all_of(mission.subs, &SubMission::rewarded);
    if (mission.all_clear || request.NMissionID() != mission.id || !is_done) {
      session.Refuse<S2C_User_MissionReward_Get>(RewardNotAvailable);
      return;
    }
    StartNextMission(mission);  // the answer contains the next mission
    const Reward reward = Give(account, {{row->RewardItemID, row->RewardItemAmount}}, server.Now());
    session.Send<S2C_User_MissionReward_Get>({.NNextChapterID = mission.chapter,
        .NNextMissionID = mission.id,
        .StNextUserSubMissionInfo = ToRecord(mission.subs[0]),
        .NAllClear = mission.all_clear,
        .StChangeItemInfoList = ToRecords(reward.items),
        .StChangedCardInfoList = ToRecords(reward.cards),
        .StPostGetCardPackInfoList = ToRecords(reward.packs),
        .StCountOverInfoList = ToRecords(reward.surplus)});
    SendTicketsIfRewarded(session, account, reward);
    if (!mission.all_clear)
      session.Send<S2C_User_SubMission_Update>(mission.chapter, mission.id, ToRecords(mission.subs));
  });
}

}  // namespace backend
