// The phases of a round: players place their cards (set-up), the units fight, and the board is cleared. The server says
// when each phase begins. Also restores the battle for a player who has reconnected.
#include "account/analytics_event_manager.h"
#include "app/scene_change_manager.h"
#include "battle/battle_character.h"
#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_seconds.h"
#include "battle_view/battle_ui.h"
#include "battle_view/cameras.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/game_manager.h"
#include "battle_view/hud.h"
#include "battle_view/slot.h"
#include "battle_view/soul_stone_object.h"
#include "battle_view/step_gauge.h"
#include "core/coroutine_ex.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "lobby/matching_packets.h"
#include "net/network_manager.h"
#include "protocol/battle_round_generated.h"
#include "ui/line_glow.h"
#include "ui/ui_manager.h"

void BattleManager::OnFixedStep() {
  // Clock::real also includes time in which the game stood still, for example because the phone was locked.
  constexpr double ShortestSleep = 0.1;  // seconds; a frame without a fixed step leaves a shorter gap
  const double passed = engine::Clock::real - std::exchange(last_step_time_, engine::Clock::real);
  const bool has_slept = passed - engine::Clock::real_delta >= ShortestSleep;
  if (SceneChangeManager::Instance().loading) return;
  if (!SendLogEnterComplete) AnalyticsEventManager::Instance().SendAE_LogView("MainActivity", "Battle");
  SendLogEnterComplete = true;
  if (has_slept) RequestState();
  // All messages that have arrived are handled at once, since those before the state change nothing on the screen.
  while (awaited_states_ > 0)
    if (!Network().HandlePackets()) return;
  if (battleUI && UpdateBanners()) return;
  ProcessBattleStateCommand();
  switch (m_eCurrentBattleState) {
    case BattleGameState::Wait: ProcessSetUp(); break;
    case BattleGameState::Play: ProcessFightTime(); break;
    case BattleGameState::RoundEnd: ClearBoard(); break;
    case BattleGameState::None:
    case BattleGameState::Result: break;
  }
}

// Closes banners and emoticons that have ended. Returns true if the battle must wait until a banner has ended.
bool BattleManager::UpdateBanners() {
  using Screen = BattleUI;
  static constexpr std::pair<bool (Screen::*)() const, void (Screen::*)()> banners[] = {
      {&Screen::IsPlayVersusEffect_PVP, &Screen::CheckVersusEffect_PVP},
      {&Screen::IsPlayVersusEffect_PVE, &Screen::CheckVersusEffect_PVE},
      {&Screen::IsPlayVersusEffect_COOP, &Screen::CheckVersusEffect_COOP},
      {&Screen::IsPlayNormalRound, &Screen::CheckNormalRound}, {&Screen::IsPlayBattleRound, &Screen::CheckBattleRound},
      {&Screen::IsPlayRoundFightEffect, &Screen::CheckRoundFightEffect}};
  for (const auto& [is_playing, close_if_ended] : banners)
    if (((*battleUI).*is_playing)()) {
      ((*battleUI).*close_if_ended)();
      return true;
    }
  if (battleUI->IsPlayBattleRoundResultEffect()) battleUI->CheckBattleRoundResultEffect();
  battleUI->ProcessEmoticonPlay();
  return false;
}

static void ShowLineGlow(bool on) {
  const Ref<LineGlow> glow = UI().lineGlow;
  if (glow && glow->object().active() != on) glow->SetObjectActive(on);
}

void BattleManager::ProcessSetUp() {
  fBattlePlayTime = 0;
  IsEnterBurningTimeState = false;
  battleUI->StopBurningTimeEffect();
  if (m_bRecvRandomCardDeck && m_bDrawCardEffectComplete) {
    if (!battleUI->IsCurrentShowTimer()) battleUI->ShowTimer(true);
    PassedCardSetupTime += engine::Clock::delta;
  }
  PassedCardSetupTime = std::min(PassedCardSetupTime, static_cast<float>(CardSetupTime));
  if (battleUI->IsCurrentShowTimer()) battleUI->RefreshTimer(CardSetupTime, PassedCardSetupTime, engine::Clock::delta);
  WaitTime = CardSetupTime - static_cast<int>(PassedCardSetupTime);
  if (CardSetupTime > 0) battleUI->RefreshBattleTimeText(WaitTime);  // else there is no time limit
  ShowLineGlow(true);
}

