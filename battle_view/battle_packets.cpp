// Messages about the cards, soul points, rounds and results of battles.
#include "battle_view/battle_packets.h"

#include "account/user_info_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_seconds.h"
#include "battle_view/battle_ui.h"
#include "lobby/cooperation_ui.h"
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "tables/card_tables.h"
#include "tables/mode_tables.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- cards ----

bool SendBattleZoneCardSwap(CardSlotType destination_slot_type, int destination_slot_index,
    CardSlotType source_slot_type, int source_slot_index) {
  return Send<C2S_Battle_Zone_Card_Swap>({.UAID = Network().AccountUID,
      .DestCardSlotType = destination_slot_type,
      .DestCardSlotIndex = destination_slot_index,
      .SrcCardSlotType = source_slot_type,
      .SrcCardSlotIndex = source_slot_index});
}
void SendBattleZoneCardAddSupport(CardSlotType destination_slot_type, int destination_slot_index,
    CardSlotType source_slot_type, int source_slot_index) {
  Send<C2S_Battle_Zone_Card_AddSupport>({.UAID = Network().AccountUID,
      .DestCardSlotType = destination_slot_type,
      .DestCardSlotIndex = destination_slot_index,
      .SrcCardSlotType = source_slot_type,
      .SrcCardSlotIndex = source_slot_index});
}
void SendBattleZoneCardCombine(CardSlotType destination_slot_type, int destination_slot_index,
    CardSlotType source_slot_type, int source_slot_index) {
  Send<C2S_Battle_Zone_Card_Combine>({.UAID = Network().AccountUID,
      .DestCardSlotType = destination_slot_type,
      .DestCardSlotIndex = destination_slot_index,
      .SrcCardSlotType = source_slot_type,
      .SrcCardSlotIndex = source_slot_index});
}
void SendBattleZoneCardDelete(CardSlotType delete_slot_type, int delete_slot_index) {
  Send<C2S_Battle_Zone_Card_Delete>(Network().AccountUID, delete_slot_type, delete_slot_index);
}
void SendBattleZonePlacementTrap(CardSlotType trap_card_slot_type, int trap_card_slot_index, int position_index) {
  Send<C2S_Battle_Zone_Placement_BattleTrap>(
      Network().AccountUID, trap_card_slot_type, trap_card_slot_index, position_index);
}
void SendBattleZonePlacementUtil(CardSlotType util_card_slot_type, int util_card_slot_index, int position_index) {
  Send<C2S_Battle_Zone_Placement_UtilCard>(
      Network().AccountUID, util_card_slot_type, util_card_slot_index, position_index);
}
void SendRequestCardCreate() { Battle().IsBuyingCard = Send<C2S_Battle_Zone_Card_Create>(Network().AccountUID); }

// ---- soul points, emoticons, and skipping the time for placing cards ----

void SendBattleZoneSoulPointCharge() { SendUnlessPending<C2S_Battle_Zone_SoulPoint_Charge>(); }
void SendGetUserSoulPoint(int soul_point) { Send<C2S_Battle_Zone_GetSoulPoint>(Network().AccountUID, soul_point); }
bool SendBattleZoneEmoticonUse(int emoticon_id) { return SendUnlessPending<C2S_Battle_Zone_Emoticon_Use>(emoticon_id); }
void SendBattleZoneSkipWaitTime(bool wants_skip) {
  Send<C2S_Battle_Zone_Skip_Waittime>(Network().AccountUID, wants_skip);
}

// ---- reports for which the server waits ----

void SendBattleZoneDrawCardEffectComplete() { Send<C2S_Battle_Zone_DrawCard_Effect_Complete>(Network().AccountUID); }
void SendBattleRoundResultComplete() { Send<C2S_Battle_Zone_Round_Result_Complete>(Network().AccountUID); }
void SendBattleRoundEndComplete(int /*round*/) { Send<C2S_Battle_Zone_Round_End_Complete>(Network().AccountUID); }
void SendPVEBattleRoundEndResult(
    BattleTeamType win_team, bool is_draw, bool is_perfect_win, std::uint8_t live_character_count) {
  Send<C2S_Battle_Zone_Pve_Round_End>({.UAID = Network().AccountUID,
      .WinTeam = win_team,
      .Draw = is_draw,
      .Perfect = is_perfect_win,
      .LiveCharacterCount = live_character_count});
}

