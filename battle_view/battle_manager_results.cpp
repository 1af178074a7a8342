// The ends of rounds and of the battle: the server's results, their display, and the reports to analytics.
#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/user_info_manager.h"
#include "account/user_round_result_info.h"
#include "battle_view/battle_game_user_info.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_result_popup.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/soul_stone_object.h"
#include "core/coroutine_ex.h"
#include "core/device_config_manager.h"
#include "engine/clamped_int.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "progression/gm_event_manager.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "tables/mode_tables.h"
#include "ui/common_popup.h"
#include "ui/tooltip_manager.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;

// ---- the end of a round ----

void BattleManager::RestoreLife(const S2C_Battle_Zone_Round_Result& data) {
  for (const auto* entry : data.BattleRoundResult())
    if (const auto user = GetBattleUserInfo(entry->UAID())) user->BattleEnergy = std::max(entry->BattleEnergy(), 0);
  InitializeMyBattleUserInfo();
  InitializeEnemyBattleUserInfo();
  const int boss_damage = std::max(data.NPVERoundBossDamage(), 0);  // the sum of all earlier rounds
  UpdateBossMonsterHP(boss_damage, /*is_round_result_update=*/true);
}

void BattleManager::RecvBattleZoneRoundResult(const S2C_Battle_Zone_Round_Result& data) {
  if (awaited_states_ > 0) return;
  const BattleResultType result = data.BattleResult();
  // After a reconnection, the server sends this message without a result, to tell the client how much life is left.
  const bool has_reconnected = result == BattleResultType::None;
  if (has_reconnected) {
    RestoreLife(data);
    return;
  }
  const bool is_hard_round = data.IsBattleRound(), is_round_lost = !IsMyWin(result) && result != BattleResultType::Draw;
  UserRoundResultInfo my_result, other_result;
  bool is_defeated = false;  // the player has no life left
  for (const auto* entry : data.BattleRoundResult()) {
    const auto user = GetBattleUserInfo(entry->UAID());
    if (!user) continue;
    // In co-op, a lost round costs the players all their life.
    user->BattleEnergy = IsCoop() && is_round_lost ? 0 : entry->BattleEnergy();
    const int charge_count = user->ChargedSoulPoint;  // before the winner used soul charges for an attack
    user->ChargedSoulPoint = entry->ChargedSoulPoint();
    const bool is_me = user->IsMyBattleUserInfo();
    UserRoundResultInfo& shown_result = is_me ? my_result : other_result;
    shown_result = {.BattleCharacterDamage = std::max(entry->BattleDamage(), 0),
        .SoulChargedDamage = std::max(entry->SoulDamage(), 0),
        .SoulChargedCount = charge_count};
    if (is_me && user->BattleEnergy <= 0) is_defeated = true;
  }
  if (IsMaze()) {
    other_result.BattleCharacterDamage = data.NPVERoundBattleDamage();
    other_result.SoulChargedDamage = data.NPVERoundSoulDamage();
  }
  if (battleUI) battleUI->StopBurningTimeEffect();
  PlayCameraZoom(CameraZoomType::BattleWait);
  round_result_effect_ = CoroutineEx::StartWaitThenCallback(
      *this, 1, {this, [this, result, is_hard_round, my_result, other_result, is_defeated] {
    round_result_effect_ = StartRoutine(ResultEffect(result, is_hard_round, my_result, other_result, is_defeated));
  }});
}

Routine BattleManager::ResultEffect(BattleResultType result_type, bool is_hard_round,
    UserRoundResultInfo my_result_info, UserRoundResultInfo enemy_result_info, bool is_defeated) {
  co_await ResultNolloAttackEffect(result_type, is_hard_round, my_result_info, enemy_result_info);
  ResultAni(
      result_type, is_hard_round, is_defeated, my_result_info.SoulChargedCount, enemy_result_info.SoulChargedCount);
}

