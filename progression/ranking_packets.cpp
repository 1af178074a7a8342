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

void SendLoadRanking() { SendUnlessPending<C2S_User_Ranking_Load>(0); }
void SendDeathMatchRankingLoad(bool is_enter) {
  if (is_enter)
    SendUnlessPending<C2S_User_DeathMatchRanking_Load>(is_enter);
  else
    Send<C2S_User_DeathMatchRanking_Load>(is_enter);  // the server doesn't answer
}

// ---- answers ----

namespace {

template <class Rows>
void Append(List<Shared<RankingInfoData>>& list, const Rows& rows) {
  for (const RankingInfo* row : rows)
    list.push_back(std::make_shared<RankingInfoData>(RankingInfoData{.Rank = row->NRank(),
        .CharacterID = row->NPreferCardID(),
        .UAID = row->NUAID(),
        .Trophy = row->NTrophy(),
        .ChangeRank = row->NChangeRank(),
        .NickName = row->SNickname(),
        .shardID = row->NShardID()}));
}

// Opens the page for the rankings that have just arrived. Does nothing if another page covers the lobby.
void OpenRankingPage(std::int64_t time_of_rankings) {
  const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder;
  if (!lobby || !lobby->IsUncovered()) return;
  // On the first visit of each day, the page tells the player if their rank is now in another range, such as 11 to 50.
  constexpr const char* LastVisitKey = "RankingCheckDate";
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const std::string day = SystemDef::ConvertFromUnixTimestamp(time_of_rankings).ToString("dd-MM-yyyy");
  const bool is_first_visit = device.GetString(LastVisitKey, "") != day;
  if (is_first_visit) device.SetString(LastVisitKey, day);
  UI().UIChangeEffect({&UI(), [is_first_visit] { UI().SetRankingUI(is_first_visit); }},
      {lobby, [lobby] { lobby->menu->Close(); }}, /*play_transition_effect=*/true);
}

void OnRecvUserRankingLoad(const S2C_User_Ranking_Load& answer) {
  Network().EndRequest<C2S_User_Ranking_Load>();
  List<Shared<RankingInfoData>> current, previous;
  Append(current, answer.StCurTopRankingInfoList());
  if (!First(current, &RankingInfoData::UAID, User().AccountUID)) Append(current, answer.StCurMyRankingInfoList());
  Append(previous, answer.StPrevTopRankingInfoList());
  User().CurSeasonRankingList = current;
  User().PrevSeasonRankingList = previous;

  const Ref<RankingUI> page = UI().rankingUI;
  const bool is_outdated_page_open = UI().currentUI == CurrentUIType::Ranking && page->SeasonID != User().CurSeasonID;
  if (is_outdated_page_open) {
    page->SetRankingUI(/*announces_new_rank_range=*/false);
  } else {
    OpenRankingPage(answer.TRankingCheckTime());
  }
}

void OnRecvDeathMatchRankingLoad(const S2C_User_DeathMatchRanking_Load& answer) {
  Network().EndRequest<C2S_User_DeathMatchRanking_Load>();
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