void BattleManager::ProcessFightTime() {
  // The tutorial ends a set-up when WaitTime is 0. The last set-up may have left it at 0, so it is raised here.
  WaitTime = 15;
  if (battleUI && battleUI->IsCurrentShowTimer()) battleUI->ShowTimer(false);
  // In a maze, the displayed time runs until the fight has ended. In other battles, it is only updated while events of
  // the fight are waiting in the queue. BATTLESTART doesn't count, because it comes before the fight.
  const auto& events = m_ConQueueBattleCommandPacket;
  const bool has_fight_event = !events.empty() && events.front().m_eBattleCommand != BattleCommand::BATTLESTART;
  const bool updates_time = IsMaze() ? IsFightCalculatedHere() && !RoundBattleEnd : has_fight_event;
  if (battleUI && updates_time) ShowFightTime();
  if (IsFightCalculatedHere()) {
    ProcessPVEBattleAI();
  } else {
    ProcessBattleCommandPacket();
  }
  fBattlePlayTime += engine::Clock::delta;
  ShowLineGlow(false);
}

void BattleManager::ShowFightTime() {
  constexpr float CountdownLength = 5.5f;  // seconds
  const int elapsed = static_cast<int>(fBattlePlayTime);
  if (BattleRoundLimitTime <= 0) {
    battleUI->RefreshBattleTimeText(elapsed);
    return;
  }
  battleUI->RefreshBattleTimeText(std::max(static_cast<int>(BattleRoundLimitTime) - elapsed, 0));
  if (ShowRoundLimitTimeCountdown || BattleRoundLimitTime - fBattlePlayTime > CountdownLength) return;
  ShowRoundLimitTimeCountdown = true;
  battleUI->ShowRoundLimitTimeCountDown();
}

void BattleManager::RemoveUnitsAndTraps() {
  ReleaseAllCharacter();
  DeleteAllBattleTrap();
  ObjectPoolManager::Instance().ObjectAllReturn();
  ShowRoundLimitTimeCountdown = false;
  battleUI->CloseRoundLimitTimeCountDown();
}

void BattleManager::ClearBoard() {
  if (battleUI->IsCurrentShowTimer()) battleUI->ShowTimer(false);
  if (m_bResetBattleRound) return;
  m_bResetBattleRound = true;
  const List<Ref<BattleCharacter>> survivors = LivingUnits();
  RemoveUnitsAndTraps();
  GameManager::Instance().ResetCharacterCardInfo();
  for (const Ref<BattleCharacter>& unit : survivors)  // they disappear with the same effect with which they appeared
    if (const auto figure = unit.As<BattleFigure>()) figure->ShowSummonEffect();
  if (IsCoop()) {
    // Soul points that a player gives to the partner are added when they have flown to the partner's soul stone. Points
    // that are still flying are added now.
    for (const auto& user : m_BattleUserInfo)
      if (const int missing = user->UndisplayedSoulPoint()) AddBattleUserSoulPoint(user->UAID, missing, false);
    // The last monster drops the round's gold when it dies. If the time ran out before that, the gold is added now.
    const auto me = GetMyBattleUserInfo();
    const int missing_gold = me ? ClampedDifference(me->RoundReward_Gold, battleUI->PrevRoundReward_Gold) : 0;
    if (missing_gold != 0) battleUI->GoldActon(missing_gold);
  }
  NetworkVeltrane::SendBattleRoundResultComplete();
}

// ---- the server's commands to begin a phase ----

void BattleManager::AddBattleStateCommandInfo(BattleStateCommandInfo command) {
  if (awaited_states_ > 0 && command.m_eBattleGameState != BattleGameState::Result) return;
  if (command.m_eBattleGameState != BattleGameState::None)
    m_ConQueueBattleStateCommandPacket.push_back(std::move(command));
}

