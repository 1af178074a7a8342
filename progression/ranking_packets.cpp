// Messages about the rankings of the season and of the death match.
#include "progression/ranking_packets.h"

#include "account/ranking_info_data.h"
#include "account/user_info_manager.h"
#include "core/device_config_manager.h"
#include "core/system_def.h"
#include "lobby/lobby_menu.h"
#include "lobby/panel_holder.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_manager.h"
#include "progression/ranking_ui.h"
#include "protocol/event_mode_generated.h"
#include "protocol/progression_generated.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendLoadRanking() { SendOnce<C2S_User_Ranking_Load>(0); }
void SendDeathMatchRankingLoad(bool IsEnter) { Send<C2S_User_DeathMatchRanking_Load>(IsEnter); }

// ---- answers ----

namespace {

template <class Rows>
void Append(List<Shared<RankingInfoData>>& list, const Rows& rows) {
  for (const RankingInfo* row : rows)
    list.push_back(std::make_shared<RankingInfoData>(row->NRank(), row->NPreferCardID(), row->NUAID(), row->NTrophy(),
        row->NChangeRank(), row->SNickname(), row->NShardID()));
}

// Remembers the day on this device. The server compares ranks with those at midnight, so a change is announced only
// once a day.
bool IsFirstCallOfDay(std::int64_t midnight) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const std::string day = SystemDef::ConvertFromUnixTimestamp(midnight).ToString("dd-MM-yyyy");
  if (device.GetString("RankingCheckDate", "") == day) return false;
  device.SetString("RankingCheckDate", day);
  return true;
}

void OnRecvUserRankingLoad(const S2C_User_Ranking_Load& answer) {
  Network().OpenGate<C2S_User_Ranking_Load>();
  List<Shared<RankingInfoData>> current, previous;
  Append(current, answer.StCurTopRankingInfoList());
  if (!First(current, &RankingInfoData::UAID, User().AccountUID)) Append(current, answer.StCurMyRankingInfoList());
  Append(previous, answer.StPrevTopRankingInfoList());
  User().CurSeasonRankingList = current;
  User().PrevSeasonRankingList = previous;

  const Ref<RankingUI> page = UI().rankingUI;
  if (UI().currentUI == CurrentUIType::Ranking && page->SeasonID != User().CurSeasonID) {
    page->SetRankingUI(false);
    return;
  }
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (!lobby || !lobby->IsUncovered()) return;
  const bool announces_change = IsFirstCallOfDay(answer.TRankingCheckTime());
  UI().UIChangeEffect({&UI(), [announces_change] { UI().SetRankingUI(announces_change); }},
      {lobby, [lobby] { lobby->menu->Close(); }}, true);
}

void OnRecvDeathMatchRankingLoad(const S2C_User_DeathMatchRanking_Load& answer) {
  Network().OpenGate<C2S_User_DeathMatchRanking_Load>();
  const auto event = EventModeManager::Instance().GetEventModeInfo(EventModeType::DeathMatchMode);
  if (!event) return;
  event->ClearDeathMatchRankingList();
  for (int rank = 0; const DeathMatchRankingInfo* row : answer.StDeathMatchRankingInfoList())
    event->AddDeathMatchRankingList(++rank, row->NShardID(), row->NUAID(), row->NPreferCardID(), row->SNickname(),
        row->NWinCount(), row->BOnline());
  event->SortDeathMatchRankingList();
  if (const auto page = UI().LobbyDeathMatchEventModeUI) page->RefreshDeathMatchRankingInfo();
}

}  // namespace

void PacketHandler::AddRankingHandlers() { AddAction(OnRecvUserRankingLoad, OnRecvDeathMatchRankingLoad); }

}  // namespace NetworkVeltrane