void BattleManager::ResultAni(
    BattleResultType result_type, bool is_hard_round, bool is_defeated, int my_soul_charged, int enemy_soul_charged) {
  // After one second, tells the server that the result was shown. The server then continues the battle.
  CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this] { SendBattleRoundEndComplete(m_iBattleRound); }});
  // Removes used soul charges from the screen, in case no cut scene has done this.
  for (const auto& user : m_BattleUserInfo) ShowSoulCharges(*user);
  const bool won = IsMyWin(result_type), is_draw = result_type == BattleResultType::Draw;
  // After a hard round, the winner's avatar attacks with the winner's soul charges, if there are any. This has already
  // shown who has won. In all other cases, the avatars show it now.
  const bool winner_attacked = is_hard_round && (won ? my_soul_charged : enemy_soul_charged) > 0;
  if (!is_draw && !winner_attacked) {
    if (MySoulStoneObject) MySoulStoneObject->PlayPlatformCharacterRoundResult(won, is_hard_round);
    if (EnemySoulStoneObject)
      EnemySoulStoneObject->PlayPlatformCharacterRoundResult(IsCoop() ? won : !won, is_hard_round);
  }
  RefreshBattleUserSoulPointUI(is_defeated);
  if (won || !battleUI) return;
  // A lost round of a maze is repeated. Without this call, auto-play would not place cards in the repeated round.
  if (IsMaze()) battleUI->ResetAutoProcessCurrentRound();
  if (!is_draw && !is_defeated) battleUI->ShowRecordHint();
}

// Adds the gold for a won round to RoundReward_Gold. The screen shows this gold when the last monster dies or, at the
// latest, when the board is cleared.
void BattleManager::RecvBattleZoneRoundReward(const S2C_Battle_Zone_RewardBattleRound& data) {
  const auto user = IsMaze() || IsCoop() ? GetMyBattleUserInfo() : nullptr;
  if (!user) return;
  for (const auto* item : data.StRewardItemInfoList())
    if (PacketHandler::GetItemType(item->ItemID()) == UserItemType::Gold)
      user->RoundReward_Gold = ClampedSum(user->RoundReward_Gold, item->ItemCount());
  // The state is None if the player has just reconnected. The message then contains the gold of all earlier rounds,
  // which is shown at once.
  if (battleUI && m_eCurrentBattleState == BattleGameState::None) battleUI->GoldActon(user->RoundReward_Gold);
}

void BattleManager::RecvBattleZoneGiveup(const S2C_Battle_Zone_Giveup& data) {
  if (const auto user = GetBattleUserInfo(data.NUAID())) user->BattleGiveup = true;
}

// ---- the end of the battle ----

// Stops the effect that shows the result of a round. It may still be running if a player has given up.
void BattleManager::StopRoundResultEffect() {
  if (!round_result_effect_) return;
  UI().FadeOutPreviousScreen();
  round_result_effect_->Stop();
  CloseMyAvatarCutScene();
  CloseEnemyAvatarCutScene();
}

void BattleManager::PrepareScreenForResult() {
  const bool has_ended_during_sleep = std::exchange(awaited_states_, 0) > 0;
  m_eCurrentBattleState = BattleGameState::Result;  // from now on, the server would not answer RequestState
  // Removes queued commands that would continue the round while the result is shown.
  std::erase_if(m_ConQueueBattleStateCommandPacket,
      [](const BattleStateCommandInfo& command) { return command.m_eBattleGameState != BattleGameState::Result; });
  if (!battleUI) return;
  if (has_ended_during_sleep) {  // the field still shows the old fight
    UI().FadeOutPreviousScreen();
    RemoveUnitsAndTraps();
  }
  StopRoundResultEffect();
  battleUI->CloseRoundLimitTimeCountDown();
  battleUI->TouchBlock->SetObjectActive(false);  // touches are still blocked if no round has begun
  if (battleUI->IsAutoPlay()) battleUI->OnClickAutoButton();
  CloseMenusAndEffects();
  CommonPopup::CloseOpenPopup();  // the player may just have been asked whether to give up
}
void BattleManager::RecvBattleZoneBattleResult(Shared<const S2C_Battle_Zone_Battle_Result> data) {
  PrepareScreenForResult();
  StartRoutine(ProcessPVEBattleZoneResult(std::move(data)));
}
void BattleManager::RecvBattleZonePVPBattleResult(Shared<const S2C_Battle_Zone_PVPBattle_Result> data) {
  PrepareScreenForResult();
  StartRoutine(ProcessPVPBattleZoneResult(std::move(data)));
}

static bool IsTrophy(int item) { return PacketHandler::GetItemType(item) == UserItemType::Trophy; }

// Returns the item together with what the player gets instead of surplus copies.
static UserItemInfo ItemWithReplacement(const ItemInfo_CountOver& item) {
  UserItemInfo info(item.NID(), item.NCount());
  info.AddCountOverRewardInfo(item.NCountOverID(), item.NCountOverCount());
  return info;
}

