// Forwards all requests about matchmaking and battles to the Matchmaker.
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/matchmaker.h"
#include "protocol/account_generated.h"

using namespace NetworkVeltrane;

namespace backend {

template <class... Messages>
static void AddForwardingHandlers(GameServer& server) {
  (server.On<Messages>(
       [&server](Session&, Account& account, const Messages& request) { server.matchmaker->Handle(account, request); }),
      ...);
}

void AddBattleHandlers(GameServer& server) {
  AddForwardingHandlers<C2S_Matching_Enter, C2S_Matching_Exit, C2S_Battle_Zone_Create, C2S_Battle_Zone_Get_Room_Info,
      C2S_Battle_Zone_Enter, C2S_Battle_Zone_ReEnter, C2S_User_Battle_ReEnter>(server);
  AddForwardingHandlers<C2S_Battle_Zone_Load_Complete, C2S_Battle_Zone_Giveup, C2S_Battle_Zone_Exit,
      C2S_Battle_Zone_DrawCard_Effect_Complete, C2S_Battle_Zone_Skip_Waittime, C2S_Battle_Zone_CharacterLoad_Complete,
      C2S_Battle_Zone_Round_End_Complete, C2S_Battle_Zone_Round_Result_Complete, C2S_Battle_Zone_Pve_Round_End,
      C2S_Battle_Zone_GetSoulPoint, C2S_User_MazeMonster_Kill>(server);
  AddForwardingHandlers<C2S_Battle_Zone_Card_Swap, C2S_Battle_Zone_Card_AddSupport, C2S_Battle_Zone_Card_Combine,
      C2S_Battle_Zone_Card_Delete, C2S_Battle_Zone_Placement_BattleTrap, C2S_Battle_Zone_Placement_UtilCard,
      C2S_Battle_Zone_Card_Create, C2S_Battle_Zone_SoulPoint_Charge, C2S_Battle_Zone_Emoticon_Use>(server);
}

}  // namespace backend
