// The practice match against a scripted opponent. At present, the game never starts this match. No server takes part,
// so TutorialAgent deals the cards, places the units and calculates the damage.
#include <algorithm>
#include <ranges>

#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "account/user_round_result_info.h"
#include "app/scene_change_manager.h"
#include "battle/battle_user_info.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_result_info.h"
#include "battle_view/battle_result_popup.h"
#include "battle_view/battle_state_command_info.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/slot.h"
#include "engine/random.h"
#include "net/network_manager.h"
#include "tutorial/tutorial_agent.h"
#include "tutorial/tutorial_battle_ui.h"
#include "tutorial/tutorial_units.h"

static constexpr int SetupTime = 15;  // seconds for placing cards in each round

static BattleUI& Screen() { return *Battle().battleUI; }

static void ChangeState(BattleGameState state, int round = 0) {
  BattleStateCommandInfo command(state, /*is_reentry=*/false);
  command.m_iCurrentRound = round;
  if (state == BattleGameState::Wait) command.m_iWaitTime = SetupTime;
  Battle().AddBattleStateCommandInfo(std::move(command));
}

static void DealCards(const List<CardInfo>& cards, int enemy_hand_card_count) {
  BattleStateCommandInfo command(BattleGameState::Wait, /*is_reentry=*/false);
  command.m_iEnemyDeckSlotCardCount = enemy_hand_card_count;
  for (const CardInfo& card : cards) command.AddRandomCard(card, /*is_bonus_draw=*/false);
  Battle().AddBattleStateCommandInfo(std::move(command));
}

// Returns a random card from the first seven places of the player's deck. With `prefers_character`, returns a character
// if there is one.
CardInfo TutorialAgent::RandomCard(bool prefers_character) const {
  constexpr size_t PlaceCount = 7;
  List<Shared<CardDataInfo>> all, characters;
  for (const auto& card : User().GetCurDeckCardList() | std::views::take(PlaceCount)) {
    if (!card) continue;
    all.push_back(card);
    if (card->CardType == E_CARDTYPE::Character) characters.push_back(card);
  }
  const auto& choices = prefers_character && !characters.empty() ? characters : all;
  if (choices.empty()) return {};
  const auto& card = choices[engine::Random::Range(0, static_cast<int>(choices.size()))];
  return {card->CardID, 1, card->Level, card->CardType};
}

// ---- the opening ----

// The routine belongs to the battle instead of the agent, so that it stops when the battle ends.
void TutorialAgent::StartPVPTutorial() { Battle().StartRoutine(StartWait()); }

Routine TutorialAgent::StartWait() {
  while (SceneChangeManager::Instance().IsLoading()) co_await NextFrame{};
  co_await Seconds{0.5f};
  Screen().PlayVersusEffect_PVP(User().UserName, "", 1, "튜토리얼봇", "", 1);
  co_await Seconds{2.5f};
  CurRound = 1;
  ChangeState(BattleGameState::Wait, CurRound);
  List<CardInfo> cards;
  for (int hand_index = 0; hand_index < 4; ++hand_index) {
    cards.push_back(RandomCard(hand_index < 3));
    cards.back().ServerSlotIndex = hand_index;
  }
  DealCards(cards, /*enemy_hand_card_count=*/4);
  co_await Seconds{10};  // this part of the time for placing cards can't be skipped
  co_await RoundWait();
}

Routine TutorialAgent::RoundWait() {
  while (!skip && Battle().WaitTime > 0) co_await NextFrame{};
  skip = false;
  CardDragManager::Instance()->ReleaseCard(/*keeps_cell_marks=*/false);
  co_await RoundStart();
}

// ---- the fight ----

Routine TutorialAgent::RoundStart() {
  List<Ref<Slot>> own_cells;
  for (const Ref<Slot>& cell : Screen().UIWorldSlotList) {
    if (cell->IsEnemyBattleSlot())
      cell->ResetCardInfo();
    else if (cell->m_CardInfo.IsValid())
      own_cells.push_back(cell);
  }
  const int placed_count = static_cast<int>(own_cells.size());
  if (placed_count == 0) {  // the player has placed no card, so the first character in the hand is placed
    const auto has_character = [](const Ref<Slot>& slot) {
      return slot->m_CardInfo.IsValid() && slot->m_CardInfo.m_eCardType == E_CARDTYPE::Character;
    };
    const auto& hand = Screen().UISlotList;
    if (const auto first = std::ranges::find_if(hand, has_character); first != hand.end()) {
      const Ref<Slot> cell = Screen().UIWorldSlotList[0];
      CardDragManager::Instance()->SwapCard(*first, cell);
      own_cells.push_back(cell);
    }
    co_await Seconds{0.3f};
  }

  // The opponent has one to four units: as many as the player, or one less in the first three rounds.
  const int opponent_handicap = CurRound < 4 ? 1 : 0;
  const int enemy_count = std::clamp(placed_count - opponent_handicap, 1, static_cast<int>(EnemyList.size()));
  int next_unit_id = 1;  // the ID 0 means "no unit"
  for (size_t i = 0; i < static_cast<size_t>(enemy_count); ++i) {
    const Ref<Slot> cell = Screen().UIWorldSlotList[EnemyPos[i]];
    cell->SetCardInfo(EnemyList[i], 1, 1, E_CARDTYPE::Character);
    cell->RefreshCard(/*lacks_room_in_hand=*/false);
    CreateCharacter(next_unit_id++, cell);
  }
  for (const Ref<Slot>& cell : own_cells) CreateCharacter(next_unit_id++, cell);
  ChangeState(BattleGameState::Play);
  Battle().m_bEnablePVEAIProcess = true;
}