void BattleManager::ProcessBattleStateCommand() {
  if (m_ConQueueBattleStateCommandPacket.empty() || !battleUI) return;
  const BattleStateCommandInfo command = std::move(m_ConQueueBattleStateCommandPacket.front());
  m_ConQueueBattleStateCommandPacket.pop_front();
  switch (command.m_eBattleGameState) {
    case BattleGameState::Wait:
      if (command.m_RandomCardInfo) {
        DrawCards(command);
      } else {
        BeginSetUp(command);
      }
      break;
    case BattleGameState::Play: BeginFight(command); break;
    case BattleGameState::RoundEnd:
      m_eCurrentBattleState = BattleGameState::RoundEnd;
      m_bRecvRandomCardDeck = m_bDrawCardEffectComplete = false;
      battleUI->RefreshPlayTimeScale(true);
      ChangeRoundIfNew(command);
      break;
    case BattleGameState::Result:
      m_eCurrentBattleState = BattleGameState::Result;
      battleUI->RefreshPlayTimeScale(true);
      ChangeRoundIfNew(command);
      break;
    default: return;
  }
  CardDragManager::Instance()->OnCardPosReset();
}

void BattleManager::ChangeRoundIfNew(const BattleStateCommandInfo& command) {
  if (command.m_iCurrentRound > 0 && command.m_iCurrentRound != m_iBattleRound)
    RefreshRoundInfo(command.m_iCurrentRound);
}

void BattleManager::ShowEnemyCardCount(const BattleStateCommandInfo& command) {
  constexpr int HandSize = CardDragManager::HandSize;
  if (!IsFightCalculatedHere())
    battleUI->EnemyCardCountText->text = engine::Format("{0}/{1}", command.m_iEnemyDeckSlotCardCount, HandSize);
}

void BattleManager::BeginFight(const BattleStateCommandInfo& command) {
  // A player who reconnects during a fight gets two commands to begin it. The second one has no round number, and must
  // not start the fight again.
  if (m_eCurrentBattleState == BattleGameState::Play && command.m_iCurrentRound == 0) return;
  m_eCurrentBattleState = BattleGameState::Play;
  RoundBattleEnd = false;
  ChangeRoundIfNew(command);
  battleUI->ResetAutoProcess();
  if (IsFightCalculatedHere()) {
    if (BattleRoundLimitTime > 0) battleUI->RefreshBattleTimeText(static_cast<int>(BattleRoundLimitTime));
    battleUI->PlayRoundFightEffect();
  }
  PlaySoundAsset(StartSound);
  if (command.m_iPassedTime != 0) fBattlePlayTime = command.m_iPassedTime;
  if (command.ReEnterInfo) {  // the player has reconnected; this round's cards were drawn before
    m_bRecvRandomCardDeck = m_bDrawCardEffectComplete = true;
    PlayCameraZoom(CameraZoomType::BattlePlay);
    ShowFightTime();
  }
  if (IsFightCalculatedHere()) {
    m_iRedTeamDeathCount = m_iBlueTeamDeathCount = 0;
    CoroutineEx::StartWaitThenCallback(*this, 1, {this, [this] {
      m_bEnablePVEAIProcessRoundEnd = false;  // lets ProcessPVEBattleAI begin the fight
      fBattlePlayTime = 0;
    }});
  }
  ShowEnemyCardCount(command);
  SetClearBattleRoundRecordInfo();
}

// ---- the set-up ----

void BattleManager::EnterSetUpState() {
  m_eCurrentBattleState = BattleGameState::Wait;
  m_bResetBattleRound = m_bCompletePostBattleProcess = false;
  battleUI->RefreshPlayTimeScale(true);
}

void BattleManager::BeginSetUp(const BattleStateCommandInfo& command) {
  EnterSetUpState();
  CompleteAutoProcess = false;
  CardSetupTime = command.m_iWaitTime;
  PassedCardSetupTime = command.m_iPassedTime;
  m_bPrevProcessBattleTrap = false;
  m_fPrevProcessBattleTrapDelayTime = 0;
  CardDragManager& drag_manager = *CardDragManager::Instance();
  drag_manager.ReleaseCard(/*keeps_cell_marks=*/false);
  drag_manager.StopAwaitingAnswers();
  IsBuyingCard = false;
  battleUI->SetSkipButtonInfo(false);
  ChangeRoundIfNew(command);
  battleUI->UIWorldSlotPanel->SetActive(true);
  battleUI->ClearUsedUtilCard();
  for (const Ref<Slot>& cell : battleUI->UIWorldSlotList)
    if (cell->m_CardInfo.IsValid())
      ObjectPoolManager::Instance().ShowEffect(CardReloadEffectName, WorldPosition(cell->object()));
  if (command.ReEnterInfo) {
    m_bRecvRandomCardDeck = true;
    if (command.m_iPassedTime > 0) m_bDrawCardEffectComplete = true;  // the time to place cards is already running
    ShowEnemyCardCount(command);
    NetworkVeltrane::SendBattleZoneDrawCardEffectComplete();
  } else if (m_eCurrentRoundType == BattleRoundType::Boss) {
    battleUI->StartBattleRound();
  } else {
    battleUI->StartNormalRound(m_iBattleRound);
  }
  battleUI->RefreshBattleArrange(true);
  if ((IsMaze() || IsCoop()) && m_iBattleRound <= 1) battleUI->RefreshRoundReward_Gold(0);
}

