#include "battle_view/auto_battle_play_agent.h"

#include <algorithm>

#include "app/scene_change_manager.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_packets.h"
#include "battle_view/battle_ui.h"
#include "battle_view/card_drag_manager.h"
#include "battle_view/slot.h"
#include "engine/random.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "protocol/battle_round_generated.h"
#include "tables/character_tables.h"

COMPONENT(AutoBattlePlayAgent, Component) {}

using namespace NetworkVeltrane;

static BattleUI& Screen() { return *Battle().battleUI; }
static CardDragManager& DragManager() { return *CardDragManager::Instance(); }

static bool Holds(const Slot& slot, E_CARDTYPE type) {
  return slot.m_CardInfo.IsValid() && slot.m_CardInfo.m_eCardType == type;
}
static bool IsUpgrade(const ::CardInfo& card) { return card.GetSupportType() == E_SUPPORTTYPE::CharacterUpgrade; }

// ---- the server's answers ----

// Registers a callback that ends SendAndWait() when the server answers with a `Message`. The callback runs after
// BattleManager has updated the cards.
template <class Message>
void AutoBattlePlayAgent::WatchForAnswer() {
  PacketHandler::Instance().SetAddPacketFunc<Message>({this, [this](const Message&) { isCardCommnadWait = false; }});
}

void AutoBattlePlayAgent::OnStart() {
  IsReverseUser = Network().BattleLocationType == BattleLocationType::North;
  const int cell_count = Screen().TotalWorldSlotCount, my_cell_count = Screen().MyWorldSlotCount;
  MyWorldSlotStartIndex = IsReverseUser ? cell_count - 1 : 0;
  MyWorldSlotEndIndex = IsReverseUser ? cell_count - my_cell_count : my_cell_count - 1;

  WatchForAnswer<S2C_Battle_Zone_Card_Combine>();
  WatchForAnswer<S2C_Battle_Zone_Card_AddSupport>();
  WatchForAnswer<S2C_Battle_Zone_Placement_UtilCard>();
  WatchForAnswer<S2C_Battle_Zone_Placement_BattleTrap>();
  WatchForAnswer<S2C_Battle_Zone_Card_Create>();
  PacketHandler& packets = PacketHandler::Instance();
  packets.SetAddPacketFunc<S2C_Battle_Zone_Card_Swap>({this, [this](const S2C_Battle_Zone_Card_Swap& answer) {
    const int from = answer.SrcCardSlotIndex(), to = answer.DestCardSlotIndex();
    for (int& cell : PositionList) cell = cell == from ? to : cell == to ? from : cell;
    PositionCompleteList.push_back(to);
    isCardCommnadWait = false;
  }});
  packets.SetAddPacketFunc<S2C_Battle_Zone_Change_State>({this, [this](const S2C_Battle_Zone_Change_State& change) {
    if (change.State() == BattleGameState::Play) StopRoutines();
  }});
}

// ---- the set-up of a round ----

void AutoBattlePlayAgent::OnFixedStep() {
  const BattleManager& battle = Battle();
  const bool can_play_cards = battle.m_eCurrentBattleState == BattleGameState::Wait && battle.m_bRecvRandomCardDeck &&
                              battle.m_bDrawCardEffectComplete;
  const bool already_played = CurRound == battle.m_iBattleRound || battle.CompleteAutoProcess;
  if (can_play_cards && !already_played && !run) run = StartRoutine(AutoBattle());
}

void AutoBattlePlayAgent::ResetAutoProcess() {
  StopRoutines();
  if (!SceneChangeManager::Instance().loading) DragManager().ReleaseCard(false);
}