void TutorialAgent::CreateCharacter(int unit_id, Ref<Slot> cell) {
  constexpr float EnemyStrength = 0.3f;
  const bool is_enemy = cell->IsEnemyBattleSlot();
  const float factor = is_enemy ? EnemyStrength : 1;
  PlaceUnit({.unit_id = unit_id,
      .cell = cell->SlotIndex,
      .card = cell->m_CardInfo,
      .support_slot = is_enemy ? nullptr : cell,
      .is_enemy = is_enemy,
      .attack_factor = factor,
      .health_factor = factor});
}

// ---- the end of a round ----

void TutorialAgent::RoundEnd(BattleResultType result, bool is_perfect) {
  PerfectWin += is_perfect;
  for (const Ref<Slot>& cell : Screen().UIWorldSlotList) {
    cell->SupportCard.clear();
    cell->RefreshCard(/*lacks_room_in_hand=*/false);
  }
  const bool uses_soul_charges = CurRound % 3 == 0;
  const int damage = uses_soul_charges ? Battle().GetMyBattleUserInfo()->ChargedSoulPoint * 90 + 120 : 100;
  // The opponent loses energy even if its units have won the round, so the player always wins the match.
  Battle().GetAnotherBattleUserInfo()->BattleEnergy -= damage;
  Battle().StartRoutine(RoundEndEffect(result, damage, uses_soul_charges));
}

Routine TutorialAgent::RoundEndEffect(BattleResultType result, int damage, bool uses_soul_charges) {
  co_await Seconds{1};
  const auto me = Battle().GetMyBattleUserInfo();
  const int charge_count = uses_soul_charges ? std::exchange(me->ChargedSoulPoint, 0) : 0;
  // If the player has used soul charges, half of the damage is shown as the damage of these charges.
  const int soul_damage = charge_count == 0 ? 0 : damage - damage / 2;
  co_await Battle().ResultEffect(result, uses_soul_charges, {0, 0, charge_count},
      {damage - soul_damage, soul_damage, 0},
      /*is_defeated=*/uses_soul_charges);  // nobody is defeated, but is_defeated also sets the displayed soul points to
                                           // 0
  co_await Seconds{2};
  ChangeState(BattleGameState::RoundEnd);
  Battle().AddBattleUserSoulPoint(me->UAID, Battle().SPGaugePoint, /*is_gift=*/false);
  co_await Seconds{1};
  if (Battle().GetAnotherBattleUserInfo()->BattleEnergy <= 0) {
    ChangeState(BattleGameState::Result);
    co_await Screen().PlayBattleEndEffect();
    ShowResult();
    co_return;
  }

  constexpr size_t CardsPerRound = 3;
  ChangeState(BattleGameState::Wait, ++CurRound);
  List<int> free_slots;
  for (size_t i = 0; i < Screen().UISlotList.size(); ++i)
    if (!Screen().UISlotList[i]->m_CardInfo.IsValid()) free_slots.push_back(static_cast<int>(i));
  List<CardInfo> cards;
  for (size_t i = 0; i < CardsPerRound; ++i) {
    cards.push_back(RandomCard(/*prefers_character=*/false));
    cards.back().ServerSlotIndex = i < free_slots.size() ? free_slots[i] : -1;  // -1: no room, so the card is lost
  }
  DealCards(cards, /*enemy_hand_card_count=*/0);
  if (tutorialBattleUI && CurRound == 2) {  // the battle pauses until the player buys a soul charge
    Battle().SetEnabled(false);
    tutorialBattleUI->StartRoutine(tutorialBattleUI->PVPSoulPoint());
  }
  if (tutorialBattleUI && CurRound == 3) tutorialBattleUI->StartRoutine(tutorialBattleUI->PVP3Round());
  co_await Seconds{4};  // this part of the time for placing cards can't be skipped
  co_await RoundWait();
}

void TutorialAgent::ShowResult() {
  constexpr int RewardPack = 9015000;
  BattlePVPResultInfo result;
  result.Win = true;
  result.PerfectCount = PerfectWin;
  result.AddRewardItemInfo({UserItemInfo(RewardPack, 1), false});
  Screen().CloseNolloMenuUI();
  Screen().StopBurningTimeEffect();
  Battle().resultPopup = BattleResultPopup::ShowBattleResultPopup(result, Screen().UICanvaseSafeArea);
  User().SetTutorialStep(TutorialID::PVPEnd);
}

// ---- drawing a card ----

void TutorialAgent::CreateCard() {
  const CardInfo card = RandomCard(/*prefers_character=*/false);
  const auto& hand = Screen().UISlotList;
  const auto free_slot = std::ranges::find_if(hand, [](const Ref<Slot>& slot) { return !slot->m_CardInfo.IsValid(); });
  if (free_slot == hand.end() || !card.IsValid()) return;
  Battle().CreateCard(static_cast<int>(free_slot - hand.begin()), card.m_iCardID, card.m_iCardGrade, card.m_iCardLevel,
      /*waits_long_at_centre=*/true);
  Battle().AddBattleUserSoulPoint(User().AccountUID, -Battle().SPGaugePoint, /*is_gift=*/false);
}