Vector2 BattleManager::ScreenPosition(const Ref<SceneObject>& anchor) const {
  return battleUI->UICanvas->ToScreen(WorldPosition(*anchor));
}

// Begins the animation of newly drawn cards: the old cards stay in place until the new ones fly into the hand. The
// caller adds the motions of the new cards.
Motion& BattleManager::BeginDrawSequence(bool waits_long_at_centre) {
  Motion& sequence = Motion::Sequence(this);
  array.clear();
  CardDragManager::Instance()->gridLayoutGroup->object().EachInChildren<Slot>([&](Slot& slot) {
    array.push_back(&slot);
    sequence.Join(slot.StayPos(waits_long_at_centre));
  });
  return sequence;
}

void BattleManager::DrawCards(const BattleStateCommandInfo& command) {
  EnterSetUpState();
  ShowEnemyCardCount(command);
  const RandomBattleCard& draw = *command.m_RandomCardInfo;
  Motion& sequence = BeginDrawSequence(/*waits_long_at_centre=*/true);
  if (draw.m_RandomCards.empty()) return;

  // The new cards are shown in two rows: normal cards in the first one, bonus cards in the second one.
  const auto normal_card_count = std::ranges::count(draw.m_BonusRandomCards, false);
  const Vector2 start = ScreenPosition(battleUI->wait);
  const float spacing = (ScreenPosition(battleUI->waitEnd).x - start.x) / static_cast<float>(normal_card_count + 1);
  Vector2 last_position[] = {start, {start.x, ScreenPosition(battleUI->bonusWait).y}};
  size_t lost_count = 0;
  for (size_t i = 0; i < draw.m_RandomCards.size(); ++i) {
    const CardInfo& card = draw.m_RandomCards[i];
    const bool is_bonus = draw.m_BonusRandomCards[i];
    const bool has_room = card.ServerSlotIndex >= 0;  // if the hand is full, the card appears only for a moment
    const auto& slots = has_room ? battleUI->UISlotList : battleUI->UIProductionSlotList;
    const size_t index = has_room ? static_cast<size_t>(card.ServerSlotIndex) : lost_count;
    if (index >= slots.size()) continue;
    Slot& slot = *slots[index];
    if (has_room && slot.m_CardInfo.IsValid()) continue;
    slot.m_CardInfo.SetInfo(card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel, card.m_eCardType);
    slot.RefreshCard(!has_room);
    last_position[is_bonus].x += spacing;
    if (has_room) {
      slot.SetSlotDeck();
      sequence.Join(slot.CreateCard(last_position[is_bonus], /*waits_long_at_centre=*/true));
      sequence.Prepend(0.1f);  // the cards start one after the other, the last one first
    } else {
      ++lost_count;
      sequence.Join(slot.LostCard(last_position[is_bonus], is_bonus));
    }
  }
  m_bRecvRandomCardDeck = true;
  sequence.Prepend(1.3f);
  sequence.OnComplete = {this, [this] {
    if (IsTutorial())
      m_bDrawCardEffectComplete = true;
    else
      NetworkVeltrane::SendBattleZoneDrawCardEffectComplete();
  }};
}

bool BattleManager::CheckArrangement() const {
  const int placed_count = battleUI->GetArrangement();
  if (placed_count >= MaxArrangement) return false;
  return !IsCoop() || !GetMyBattleUserInfo() || placed_count < CoopModeCharacterBatchCount;
}

// ---- the round ----

