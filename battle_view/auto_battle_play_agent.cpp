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
static CardDragManager& Cards() { return *CardDragManager::Instance(); }

static bool Holds(const Slot& slot, E_CARDTYPE type) {
  return slot.m_CardInfo.IsValid() && slot.m_CardInfo.m_eCardType == type;
}
static bool IsUpgrade(const ::CardInfo& card) { return card.GetSupportType() == E_SUPPORTTYPE::CharacterUpgrade; }

// ---- answers ----

// The answer's content doesn't matter here: the slots show the result already, also of a refused request.
template <class Message>
void AutoBattlePlayAgent::Hear() {
  PacketHandler::Instance().SetAddPacketFunc<Message>({this, [this](const Message&) { isCardCommnadWait = false; }});
}

void AutoBattlePlayAgent::OnStart() {
  IsReverseUser = Network().BattleLocationType == BattleLocationType::North;
  const int all = Screen().TotalWorldSlotCount, own = Screen().MyWorldSlotCount;
  MyWorldSlotStartIndex = IsReverseUser ? all - 1 : 0;
  MyWorldSlotEndIndex = IsReverseUser ? all - own : own - 1;

  Hear<S2C_Battle_Zone_Card_Combine>();
  Hear<S2C_Battle_Zone_Card_AddSupport>();
  Hear<S2C_Battle_Zone_Placement_UtilCard>();
  Hear<S2C_Battle_Zone_Placement_BattleTrap>();
  Hear<S2C_Battle_Zone_Card_Create>();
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

// ---- one set-up ----

void AutoBattlePlayAgent::OnFixedStep() {
  if (Battle().m_eCurrentBattleState == BattleGameState::Wait && Battle().m_bRecvRandomCardDeck &&
      Battle().m_bDrawCardEffectComplete && CurRound != Battle().m_iBattleRound && !run &&
      !Battle().CompleteAutoProcess)
    run = StartRoutine(AutoBattle());
}

void AutoBattlePlayAgent::ResetAutoProcess() {
  StopRoutines();
  if (!SceneChangeManager::Instance().loading) Cards().ReleaseCard(false);
}

Routine AutoBattlePlayAgent::AutoBattle() {
  using Agent = AutoBattlePlayAgent;
  static constexpr Routine (Agent::* steps[])() = {&Agent::ProcessConsumeSoulPoint, &Agent::Combine, &Agent::Combine,
      &Agent::EmptySwap, &Agent::HighGradeSwap, &Agent::ArrangementPosition, &Agent::ProcessUtilCard,
      &Agent::ProcessTrapCard};
  constexpr float Pause = 0.5f;  // seconds after a step that sent a request
  CurRound = Battle().m_iBattleRound;
  AutoSlot = Screen().UISlotList;
  co_await Seconds{1};
  for (const auto step : steps) {
    IsProcessAutoPlay = false;
    co_await (this->*step)();
    if (IsProcessAutoPlay) co_await Seconds{Pause};
  }
  if (Battle().m_eCurrentRoundType != BattleRoundType::Normal) {
    if (IsProcessAutoPlay) co_await Seconds{Pause};
    co_await SupportCard();
  }
  co_await Seconds{1};
  Battle().CompleteAutoProcess = true;
  if (!Screen().WantSkip()) Screen().SetToggleCardSetupTimerSkip();
  ResetAutoProcess();
}

Routine AutoBattlePlayAgent::Ask(Action<> request) {
  isCardCommnadWait = isUpdateCard = IsProcessAutoPlay = true;
  request();
  while (isCardCommnadWait) co_await NextFrame{};
}

List<Ref<Slot>> AutoBattlePlayAgent::OwnCells() const {
  List<Ref<Slot>> cells;
  const int step = IsReverseUser ? -1 : 1;
  for (int cell = MyWorldSlotStartIndex; cell != MyWorldSlotEndIndex + step; cell += step)
    if (const Ref<Slot>& slot = Screen().UIWorldSlotList[cell]; slot->IsMyBattleSlot()) cells.push_back(slot);
  return cells;
}

// The first slot whose card can be combined with `card`. If `card` itself is in the list, only slots after it count.
static Ref<Slot> LikeCard(const List<Ref<Slot>>& slots, const Slot& card) {
  const auto self = std::ranges::find(slots, &card, &Ref<Slot>::get);
  const auto found = std::find_if(self == slots.end() ? slots.begin() : self + 1, slots.end(), [&](const auto& other) {
    return other->m_CardInfo.IsValid() && card.m_CardInfo.IsEnableCombine(other->m_CardInfo);
  });
  return found == slots.end() ? nullptr : *found;
}

// ---- the steps ----

Routine AutoBattlePlayAgent::ProcessConsumeSoulPoint() {
  constexpr int Most = 10;
  const auto me = Battle().GetMyBattleUserInfo();
  if (!me) co_return;
  for (int i = 0; i < Most && me->SoulPoint >= Battle().SPGaugePoint; ++i) {
    const auto cards = std::ranges::count_if(AutoSlot, [](const auto& slot) { return slot->m_CardInfo.IsValid(); });
    if (cards >= CardDragManager::HandSize) co_return;
    co_await Ask([] { SendRequestCardCreate(); });
    co_await Seconds{0.1f};
    while (!Battle().m_bDrawCardEffectComplete || Battle().IsPlayCardCreateEffect()) co_await NextFrame{};
  }
}

Routine AutoBattlePlayAgent::CombineInto(Ref<Slot> source, Ref<Slot> target) {
  co_await Ask({this, [source, target] { Cards().Combine(source, target); }});
}

Routine AutoBattlePlayAgent::Combine() {
  do {
    isUpdateCard = false;
    for (const Ref<Slot> card : AutoSlot) {
      if (!card->m_CardInfo.IsValid()) continue;
      const Ref<Slot> cell = Holds(*card, E_CARDTYPE::Support) ? nullptr : LikeCard(OwnCells(), *card);
      if (cell) co_await CombineInto(card, cell);
      const Ref<Slot> other = card->m_CardInfo.IsValid() ? LikeCard(AutoSlot, *card) : nullptr;
      if (other) co_await CombineInto(card, other);
    }
  } while (isUpdateCard);
  do {
    isUpdateCard = false;
    for (const Ref<Slot> cell : OwnCells()) {
      const Ref<Slot> other = cell->m_CardInfo.IsValid() ? LikeCard(OwnCells(), *cell) : nullptr;
      if (other) co_await CombineInto(cell, other);
    }
  } while (isUpdateCard);
  do {
    isUpdateCard = false;
    for (const Ref<Slot> card : AutoSlot) co_await CombineSupportCard(card);
  } while (isUpdateCard);
}

// Uses an upgrade card on a character of the same grade, in the hand or else on the field.
Routine AutoBattlePlayAgent::CombineSupportCard(Ref<Slot> card) {
  for (const bool in_hand : {true, false}) {
    const ::CardInfo upgrade = card->m_CardInfo;
    const bool works = upgrade.IsEnableCombine(upgrade);  // false at the highest grade
    if (!IsUpgrade(upgrade) || !works) co_return;
    const Ref<Slot> target = First(in_hand ? AutoSlot : OwnCells(), [&](const Slot& slot) {
      return Holds(slot, E_CARDTYPE::Character) && slot.m_CardInfo.m_iCardGrade == upgrade.m_iCardGrade;
    });
    if (target) co_await Support(card, target);
  }
}

Routine AutoBattlePlayAgent::Support(Ref<Slot> source, Ref<Slot> target) {
  co_await Ask({this, [source, target] { Cards().SupportCombine(source, target); }});
}
Routine AutoBattlePlayAgent::Swap(Ref<Slot> source, Ref<Slot> target) {
  co_await Ask({this, [source, target] { Cards().SwapCard(source, target); }});
}

Routine AutoBattlePlayAgent::EmptySwap() {
  for (const Ref<Slot> card : AutoSlot) {
    if (!Battle().CheckArrangement()) co_return;
    const Ref<Slot> cell = Holds(*card, E_CARDTYPE::Character)
                               ? First(OwnCells(), [](const Slot& slot) { return !slot.m_CardInfo.IsValid(); })
                               : nullptr;
    if (cell) co_await Swap(card, cell);
  }
}

Routine AutoBattlePlayAgent::HighGradeSwap() {
  do {
    isUpdateCard = false;
    for (const Ref<Slot> card : AutoSlot) {
      const auto lower = [&](const Slot& slot) {
        return slot.m_CardInfo.IsValid() && slot.m_CardInfo.m_iCardGrade < card->m_CardInfo.m_iCardGrade;
      };
      const Ref<Slot> cell = Holds(*card, E_CARDTYPE::Character) ? First(OwnCells(), lower) : nullptr;
      if (cell) co_await Swap(card, cell);
      co_await NextFrame{};
    }
  } while (isUpdateCard);
}

// ---- positions of the characters ----

// The row for characters of a class, counted from the player's edge of the board.
static int RowOf(int card_class) {
  const bool coop = BattleManager::IsCoop();
  switch (card_class) {
    case 1: return coop ? 2 : 3;
    case 3: return coop ? 2 : 4;
    case 4:
    case 6: return coop ? 1 : 2;
    default: return 1;
  }
}

// The first free cell of a row, from its middle outwards.
int AutoBattlePlayAgent::CheckIndex(int middle) const {
  const int step = IsReverseUser ? -1 : 1;
  for (const int cell : {middle, middle + step, middle - step, middle + 2 * step})
    if (!std::ranges::count(PositionCompleteList, cell)) return cell;
  return middle - 2 * step;
}

Routine AutoBattlePlayAgent::ArrangementPosition() {
  List<Ref<Slot>> cells;
  for (const Ref<Slot>& cell : OwnCells()) {
    cell->index = cell->SlotIndex;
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
    const int row = RowOf(card->CardClassType) * 5;
    const int to = CheckIndex(IsReverseUser ? Screen().TotalWorldSlotCount - row + 2 : row - 3);
    if (to != from) {
      co_await Swap(field[from], field[to]);
    } else {
      PositionCompleteList.push_back(to);
      co_await NextFrame{};
    }
  }
}

// ---- other cards ----

Routine AutoBattlePlayAgent::ProcessUtilCard() {
  constexpr int AnyCell = 4;
  UsedUtilCardList.clear();
  for (const Ref<Slot> slot : AutoSlot) {
    const ::CardInfo card = slot->m_CardInfo;
    if (!Holds(*slot, E_CARDTYPE::Util) || std::ranges::count(UsedUtilCardList, card.m_iCardID)) continue;
    const auto row = TBL::UTILCOMMONDATA_TABLE::FindById(card.m_iCardID);
    if (row && row->UtilType == E_UTILTYPE::DrawCardUP &&
        !Screen().IsEnableUseUtilCard(card.m_iCardID, card.m_iCardGrade))
      continue;
    UsedUtilCardList.push_back(card.m_iCardID);
    co_await Ask(
        {this, [place = slot->SlotIndex] { SendBattleZonePlacementUtil(CardSlotType::Deck, place, AnyCell); }});
  }
}

Routine AutoBattlePlayAgent::ProcessTrapCard() {
  for (const Ref<Slot> slot : AutoSlot) {
    const int team = Holds(*slot, E_CARDTYPE::Trap) ? slot->m_CardInfo.GetTrapApplyTeamType() : 0;
    const int cell = team ? Screen().GetAutoUseTrapPositionIndex(team) : -1;
    if (cell < 0) continue;
    co_await Ask(
        {this, [place = slot->SlotIndex, cell] { SendBattleZonePlacementTrap(CardSlotType::Deck, place, cell); }});
  }
}

Routine AutoBattlePlayAgent::SupportCard() {
  if (Screen().GetArrangement() == 0) co_return;
  for (const Ref<Slot> slot : AutoSlot) {
    const ::CardInfo card = slot->m_CardInfo;
    if (!Holds(*slot, E_CARDTYPE::Support) || !TBL::CARDDATA_TABLE::FindById(card.m_iCardID) || IsUpgrade(card))
      continue;
    int count = engine::Random::Range(1, Screen().GetArrangement() + 1);
    const Ref<Slot> cell = First(OwnCells(), [&](const Slot& own) {
      return own.m_CardInfo.IsValid() && own.IsEnableAddSupportCard(card.m_iCardID, card.m_iCardGrade) && --count == 0;
    });
    if (cell) co_await Support(slot, cell);
  }
}