Routine AutoBattlePlayAgent::AutoBattle() {
  using Agent = AutoBattlePlayAgent;
  // Combine runs twice: the characters that the first run upgrades may match other cards in the second run.
  static constexpr Routine (Agent::* steps[])() = {&Agent::ProcessConsumeSoulPoint, &Agent::Combine, &Agent::Combine,
      &Agent::EmptySwap, &Agent::HighGradeSwap, &Agent::ArrangementPosition, &Agent::ProcessUtilCard,
      &Agent::ProcessTrapCard};
  constexpr float Pause = 0.5f;  // seconds to wait after a step that sent a request
  CurRound = Battle().m_iBattleRound;
  AutoSlot = Screen().UISlotList;
  co_await Seconds{1};
  for (const auto step : steps) {
    IsProcessAutoPlay = false;
    co_await (this->*step)();
    if (IsProcessAutoPlay) co_await Seconds{Pause};
  }
  // A support card works for one round only. So the agent saves support cards for the important rounds: the boss's
  // round, and hard rounds, in which the loser can lose more life.
  if (Battle().m_eCurrentRoundType != BattleRoundType::Normal) {
    if (IsProcessAutoPlay) co_await Seconds{Pause};
    co_await SupportCard();
  }
  co_await Seconds{1};
  Battle().CompleteAutoProcess = true;
  if (!Screen().WantSkip()) Screen().SetToggleCardSetupTimerSkip();
  ResetAutoProcess();
}

Routine AutoBattlePlayAgent::SendAndWait(Action<> request) {
  isCardCommnadWait = isUpdateCard = IsProcessAutoPlay = true;
  request();
  while (isCardCommnadWait) co_await NextFrame{};
}

List<Ref<Slot>> AutoBattlePlayAgent::MyCells() const {
  List<Ref<Slot>> cells;
  const int step = IsReverseUser ? -1 : 1;
  for (int cell = MyWorldSlotStartIndex; cell != MyWorldSlotEndIndex + step; cell += step)
    if (const Ref<Slot>& slot = Screen().UIWorldSlotList[cell]; slot->IsMyBattleSlot()) cells.push_back(slot);
  return cells;
}

// Returns the first candidate whose card can be combined with the card in `slot`. If `slot` is itself a candidate, only
// checks the candidates after it, because the caller has already compared it with the earlier ones.
static Ref<Slot> FindCombinable(const List<Ref<Slot>>& candidates, const Slot& slot) {
  const auto self = std::ranges::find(candidates, &slot, &Ref<Slot>::get);
  const auto first = self == candidates.end() ? candidates.begin() : self + 1;
  const auto found = std::find_if(first, candidates.end(), [&](const auto& candidate) {
    return candidate->m_CardInfo.IsValid() && slot.m_CardInfo.IsEnableCombine(candidate->m_CardInfo);
  });
  return found == candidates.end() ? nullptr : *found;
}

// ---- the steps ----

// Buys cards while the player has enough soul points and room in the hand.
Routine AutoBattlePlayAgent::ProcessConsumeSoulPoint() {
  constexpr int MaxCards = 10;
  const auto me = Battle().GetMyBattleUserInfo();
  if (!me) co_return;
  for (int i = 0; i < MaxCards && me->SoulPoint >= Battle().SPGaugePoint; ++i) {
    const auto card_count =
        std::ranges::count_if(AutoSlot, [](const auto& slot) { return slot->m_CardInfo.IsValid(); });
    if (card_count >= CardDragManager::HandSize) co_return;
    co_await SendAndWait([] { SendRequestCardCreate(); });
    co_await Seconds{0.1f};
    while (!Battle().m_bDrawCardEffectComplete || Battle().IsPlayCardCreateEffect()) co_await NextFrame{};
  }
}

Routine AutoBattlePlayAgent::CombineCards(Ref<Slot> source, Ref<Slot> target) {
  co_await SendAndWait({this, [source, target] { DragManager().Combine(source, target); }});
}

// Combines equal cards, and uses upgrade cards.
Routine AutoBattlePlayAgent::Combine() {
  do {  // combines cards in the hand with cards on the field or in the hand
    isUpdateCard = false;
    for (const Ref<Slot> hand_slot : AutoSlot) {
      if (!hand_slot->m_CardInfo.IsValid()) continue;
      const Ref<Slot> cell = Holds(*hand_slot, E_CARDTYPE::Support) ? nullptr : FindCombinable(MyCells(), *hand_slot);
      if (cell) co_await CombineCards(hand_slot, cell);
      const Ref<Slot> other = hand_slot->m_CardInfo.IsValid() ? FindCombinable(AutoSlot, *hand_slot) : nullptr;
      if (other) co_await CombineCards(hand_slot, other);
    }
  } while (isUpdateCard);
  do {  // combines cards on the field with each other
    isUpdateCard = false;
    for (const Ref<Slot> cell : MyCells()) {
      const Ref<Slot> other = cell->m_CardInfo.IsValid() ? FindCombinable(MyCells(), *cell) : nullptr;
      if (other) co_await CombineCards(cell, other);
    }
  } while (isUpdateCard);
  do {  // uses upgrade cards, which raise the grade of a character
    isUpdateCard = false;
    for (const Ref<Slot> hand_slot : AutoSlot) co_await CombineSupportCard(hand_slot);
  } while (isUpdateCard);
}