// Adds the quests in which the player has made progress to `quests`. If a quest is already there, updates its count.
static void AddQuests(const auto& changed_quests, std::map<int, QuestInfoData>& quests) {
  for (const auto* quest : changed_quests) {
    const auto [entry, is_new] = quests.try_emplace(quest->NID());
    if (is_new) entry->second = {quest->NSlot(), quest->NID(), quest->EState(), quest->NCompleteCount()};
    entry->second.QuestCompleteCount = quest->NCompleteCount();
  }
}

static void SaveMazeResult(const S2C_Battle_Zone_Battle_Result& message) {
  const int cleared_maze = message.NClearedMazeID();
  DeviceConfigManager::Instance().SetInt("LASTPLAY_PVE_MAZEID", Network().BattleMapID);
  DeviceConfigManager::Instance().SetInt("LASTPLAY_PVE_RESULT", message.BattleWin());
  if (User().IsEmptyMazeClearInfo() && message.BattleWin())
    AppsFlyerManager::Instance().SendAFEvent(AFEvent::FIRST_MAZE_CLEAR, {{"af_param_1", std::to_string(cleared_maze)}});
  User().UpdateUserMazeClearedInfo(TBL::MazeTheme(cleared_maze), cleared_maze);
}

static void SaveCoopResult(const S2C_Battle_Zone_Battle_Result& message, int last_round) {
  User().SetCooperationResult(message.NCoopRewardCount(), message.NMaxCoopRound());
  AppsFlyerManager& attribution = AppsFlyerManager::Instance();
  if (last_round >= 2) attribution.SendAFEventOnce("AF_FirstCoopClear", AFEvent::FIRST_COOP_CLEAR);
  if (last_round > 27) attribution.SendAFEvent(AFEvent::COOP_27ROUND_CLEAR);
}

Routine BattleManager::ProcessPVEBattleZoneResult(Shared<const S2C_Battle_Zone_Battle_Result> data) {
  co_await battleUI->PlayBattleEndEffect();
  BattleMazeResultInfo result;
  result.Win = data->BattleWin();
  UI().prevGameType = IsCoop() ? PlayGameType::COOP : PlayGameType::MAZE;
  ShowAvatarResults(result.Win, IsCoop() ? result.Win : !result.Win);

  int trophy_count = 0;
  for (const auto* item : data->RewardItems()) {
    result.itemInfoList.emplace_back(item->ItemID(), item->ItemCount());
    if (IsTrophy(item->ItemID())) trophy_count = item->ItemCount();
  }
  for (const auto* item : data->StCountOverInfoList()) result.itemInfoList.push_back(ItemWithReplacement(*item));
  result.timesapn = TimeSpan::FromSeconds(data->TotalPlayTime());
  result.UseCardCount = data->TotalUseCardCount();
  result.PerfectCount = data->NPerfectCount();
  AddQuests(data->StChangedQuestInfoList(), result.QuestCompleteInfoList);

  if (IsMaze()) {
    SaveMazeResult(*data);
  } else if (IsCoop()) {
    result.COOP_IsClear = result.Win;
    result.COOP_CurrentPlayRound = m_iBattleRound;
    SaveCoopResult(*data, m_iBattleRound);
  }
  ReportResult(result.Win, trophy_count);
  CloseMenusAndEffects();
  resultPopup = BattleResultPopup::ShowBattleResultPopup(result, battleUI->UICanvaseSafeArea);
}

Routine BattleManager::ProcessPVPBattleZoneResult(Shared<const S2C_Battle_Zone_PVPBattle_Result> data) {
  co_await battleUI->PlayBattleEndEffect();
  const BattleZoneType type = Network().BattleZoneType;
  const bool is_random_deck = type == BattleZoneType::RandomDeckMode,
             is_deathmatch = type == BattleZoneType::DeathMatchMode, is_mirror = type == BattleZoneType::MirrorMode;
  UI().prevGameType = is_mirror        ? PlayGameType::MIRRORMODE
                      : is_deathmatch  ? PlayGameType::DEATHMATCH
                      : is_random_deck ? PlayGameType::RANDOMDECK
                                       : PlayGameType::PVP;
  BattlePVPResultInfo result;
  result.Win = data->WinTeam() != BattleTeamType::None && data->WinTeam() == Network().BattleTeamType;
  ShowAvatarResults(result.Win, !result.Win);

  int trophy_count = 0;
  const auto add = [&](const UserItemInfo& item, bool is_event_reward) {
    result.AddRewardItemInfo({item, is_event_reward});
    if (IsTrophy(item.ItemID)) trophy_count = item.ItemCount;
  };
  for (const auto* item : data->RewardItems()) add({item->ItemID(), item->ItemCount()}, false);
  if (is_random_deck || is_deathmatch || is_mirror)
    for (const auto* item : data->StCountOverInfoList()) add(ItemWithReplacement(*item), false);
  for (const auto* item : data->EventRewardItems()) {
    add({item->ItemID(), item->ItemCount()}, true);
    GMEventManager::Instance().UpdateGMEventModeRewardInfo(data->EEventType(), item->ItemCount());
  }
  result.PerfectCount = data->NPerfectCount();
  AddQuests(data->StChangedQuestInfoList(), result.QuestCompleteInfoList);

  ReportResult(result.Win, trophy_count);
  CloseMenusAndEffects();
  resultPopup = BattleResultPopup::ShowBattleResultPopup(result, battleUI->UICanvaseSafeArea);
}