// ---- messages from the server ----

namespace {

// These handlers pass a message to a function of BattleManager. ForwardShared is for functions that keep the message
// after they have returned.
template <auto receive, class Message>
void Forward(const Message& message) {
  if (const auto battle = BattleManager::Current()) ((*battle).*receive)(message);
}
template <auto receive, class Message>
void ForwardShared(Shared<const Message> message) {
  if (const auto battle = BattleManager::Current()) ((*battle).*receive)(std::move(message));
}

void OnRecvBattleZoneChangeState(const S2C_Battle_Zone_Change_State& change) {
  const auto battle = BattleManager::Current();
  if (!battle) return;
  BattleStateCommandInfo command(change.State(), /*is_reentry=*/false);
  if (change.State() == BattleGameState::Play) command.m_iEnemyDeckSlotCardCount = change.EnemyDeckCardCount();
  if (change.State() == BattleGameState::Wait)
    command.m_iWaitTime = static_cast<int>(ClampedBattleSeconds(change.StateLimitTime()));
  command.m_iCurrentRound = change.Round();
  battle->AddBattleStateCommandInfo(std::move(command));
}

void OnRecvBattleZoneRandomCardDeck(const S2C_Battle_Zone_Random_CardDeck& draw) {
  const auto battle = BattleManager::Current();
  if (!battle || draw.RandomCardInfos().empty()) return;
  BattleStateCommandInfo command(BattleGameState::Wait, /*is_reentry=*/false);
  command.m_RandomCardInfo.emplace();
  for (const auto* drawn : draw.RandomCardInfos()) {
    const auto card = drawn->DeckCard();
    const auto row = TBL::CARDDATA_TABLE::FindById(card->CardID());
    if (!row) continue;
    ::CardInfo info(card->CardID(), card->CardGrade(), card->CardLevel(), row->CardType);
    info.ServerSlotIndex = drawn->SlotIndex();
    command.AddRandomCard(info, drawn->BonusDraw());
  }
  command.m_iEnemyDeckSlotCardCount = draw.EnemyDeckCardCount();
  battle->AddBattleStateCommandInfo(std::move(command));
}

void OnRecvBattleZoneDrawCardEffectComplete(const S2C_Battle_Zone_DrawCard_Effect_Complete& answer) {
  const auto battle = BattleManager::Current();
  if (battle && answer.Result() == 0) battle->m_bDrawCardEffectComplete = true;
}

void OnRecvBattleSkipWaitTime(const S2C_Battle_Zone_Skip_Waittime& message) {
  const auto battle = BattleManager::Current();
  const Ref<BattleUI> screen = battle ? battle->battleUI : nullptr;
  const bool is_mine = message.UAID() == Network().AccountUID;
  if (!screen) return;
  // If the server has refused the player's request, WantSkip is false, so the skip button is switched off again. It is
  // true if the server reminds the client of an earlier request, after the device has slept.
  if (message.Result() != 0) {
    if (is_mine) screen->SetSkipButtonInfo(message.WantSkip());
  } else if (!BattleManager::IsMaze() && !is_mine && !screen->WantSkip()) {
    // The timer has a warning colour while the other player wants to skip the remaining time, but this player doesn't.
    screen->RefreshTimerGaugeType(message.WantSkip() ? TimerGaugeType::Warning : TimerGaugeType::Normal);
  }
}

void OnRecvBattleZoneEmoticonUse(const S2C_Battle_Zone_Emoticon_Use& emoticon) {
  const bool is_mine = emoticon.NUAID() == Network().AccountUID;
  if (is_mine) Network().EndRequest<C2S_Battle_Zone_Emoticon_Use>();
  const auto battle = BattleManager::Current();
  if (battle && battle->battleUI && battle->battleUI->UseEmoticon)
    battle->battleUI->PlayEmoticon(emoticon.NEmoticonID(), is_mine);
}

void OnBattleZoneLoadComplete(const S2C_Battle_Zone_Load_Complete& answer) {
  if (answer.Result() == 0) Forward<&BattleManager::RecvBattleZoneLoadComplete>(answer);
}

void OnRecvBattleZoneBattleResult(Shared<const S2C_Battle_Zone_Battle_Result> result) {
  if (const auto battle = BattleManager::Current()) {
    battle->RecvBattleZoneBattleResult(std::move(result));
    return;
  }
  // The player is not in the battle, for example after restarting the game. Only the account is updated.
  const int cleared_maze = result->NClearedMazeID();  // 0 if no maze was cleared
  User().UpdateUserMazeClearedInfo(TBL::MazeTheme(cleared_maze), cleared_maze);
  const bool has_coop_rounds = result->NMaxCoopRound() > 0;  // false for a maze
  if (!has_coop_rounds) return;
  User().SetCooperationResult(result->NCoopRewardCount(), result->NMaxCoopRound());
  const Ref<CooperationUI> page = UI().CooperationModeUI;
  if (page && page->shown()) page->RefreshUI(/*process_update_effect=*/true);
}

}  // namespace