// If the slot holds an upgrade card, uses it on a character of the same grade, in the hand or else on the field.
Routine AutoBattlePlayAgent::CombineSupportCard(Ref<Slot> hand_slot) {
  for (const bool in_hand : {true, false}) {
    const ::CardInfo upgrade = hand_slot->m_CardInfo;
    const bool is_highest_grade = !upgrade.IsEnableCombine(upgrade);
    if (!IsUpgrade(upgrade) || is_highest_grade) co_return;
    const Ref<Slot> target = First(in_hand ? AutoSlot : MyCells(), [&](const Slot& slot) {
      return Holds(slot, E_CARDTYPE::Character) && slot.m_CardInfo.m_iCardGrade == upgrade.m_iCardGrade;
    });
    if (target) co_await UseSupportCard(hand_slot, target);
  }
}

Routine AutoBattlePlayAgent::UseSupportCard(Ref<Slot> support, Ref<Slot> character) {
  co_await SendAndWait({this, [support, character] { DragManager().SupportCombine(support, character); }});
}
Routine AutoBattlePlayAgent::SwapCards(Ref<Slot> source, Ref<Slot> target) {
  co_await SendAndWait({this, [source, target] { DragManager().SwapCard(source, target); }});
}

// Places characters from the hand on empty cells.
Routine AutoBattlePlayAgent::EmptySwap() {
  for (const Ref<Slot> hand_slot : AutoSlot) {
    if (!Battle().CheckArrangement()) co_return;
    const Ref<Slot> cell = Holds(*hand_slot, E_CARDTYPE::Character)
                               ? First(MyCells(), [](const Slot& slot) { return !slot.m_CardInfo.IsValid(); })
                               : nullptr;
    if (cell) co_await SwapCards(hand_slot, cell);
  }
}

// Swaps characters on the field for characters of a higher grade from the hand.
Routine AutoBattlePlayAgent::HighGradeSwap() {
  do {
    isUpdateCard = false;
    for (const Ref<Slot> hand_slot : AutoSlot) {
      const auto lower = [&](const Slot& slot) {
        return slot.m_CardInfo.IsValid() && slot.m_CardInfo.m_iCardGrade < hand_slot->m_CardInfo.m_iCardGrade;
      };
      const Ref<Slot> cell = Holds(*hand_slot, E_CARDTYPE::Character) ? First(MyCells(), lower) : nullptr;
      if (cell) co_await SwapCards(hand_slot, cell);
      co_await NextFrame{};
    }
  } while (isUpdateCard);
}

// ---- positions of the characters ----

// Returns the row in which the agent places characters of this class (a CARDCLASSDATA id). Row 1 is at the player's
// edge of the board.
static int RowForClass(int card_class) {
  const bool is_coop = BattleManager::IsCoop();
  switch (card_class) {
    case 1: return is_coop ? 2 : 3;  // fighters
    case 3: return is_coop ? 2 : 4;  // guardians
    case 4:                          // archers
    case 6: return is_coop ? 1 : 2;  // mages
    default: return 1;
  }
}

// `middle` is the middle cell of a row. Returns the cell in this row that is nearest to `middle` and not yet in
// PositionCompleteList.
int AutoBattlePlayAgent::CheckIndex(int middle) const {
  const int step = IsReverseUser ? -1 : 1;
  for (const int cell : {middle, middle + step, middle - step, middle + 2 * step})
    if (!std::ranges::count(PositionCompleteList, cell)) return cell;
  return middle - 2 * step;
}

