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
#include "engine/amount.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "progression/gm_event_manager.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "tables/mode_tables.h"
#include "ui/common_popup.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;

// ---- the end of a round ----

void BattleManager::RestoreLife(const S2C_Battle_Zone_Round_Result& RecvData) {
  for (const auto* entry : RecvData.BattleRoundResult())
    if (const auto user = GetBattleUserInfo(entry->UAID())) user->BattleEnergy = std::max(entry->BattleEnergy(), 0);
  InitializeMyBattleUserInfo();
  InitializeEnemyBattleUserInfo();
  UpdateBossMonsterHP(std::max(RecvData.NPVERoundBossDamage(), 0), true);
}

void BattleManager::RecvBattleZoneRoundResult(const S2C_Battle_Zone_Round_Result& RecvData) {
  const BattleResultType result = RecvData.BattleResult();
  if (result == BattleResultType::None) {  // not the result of a round, but sent to a player who reconnects
    RestoreLife(RecvData);
    return;
  }
  const bool is_hard_round = RecvData.IsBattleRound(), lost = !IsMyWin(result) && result != BattleResultType::Draw;
  UserRoundResultInfo mine, other;
  bool defeated = false;
  for (const auto* entry : RecvData.BattleRoundResult()) {
    const auto user = GetBattleUserInfo(entry->UAID());
    if (!user) continue;
    user->BattleEnergy = IsCoop() && lost ? 0 : entry->BattleEnergy();
    const int charges = std::exchange(user->ChargedSoulPoint, entry->ChargedSoulPoint());
    const bool is_me = user->IsMyBattleUserInfo();
    (is_me ? mine : other) = {.BattleCharacterDamage = std::max(entry->BattleDamage(), 0),
        .SoulChargedDamage = std::max(entry->SoulDamage(), 0),
        .SoulChargedCount = charges};
    if (is_me && user->BattleEnergy <= 0) defeated = true;
  }
  if (IsMaze()) {
    other.BattleCharacterDamage = RecvData.NPVERoundBattleDamage();
    other.SoulChargedDamage = RecvData.NPVERoundSoulDamage();
  }
  if (battleUI) battleUI->StopBurningTimeEffect();
  PlayCameraZoom(CameraZoomType::BattleWait);
  CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this, result, is_hard_round, mine, other, defeated] {
    StartRoutine(ResultEffect(result, is_hard_round, mine, other, defeated));
  }});
}

Routine BattleManager::ResultEffect(BattleResultType ResultType, bool IsBattleRound, UserRoundResultInfo MyResultInfo,
    UserRoundResultInfo EnemyResultInfo, bool bResetSoulPoint) {
  co_await ResultNolloAttackEffect(ResultType, IsBattleRound, MyResultInfo, EnemyResultInfo);
  ResultAni(
      ResultType, IsBattleRound, bResetSoulPoint, MyResultInfo.SoulChargedCount, EnemyResultInfo.SoulChargedCount);
}

void BattleManager::ResultAni(
    BattleResultType resultType, bool IsBattleRound, bool RestSoulPoint, int MySoulCharged, int EnemySoulCharged) {
  // Sent after each round, since the server waits for it.
  CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this] { SendBattleRoundEndComplete(m_iBattleRound); }});
  const bool won = IsMyWin(resultType), draw = resultType == BattleResultType::Draw;
  const bool winner_attacked = IsBattleRound && (won ? MySoulCharged : EnemySoulCharged) > 0;
  if (!draw && !winner_attacked) {  // an attack with soul charges has shown the result already
    if (MySoulStoneObject) MySoulStoneObject->PlayPlatformCharacterRoundResult(won, IsBattleRound);
    if (EnemySoulStoneObject)
      EnemySoulStoneObject->PlayPlatformCharacterRoundResult(IsCoop() ? won : !won, IsBattleRound);
  }
  RefreshBattleUserSoulPointUI(RestSoulPoint);
  if (won || !battleUI) return;
  if (IsMaze()) battleUI->ResetAutoProcessCurrentRound();   // the round may be repeated
  if (!draw && !RestSoulPoint) battleUI->ShowRecordHint();  // unless the battle is over
}