void PacketHandler::AddBattleHandlers() {
  using Battle = BattleManager;
  AddFrameEndingAction(OnRecvBattleZoneChangeState, OnRecvBattleZoneRandomCardDeck,
      Forward<&Battle::RecvBattleZoneRoundResult, S2C_Battle_Zone_Round_Result>,
      Forward<&Battle::RecvBattleZoneUpdateSoulPoint, S2C_Battle_Zone_Update_SoulPoint>, OnRecvBattleZoneBattleResult,
      ForwardShared<&Battle::RecvBattleZonePVPBattleResult, S2C_Battle_Zone_PVPBattle_Result>);
  AddAwaitedAction(Forward<&Battle::RecvRoundInfo, S2C_Battle_Zone_Round_Info>);
  AddAction(OnRecvBattleZoneDrawCardEffectComplete, OnRecvBattleSkipWaitTime, OnRecvBattleZoneEmoticonUse,
      OnBattleZoneLoadComplete, Forward<&Battle::RecvCardSwap, S2C_Battle_Zone_Card_Swap>,
      Forward<&Battle::RecvCardAddSupport, S2C_Battle_Zone_Card_AddSupport>,
      Forward<&Battle::RecvCardCombine, S2C_Battle_Zone_Card_Combine>,
      Forward<&Battle::RecvCardDelete, S2C_Battle_Zone_Card_Delete>,
      Forward<&Battle::OnRecvCardCreateResult, S2C_Battle_Zone_Card_Create>,
      Forward<&Battle::OnRecvBattleZoneCardChanged, S2C_Battle_Zone_Card_Changed>,
      Forward<&Battle::RecvBattleZonePlacementBattleTrap, S2C_Battle_Zone_Placement_BattleTrap>,
      Forward<&Battle::RecvBattleZonePlacementUtilResult, S2C_Battle_Zone_Placement_UtilCard>,
      Forward<&Battle::RecvBattleZoneCreateBattleTrap, S2C_Battle_Zone_Create_BattleTrap>,
      Forward<&Battle::RecvBattleZoneRoundReward, S2C_Battle_Zone_RewardBattleRound>,
      Forward<&Battle::RecvBattleZoneGiveup, S2C_Battle_Zone_Giveup>,
      Forward<&Battle::RecvBattleZoneErrorNotify, S2C_Battle_Zone_Error_Notify>,
      Forward<&Battle::RecvBattleZoneUserEnter, S2C_Battle_Zone_User_Enter>,
      Forward<&Battle::RecvBattleZoneUserExit, S2C_Battle_Zone_User_Exit>);
}

}  // namespace NetworkVeltrane