void BattleManager::ShowAvatarResults(bool won, bool other_won) {
  if (MySoulStoneObject) MySoulStoneObject->PlayPlatformCharacterBattleResult(won);
  if (EnemySoulStoneObject) EnemySoulStoneObject->PlayPlatformCharacterBattleResult(other_won);
}

void BattleManager::CloseMenusAndEffects() {
  battleUI->CloseNolloMenuUI();
  battleUI->CloseCardInfoTooltip();  // closing the tooltip may open the round's record, which is closed next
  battleUI->CloseBattleRoundRecordUI();
  battleUI->StopBurningTimeEffect();
  TooltipManager& tooltips = TooltipManager::Instance();
  if (tooltips.IsShown()) tooltips.CheckTooltip = true;  // closes the explanation of the soul stones
}

// ---- reports ----

static List<AE_CardInfo> DeckOf(const BattleGameUserInfo& user) {
  List<AE_CardInfo> deck;
  for (const UserDeckCardInfo& card : user.CardDeckList) deck.push_back({card.CardID, card.CardLevel});
  return deck;
}

void BattleManager::ReportResult(bool won, int trophy_count) const {
  AE_BattleResultInfo report{.ClassLevel = User().m_iClass,
      .NolloLevel = User().m_level,
      .MapID = Network().BattleMapID,
      .BattleType = Network().BattleZoneType,
      .LastRound = m_iBattleRound,
      .IsWin = won,
      .CardCreateCount = CardCreateCount,
      .CardDestroyCount = CardDestroyCount,
      .SoulChargeCount = SoulChargeCount,
      .SoulGiveCount = SoulGiveCount,
      .ChangeTrophy = trophy_count,
      .UsedAuto = UsedAutoBattle};
  if (const auto me = Network().GetBattleGameUserInfo(Network().AccountUID)) report.DeckCardInfos = DeckOf(*me);
  if (const auto other = IsMaze() ? nullptr : Network().GetAnotherUserGameUserInfo(Network().AccountUID)) {
    report.AnotherUserAIDataID = other->UserAIDataID;
    report.MatchAI = other->UserAIDataID != 0;
    report.AnotherUserDeckCardInfos = DeckOf(*other);
  }
  AnalyticsEventManager::Instance().SendAE_BattleResult(report);

  AppsFlyerManager& attribution = AppsFlyerManager::Instance();
  const std::string mode = EnumNameBattleZoneType(Network().BattleZoneType);
  if (IsFriendly(Network().BattleZoneType))
    attribution.SendAFEventOnce("AF_FirstInviteBattle", "af_invite", {{"af_description", mode}});
  const auto maze = IsMaze() && won ? TBL::MAZEMAPDATA_TABLE::FindById(Network().BattleMapID) : nullptr;
  if (maze && maze->MazeDifficulty > 4)
    attribution.SendAFEvent(AFEvent::MAZE_HARD_CLEAR, {{"af_param_1", std::to_string(Network().BattleMapID)}});
  attribution.SendAFEventOnce("AF_FirstBattleComplete", AFEvent::FIRST_BATTLE_COMPLETE,
      {{"af_param_1", mode}, {"af_param_2", won ? "win" : "lose"}});
  if (!won) attribution.SendAFEventOnce("AF_FirstBattleLose", AFEvent::FIRST_BATTLE_LOSE, {{"af_param_1", mode}});

  // The count stays at 2, so the event below is sent after the second battle and after each later one.
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const int battle_count = std::min(device.GetInt("AF_CompleteBattleCount", 0) + 1, 2);
  device.SetInt("AF_CompleteBattleCount", battle_count);
  if (battle_count == 2) attribution.SendAFEvent("af_achievement_unlocked", {{"af_description", "CompleteBattle[2]"}});
}