// Adds the gold of a round, which the screen shows when the last monster dies. Gold that arrives before any round has
// begun is from the rounds before the player reconnected, and is shown at once.
void BattleManager::RecvBattleZoneRoundReward(const S2C_Battle_Zone_RewardBattleRound& RecvData) {
  const auto user = IsMaze() || IsCoop() ? GetMyBattleUserInfo() : nullptr;
  if (!user) return;
  for (const auto* item : RecvData.StRewardItemInfoList())
    if (PacketHandler::GetItemType(item->ItemID()) == UserItemType::Gold)
      user->RoundReward_Gold = ClampedSum(user->RoundReward_Gold, item->ItemCount());
  if (battleUI && m_eCurrentBattleState == BattleGameState::None) battleUI->GoldActon(user->RoundReward_Gold);
}

void BattleManager::RecvBattleZoneGiveup(const S2C_Battle_Zone_Giveup& RecvData) {
  if (const auto user = GetBattleUserInfo(RecvData.NUAID())) user->BattleGiveup = true;
}

// ---- the end of the battle ----

void BattleManager::PrepareScreenForResult() {
  if (!battleUI) return;
  battleUI->TouchBlock->SetObjectActive(false);  // may still be shown if the player has just finished loading
  if (battleUI->IsAutoPlay()) battleUI->OnClickAutoButton();
  battleUI->CloseCardInfoTooltip();  // before the record is closed, since closing the tooltip may open it
  battleUI->CloseBattleRoundRecordUI();
  CommonPopup::Withdraw();  // the question whether to give up: the server would no longer answer
}
void BattleManager::RecvBattleZoneBattleResult(Shared<const S2C_Battle_Zone_Battle_Result> RecvData) {
  PrepareScreenForResult();
  StartRoutine(ProcessPVEBattleZoneResult(std::move(RecvData)));
}
void BattleManager::RecvBattleZonePVPBattleResult(Shared<const S2C_Battle_Zone_PVPBattle_Result> RecvData) {
  PrepareScreenForResult();
  StartRoutine(ProcessPVPBattleZoneResult(std::move(RecvData)));
}

static bool IsTrophy(int item) { return PacketHandler::GetItemType(item) == UserItemType::Trophy; }

static UserItemInfo WithCountOver(const ItemInfo_CountOver& item) {
  UserItemInfo info(item.NID(), item.NCount());
  info.AddCountOverRewardInfo(item.NCountOverID(), item.NCountOverCount());
  return info;
}

// Adds the quests that made progress. A quest that is already in the map gets the new count.
static void AddQuests(const auto& changed, std::map<int, QuestInfoData>& quests) {
  for (const auto* quest : changed) {
    const auto [entry, is_new] = quests.try_emplace(quest->NID());
    if (is_new) entry->second = {quest->NSlot(), quest->NID(), quest->EState(), quest->NCompleteCount()};
    entry->second.QuestCompleteCount = quest->NCompleteCount();
  }
}

Routine BattleManager::ProcessPVEBattleZoneResult(Shared<const S2C_Battle_Zone_Battle_Result> RecvData) {
  co_await battleUI->PlayBattleEndEffect();
  BattleMazeResultInfo result;
  result.Win = RecvData->BattleWin();
  UI().prevGameType = IsCoop() ? PlayGameType::COOP : PlayGameType::MAZE;
  ShowAvatarResults(result.Win, IsCoop() ? result.Win : !result.Win);

  int trophies = 0;
  for (const auto* item : RecvData->RewardItems()) {
    result.itemInfoList.emplace_back(item->ItemID(), item->ItemCount());
    if (IsTrophy(item->ItemID())) trophies = item->ItemCount();
  }
  for (const auto* item : RecvData->StCountOverInfoList()) result.itemInfoList.push_back(WithCountOver(*item));
  result.timesapn = TimeSpan::FromSeconds(RecvData->TotalPlayTime());
  result.UseCardCount = RecvData->TotalUseCardCount();
  result.PerfectCount = RecvData->NPerfectCount();
  AddQuests(RecvData->StChangedQuestInfoList(), result.QuestCompleteInfoList);

  AppsFlyerManager& attribution = AppsFlyerManager::Instance();
  if (IsMaze()) {
    const int cleared = RecvData->NClearedMazeID();
    DeviceConfigManager::Instance().SetInt("LASTPLAY_PVE_MAZEID", Network().BattleMapID);
    DeviceConfigManager::Instance().SetInt("LASTPLAY_PVE_RESULT", result.Win);
    if (User().IsEmptyMazeClearInfo() && result.Win)
      attribution.SendAFEvent(AFEvent::FIRST_MAZE_CLEAR, {{"af_param_1", std::to_string(cleared)}});
    if (cleared > 0) User().UpdateUserMazeClearedInfo(TBL::MazeTheme(cleared), cleared);
  } else if (IsCoop()) {
    User().CooperationClearedRoundChangeValue =
        ClampedDifference(RecvData->NCoopRewardCount(), User().CurrentTotalCooperationClearedRound);
    User().CurrentTotalCooperationClearedRound = RecvData->NCoopRewardCount();
    if (m_iBattleRound >= 2) attribution.SendAFEventOnce("AF_FirstCoopClear", AFEvent::FIRST_COOP_CLEAR);
    if (m_iBattleRound > 27) attribution.SendAFEvent(AFEvent::COOP_27ROUND_CLEAR);
    result.COOP_IsClear = result.Win;
    result.COOP_CurrentPlayRound = m_iBattleRound;
    User().UpdateCooperationClearedRound(RecvData->NMaxCoopRound());
  }
  ReportResult(result.Win, trophies);
  CloseMenusAndEffects();
  resultPopup = BattleResultPopup::ShowBattleResultPopup(result, battleUI->UICanvaseSafeArea);
}