// Moves each character to the row for its class. The characters of the highest grade are moved first, so that they get
// the middle cells.
Routine AutoBattlePlayAgent::ArrangementPosition() {
  constexpr int ColumnCount = 5;
  List<Ref<Slot>> cells;
  for (const Ref<Slot>& cell : MyCells()) {
    cell->index = cell->SlotIndex;  // has no effect, since only slots of the hand use `index`
    if (cell->m_CardInfo.IsValid()) cells.push_back(cell);
  }
  std::ranges::stable_sort(cells, std::greater{}, [](const auto& cell) { return cell->m_CardInfo.m_iCardGrade; });
  PositionList.clear();
  PositionCompleteList.clear();
  for (const Ref<Slot>& cell : cells) PositionList.push_back(cell->SlotIndex);
  co_await NextFrame{};
  const auto& field = Screen().UIWorldSlotList;
  for (size_t i = 0; i < PositionList.size(); ++i) {
    const int from = PositionList[i];
    const auto card = TBL::CARDDATA_TABLE::FindById(field[from]->m_CardInfo.m_iCardID);
    if (!card) continue;
    // The number of the row's middle cell, counted from the player's edge of the board. The next line converts it to an
    // index of `field`.
    const int middle = (RowForClass(card->CardClassType) - 1) * ColumnCount + ColumnCount / 2;
    const int to = CheckIndex(IsReverseUser ? Screen().TotalWorldSlotCount - 1 - middle : middle);
    if (to != from) {
      co_await SwapCards(field[from], field[to]);  // the callback in OnStart updates both lists
    } else {
      PositionCompleteList.push_back(to);
      co_await NextFrame{};
    }
  }
}

// ---- utility, trap and support cards ----

Routine AutoBattlePlayAgent::ProcessUtilCard() {
  constexpr int AnyCell = 4;  // the choice of the cell only affects the animation
  UsedUtilCardList.clear();
  for (const Ref<Slot> slot : AutoSlot) {
    const ::CardInfo card = slot->m_CardInfo;
    if (!Holds(*slot, E_CARDTYPE::Util) || std::ranges::count(UsedUtilCardList, card.m_iCardID)) continue;
    const auto row = TBL::UTILCOMMONDATA_TABLE::FindById(card.m_iCardID);
    if (row && row->UtilType == E_UTILTYPE::DrawCardUP &&
        !Screen().IsEnableUseUtilCard(card.m_iCardID, card.m_iCardGrade))
      continue;
    UsedUtilCardList.push_back(card.m_iCardID);
    co_await SendAndWait(
        {this, [hand_slot = slot->SlotIndex] { SendBattleZonePlacementUtil(CardSlotType::Deck, hand_slot, AnyCell); }});
  }
}

Routine AutoBattlePlayAgent::ProcessTrapCard() {
  for (const Ref<Slot> slot : AutoSlot) {
    const int team = Holds(*slot, E_CARDTYPE::Trap) ? slot->m_CardInfo.GetTrapApplyTeamType() : 0;
    const int cell = team ? Screen().GetAutoUseTrapPositionIndex(team) : -1;
    if (cell < 0) continue;
    co_await SendAndWait({this,
        [hand_slot = slot->SlotIndex, cell] { SendBattleZonePlacementTrap(CardSlotType::Deck, hand_slot, cell); }});
  }
}

// Uses support cards on random characters.
Routine AutoBattlePlayAgent::SupportCard() {
  if (Screen().GetArrangement() == 0) co_return;
  for (const Ref<Slot> slot : AutoSlot) {
    const ::CardInfo card = slot->m_CardInfo;
    if (!Holds(*slot, E_CARDTYPE::Support) || !TBL::CARDDATA_TABLE::FindById(card.m_iCardID) || IsUpgrade(card))
      continue;
    // Chooses a random number n. The n-th character that can take the card gets it. If there are fewer such characters,
    // the card stays in the hand.
    int countdown = engine::Random::Range(1, Screen().GetArrangement() + 1);
    const Ref<Slot> cell = First(MyCells(), [&](const Slot& candidate) {
      return candidate.m_CardInfo.IsValid() && candidate.IsEnableAddSupportCard(card.m_iCardID, card.m_iCardGrade) &&
             --countdown == 0;
    });
    if (cell) co_await UseSupportCard(slot, cell);
  }
}