void BattleManager::RefreshRoundInfo(int round) {
  m_iBattleRound = round;
  CurrentBattleRoundResultDataTB = TBL::BATTLEROUNDRESULTDATA_TABLE::FindById(round);
  m_eCurrentRoundType = BattleRoundType::Normal;
  if (const auto& row = CurrentBattleRoundResultDataTB) {
    // Despite their names, these columns tell whether the round is a hard one.
    const bool is_hard = IsMaze() ? row->PVE_BattleRound : IsCoop() ? row->COOP_BattleRound : row->PVP_BattleRound;
    if (is_hard) m_eCurrentRoundType = BattleRoundType::Hard;
    if ((IsMaze() || IsCoop()) && IsLastRound()) m_eCurrentRoundType = BattleRoundType::Boss;
    if (IsCoop()) RefreshCoopBatchCount(round);
  }
  if (battleUI)
    battleUI->RefreshRoundInfo(round, m_eCurrentRoundType, m_iMaxBattleRound, /*show_round_type_icon=*/false);
  if (const Ref<SceneObject> bars = GameManager::Instance().HUD_root)
    bars->EachInChildren<HUD>([](HUD& bar) { bar.SetObjectActive(false); });
}

void BattleManager::RefreshCoopBatchCount(int round) {
  CoopModeCharacterBatchCount = std::min(CoopUnitLimit(round), MaxArrangement);
}

void BattleManager::SetClearBattleRoundRecordInfo() {
  for (const auto& user : m_BattleUserInfo) user->ClearBattleRoundRecordInfo();
  if (battleUI) battleUI->ResetBattleRoundRecordGauge();
}

// ---- after sleep ----

// Asks the server for the present state of the battle. The answer is the same as for a player who returns to the
// battle.
void BattleManager::RequestState() {
  const bool calculates_fight =
      IsFightCalculatedHere() && m_eCurrentBattleState == BattleGameState::Play && !RoundBattleEnd;
  const bool is_over = m_eCurrentBattleState == BattleGameState::Result;
  // Before the client's report, the device can't have missed anything. A request would begin the first round too early,
  // and its banner and the intro would block each other.
  if (!has_reported_loaded_ || calculates_fight || is_over || !NetworkVeltrane::HasBattle()) return;
  ++awaited_states_;
  NetworkVeltrane::SendBattleZoneLoadComplete();
}

// Right after this answer, the server sends the state of the battle, if the battle has begun. A client that has only
// just loaded the battle has nothing to clear.
void BattleManager::RecvBattleZoneLoadComplete(const NetworkVeltrane::S2C_Battle_Zone_Load_Complete&) {
  const bool is_requested = awaited_states_ > 0;
  if (is_requested) --awaited_states_;
  const bool shows_battle =
      m_eCurrentBattleState != BattleGameState::None || !m_ConQueueBattleStateCommandPacket.empty();
  if (is_requested || shows_battle) ClearBattle();
}

// Removes everything that the messages about the battle's state will bring again.
void BattleManager::ClearBattle() {
  UI().FadeOutPreviousScreen();
  StopRoundResultEffect();
  m_ConQueueBattleStateCommandPacket.clear();
  m_ConQueueBattleCommandPacket.clear();
  m_eCurrentBattleState = BattleGameState::None;
  m_bResetBattleRound = m_bRecvRandomCardDeck = m_bDrawCardEffectComplete = false;
  fBattlePlayTime = 0;
  RemoveUnitsAndTraps();
  CardDragManager::Instance()->ReleaseCard(/*keeps_cell_marks=*/false);
  // Auto-play begins the round again, since the server may have refused its request to skip the remaining time.
  battleUI->ResetAutoProcess();
  battleUI->ResetAutoProcessCurrentRound();
  battleUI->ResetCard();
  battleUI->ClearUsedUtilCard();
  battleUI->ShowTimer(false);
  battleUI->BattleTimeText->SetObjectActive(false);
  battleUI->CloseCardInfoTooltip();
  battleUI->PrevRoundReward_Gold = 0;
  for (const auto& user : m_BattleUserInfo) {
    user->SoulPoint = user->ServerSoulPoint = user->ChargedSoulPoint = user->RoundReward_Gold = 0;
    ShowSoulPoint(*user, false);
    ShowSoulCharges(*user);
  }
  const bool has_living_boss = IsMaze() && battleUI->BossHPGauge->EnableProcess;
  if (has_living_boss) battleUI->BossHPGauge->InitializeGauge(BossMonsterHP = BossMonsterMaxHP);
  PlayCameraZoom(CameraZoomType::BattleWait);
}