Routine BattleManager::ProcessPVPBattleZoneResult(Shared<const S2C_Battle_Zone_PVPBattle_Result> RecvData) {
  co_await battleUI->PlayBattleEndEffect();
  const BattleZoneType type = Network().BattleZoneType;
  const bool random_deck = type == BattleZoneType::RandomDeckMode, deathmatch = type == BattleZoneType::DeathMatchMode,
             mirror = type == BattleZoneType::MirrorMode;
  UI().prevGameType = mirror        ? PlayGameType::MIRRORMODE
                      : deathmatch  ? PlayGameType::DEATHMATCH
                      : random_deck ? PlayGameType::RANDOMDECK
                                    : PlayGameType::PVP;
  BattlePVPResultInfo result;
  result.Win = RecvData->WinTeam() != BattleTeamType::None && RecvData->WinTeam() == Network().BattleTeamType;
  ShowAvatarResults(result.Win, !result.Win);

  int trophies = 0;
  const auto add = [&](const UserItemInfo& item, bool event_reward) {
    result.AddRewardItemInfo({item, event_reward});
    if (IsTrophy(item.ItemID)) trophies = item.ItemCount;
  };
  for (const auto* item : RecvData->RewardItems()) add({item->ItemID(), item->ItemCount()}, false);
  if (random_deck || deathmatch || mirror)
    for (const auto* item : RecvData->StCountOverInfoList()) add(WithCountOver(*item), false);
  for (const auto* item : RecvData->EventRewardItems()) {
    add({item->ItemID(), item->ItemCount()}, true);
    GMEventManager::Instance().UpdateGMEventModeRewardInfo(RecvData->EEventType(), item->ItemCount());
  }
  result.PerfectCount = RecvData->NPerfectCount();
  AddQuests(RecvData->StChangedQuestInfoList(), result.QuestCompleteInfoList);

  ReportResult(result.Win, trophies);
  CloseMenusAndEffects();
  resultPopup = BattleResultPopup::ShowBattleResultPopup(result, battleUI->UICanvaseSafeArea);
}

void BattleManager::ShowAvatarResults(bool won, bool other_won) {
  if (MySoulStoneObject) MySoulStoneObject->PlayPlatformCharacterBattleResult(won);
  if (EnemySoulStoneObject) EnemySoulStoneObject->PlayPlatformCharacterBattleResult(other_won);
}

void BattleManager::CloseMenusAndEffects() {
  battleUI->CloseNolloMenuUI();
  battleUI->StopBurningTimeEffect();
}

// ---- reports ----

static List<AE_CardInfo> DeckOf(const BattleGameUserInfo& user) {
  List<AE_CardInfo> deck;
  for (const UserDeckCardInfo& card : user.CardDeckList) deck.push_back({card.CardID, card.CardLevel});
  return deck;
}

void BattleManager::ReportResult(bool won, int trophies) const {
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
      .ChangeTrophy = trophies,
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

  // The count ends at 2, so this is sent after the second battle and after each later one.
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const int battles = std::min(device.GetInt("AF_CompleteBattleCount", 0) + 1, 2);
  device.SetInt("AF_CompleteBattleCount", battles);
  if (battles == 2) attribution.SendAFEvent("af_achievement_unlocked", {{"af_description", "CompleteBattle[2]"}});
}