// ---- reconnecting ----

void BattleManager::RestoreCards(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& data) {
  const auto for_each_slot = [this](const auto& cards, CardSlotType kind, auto refresh) {
    for (const auto* entry : cards)
      if (const Ref<Slot> slot = SlotAt(kind, entry->SlotIndex())) refresh(slot, entry->BattleCard().get());
  };
  GameManager& game_manager = GameManager::Instance();
  game_manager.MyResetDataList.clear();
  game_manager.PartnerResetDataList.clear();
  for_each_slot(data.DeckCards(), CardSlotType::Deck, [&](const Ref<Slot>& slot, const auto* info) {
    RefreshCardDeckSlotInfo(slot, info);
    slot->SetSlotDeck();
  });
  const auto refresh_cell = [&](const Ref<Slot>& slot, const auto* info) {
    slot->SupportCard.clear();
    RefreshCardSlotInfo(slot, info);
  };
  for_each_slot(data.BattleCards(), CardSlotType::Battle, refresh_cell);
  for_each_slot(data.EnemyBattleCards(), CardSlotType::Battle, [&](const Ref<Slot>& slot, const auto* info) {
    refresh_cell(slot, info);
    if (!info) return;
    const auto card = info->BattleCard();
    game_manager.PartnerResetDataList.push_back(
        {slot, {card->CardID(), card->CardGrade(), card->CardLevel(), E_CARDTYPE::Character}});
  });
}

void BattleManager::RestoreSoulPoints(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& data) {
  if (const auto user = GetMyBattleUserInfo()) {
    user->SoulPoint = user->ServerSoulPoint = data.SoulPoint();
    user->ChargedSoulPoint = data.ChargedSoulPoint();
    if (user->SoulPoint > 0) battleUI->RefreshMySoulPoint(user->SoulPoint, false);
    if (user->ChargedSoulPoint > 0) {
      if (MySoulStoneObject) MySoulStoneObject->UpdateSoulStoneCharge(user->ChargedSoulPoint);
      battleUI->RefreshMySoulChargeInfo(user->ChargedSoulPoint);
    }
  }
  // The opponent's soul points and soul charges follow in another message.
  const auto opponent = IsCoop() ? nullptr : GetAnotherBattleUserInfo();
  if (opponent) opponent->SoulPoint = opponent->ChargedSoulPoint = 0;
}

void BattleManager::RecvRoundInfo(const NetworkVeltrane::S2C_Battle_Zone_Round_Info& data) {
  RestoreCards(data);
  RestoreSoulPoints(data);
  if (IsCoop()) {
    if (data.Round() > 0) RefreshCoopBatchCount(data.Round());
    battleUI->RefreshBattleArrange(true);
  }

  BattleStateCommandInfo command(data.State(), /*is_reentry=*/true);
  command.m_iCurrentRound = data.Round();
  const bool is_placing_cards = data.State() == BattleGameState::Wait;
  if (is_placing_cards) {
    const float total = ClampedBattleSeconds(data.StateLimitTime()),
                remaining = ClampedBattleSeconds(data.RemainStateLimitTime());
    command.m_iWaitTime = static_cast<int>(total);
    if (remaining > 0) command.m_iPassedTime = std::max(total - remaining, 0.f);
  } else if (data.State() == BattleGameState::Play) {
    command.m_iPassedTime = ClampedBattleSeconds(data.CurPlayTime());
  }
  if (is_placing_cards || data.State() == BattleGameState::Play)
    command.m_iEnemyDeckSlotCardCount = data.EnemyDeckCardCount();
  // TouchBlock prevents touches until a banner announces the first round. A player who has reconnected may not see this
  // banner, so touches are allowed now.
  battleUI->TouchBlock->SetObjectActive(false);
  battleUI->UIWorldSlotPanel->SetActive(is_placing_cards);
  // Changing the round hides all health bars. So it must happen now, before new units enter, and not only when the
  // command is processed.
  ChangeRoundIfNew(command);
  AddBattleStateCommandInfo(std::move(command));
}
