#include "backend/game/coop_zone.h"
#include "backend/game/duel_zone.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"
#include "tests/backend/battle_fixture.h"

using namespace tests;
using backend::ZoneCard, backend::ZonePlayer;
using Result = SERVER_ERROR;

namespace {

constexpr int Posy = 1006000, Tumble = 1008000, Nib = 2001000, Glue = 3001000, Candle = 4002000, Cell = 72;

// A battle in which the first player has these cards in hand slots 0 to 8, and two units on the board.
template <class Zone>
class CardTable : public backend::ZoneHost {
 public:
  CardTable(BattleZoneType type, int map, int scene) : zone_(1, type, map, scene, Players(), schedule_, *this) {
    zone_.Open();
    zone_.Handle(self(), C2S<C2S_Battle_Zone_Load_Complete>(0));
    zone_.Handle(self(), C2S<C2S_Battle_Zone_DrawCard_Effect_Complete>(0));
    int star = 0;
    for (const auto& row : TBL::CARDDATA_TABLE::RowsRef())
      if (row->SupportType == E_SUPPORTTYPE::CharacterUpgrade) star = row->CardID;
    const ZoneCard hand[] = {{Posy, 1, 1}, {Posy, 1, 1}, {Tumble, 1, 1}, {Nib, 1, 1}, {Nib, 2, 1}, {star, 1, 1},
        {star, 5, 1}, {Glue, 1, 1}, {Candle, 1, 1}, {}};
    for (size_t i = 0; i < std::size(hand); ++i) self().hand[i] = {hand[i], {}};
    Put(0, {Posy, 1, 1});
    Put(1, {Tumble, 5, 1});
    self().soul = Cell;
    received.clear();
  }

  ZonePlayer& self() { return zone_.players[0]; }
  const backend::ZoneSlot& At(int cell) { return zone_.board().cells[cell]; }
  void Put(int cell, const ZoneCard& card) { const_cast<backend::ZoneSlot&>(At(cell)) = {card, {}}; }
  void Fight() { zone_.Handle(self(), C2S<C2S_Battle_Zone_Skip_Waittime>(0, true)); }
  void FightToTheEnd() {
    Fight();
    while (!zone_.board().open) schedule_.RunNext();
    zone_.Handle(self(), C2S<C2S_Battle_Zone_DrawCard_Effect_Complete>(0));
  }
  void ComeBack() {
    zone_.Leave(self());
    received.clear();
    zone_.BeginLoading(self());
    zone_.Handle(self(), C2S<C2S_Battle_Zone_Load_Complete>(0));
  }
  ZonePlayer& other() { return zone_.players[1]; }

  template <class Message, class... Fields>
  static const Message& C2S(const Fields&... fields) {
    static engine::Shared<const Message> kept;
    return *(kept = Build<Message>(fields...).template Read<Message>());
  }
  template <class Answer, class Message, class... Fields>
  Result Ask(const Fields&... fields) {
    received.clear();
    zone_.Handle(self(), C2S<Message>(0, fields...));
    return static_cast<Result>(received.at(0).Read<Answer>()->Result());
  }
  Result Swap(Place to, Place from) {
    return Ask<S2C_Battle_Zone_Card_Swap, C2S_Battle_Zone_Card_Swap>(to.type, to.index, from.type, from.index);
  }
  Result Support(Place to, Place from) {
    return Ask<S2C_Battle_Zone_Card_AddSupport, C2S_Battle_Zone_Card_AddSupport>(
        to.type, to.index, from.type, from.index);
  }
  Result Combine(Place to, Place from) {
    return Ask<S2C_Battle_Zone_Card_Combine, C2S_Battle_Zone_Card_Combine>(to.type, to.index, from.type, from.index);
  }
  Result Delete(Place place) {
    return Ask<S2C_Battle_Zone_Card_Delete, C2S_Battle_Zone_Card_Delete>(place.type, place.index);
  }
  Result Trap(int slot, int cell) {
    return Ask<S2C_Battle_Zone_Placement_BattleTrap, C2S_Battle_Zone_Placement_BattleTrap>(
        CardSlotType::Deck, slot, cell);
  }
  Result Utility(int slot, int cell) {
    return Ask<S2C_Battle_Zone_Placement_UtilCard, C2S_Battle_Zone_Placement_UtilCard>(CardSlotType::Deck, slot, cell);
  }
  Result Buy() { return Ask<S2C_Battle_Zone_Card_Create, C2S_Battle_Zone_Card_Create>(); }

  engine::List<Packet> received;

 private:
  static engine::List<ZonePlayer> Players() {
    const auto row = TBL::EVENTMODEAIDATA_TABLE::RowsRef()[0];
    ZonePlayer first = backend::ComputerOf(*row);
    first.uaid = 1;
    first.emoticons = {5};
    return {first, backend::ComputerOf(*row)};
  }
  void Deliver(int, const Packet& message) override { received.push_back(message); }
  backend::Winnings Credit(backend::BattleZone&, const ZonePlayer&) override { return {}; }

  backend::Schedule schedule_;
  Zone zone_;
};
struct Duel : CardTable<backend::DuelZone> {
  Duel() : CardTable(BattleZoneType::PVP_Matching, 1, 1) {}
};

constexpr Place Hand(int slot) { return {CardSlotType::Deck, slot}; }
constexpr Place Board(int cell) { return {CardSlotType::Battle, cell}; }

}  // namespace

TEST_F(Battles, APlayerWhoReturnsWhilePlacingGetsTheTraps) {
  Duel it;
  ASSERT_EQ(it.Trap(7, 22), Result::NONE);
  it.ComeBack();
  const auto trap = it.received.back().Read<S2C_Battle_Zone_Placement_BattleTrap>();
  ASSERT_TRUE(trap);
  EXPECT_EQ(trap->TrapPositionIndex(), 22);
}

// Each action, and the result by which it succeeds or is refused.
TEST_F(Battles, EachMoveOfACardIsAcceptedOrRefused) {
  const struct {
    const char* what;
    Result result;
    Result (*act)(Duel& table);
  } cases[] = {
      {"place", Result::NONE, [](Duel& it) { return it.Swap(Board(5), Hand(0)); }},
      {"take back", Result::NONE, [](Duel& it) { return it.Swap(Hand(9), Board(0)); }},
      {"place a support", Result::CARDEDIT_SWAP_SUPPORT_BATTLESLOT,
          [](Duel& it) { return it.Swap(Board(5), Hand(3)); }},
      {"take a support for a unit", Result::CARDEDIT_SWAP_SUPPORT_BATTLESLOT,
          [](Duel& it) { return it.Swap(Hand(3), Board(0)); }},
      {"onto itself", Result::CARDEDIT_SAMECARD_REQUEST, [](Duel& it) { return it.Swap(Board(0), Board(0)); }},
      {"onto the enemy's half", Result::CARDEDIT_WRONG_SLOTTYPE, [](Duel& it) { return it.Swap(Board(20), Hand(0)); }},
      {"from outside", Result::CARDEDIT_WRONG_SLOTTYPE, [](Duel& it) { return it.Swap(Board(5), Hand(-1)); }},
      {"within the hand", Result::CARDEDIT_WRONG_SLOTTYPE, [](Duel& it) { return it.Swap(Hand(9), Hand(0)); }},
      {"a sixth unit", Result::CARDEDIT_CHARACTER_MAX_COUNT,
          [](Duel& it) {
    for (const int cell : {2, 3, 4}) it.Put(cell, {Posy, 1, 1});
    return it.Swap(Board(5), Hand(0));
  }},
      {"during the fight", Result::CARDEDIT_BATTLESLOT_IN_PLAY,
          [](Duel& it) { return it.Fight(), it.Swap(Board(5), Hand(0)); }},
      {"support", Result::NONE, [](Duel& it) { return it.Support(Board(0), Hand(3)); }},
      {"support in the hand", Result::CARDEDIT_ADDSUPPORT_DECKCHARACTER,
          [](Duel& it) { return it.Support(Hand(0), Hand(3)); }},
      {"a lower one", Result::CARDEDIT_ADDSUPPORT_FAIL,
          [](Duel& it) { return it.Support(Board(0), Hand(4)), it.Support(Board(0), Hand(3)); }},
      {"upgrade in the hand", Result::NONE, [](Duel& it) { return it.Support(Hand(0), Hand(5)); }},
      {"upgrade of another star", Result::CARDEDIT_ADDUTILSUPPORT_DIFFGRADE,
          [](Duel& it) { return it.Support(Board(1), Hand(5)); }},
      {"upgrade of the highest", Result::CARDEDIT_FAIL_MAX_GRADE,
          [](Duel& it) { return it.Support(Board(1), Hand(6)); }},
      {"combine", Result::NONE, [](Duel& it) { return it.Combine(Board(0), Hand(1)); }},
      {"combine unlike ones", Result::CARDEDIT_COMBINE_NOT_SAMECARD,
          [](Duel& it) { return it.Combine(Hand(0), Hand(2)); }},
      {"combine the highest", Result::CARDEDIT_FAIL_MAX_GRADE,
          [](Duel& it) { return it.Put(0, {Tumble, 5, 1}), it.Combine(Board(0), Board(1)); }},
      {"combine during the fight", Result::NONE, [](Duel& it) { return it.Fight(), it.Combine(Hand(0), Hand(1)); }},
      {"discard", Result::NONE, [](Duel& it) { return it.Delete(Hand(7)); }},
      {"discard the last character", Result::CARDEDIT_DELETE_FAIL,
          [](Duel& it) {
    for (const int slot : {0, 1, 2}) it.Delete(Hand(slot));
    return it.Delete(Board(0)), it.Delete(Board(1));
  }},
      {"buy", Result::NONE, [](Duel& it) { return it.Buy(); }},
      {"buy for too little", Result::CARDEDIT_WRONG_USERINFO, [](Duel& it) { return it.Buy(), it.Buy(); }},
      {"buy into a full hand", Result::CARDEDIT_DECK_FULL,
          [](Duel& it) { return it.Buy(), it.self().soul = Cell, it.Buy(); }},
      {"trap", Result::NONE, [](Duel& it) { return it.Trap(7, 22); }},
      {"a trap on a trap", Result::TRAP_PLACEMENT_WRONG_POSITION,
          [](Duel& it) { return it.Trap(7, 22), it.self().hand[0] = {{Glue, 1, 1}, {}}, it.Trap(0, 22); }},
      {"a character as trap", Result::TRAP_PLACEMENT_WRONG_TRAPCARDINFO, [](Duel& it) { return it.Trap(0, 22); }},
      {"utility", Result::NONE, [](Duel& it) { return it.Utility(8, 4); }},
      {"a trap as utility", Result::UTIL_PLACEMENT_WRONG_UTILCARDINFO, [](Duel& it) { return it.Utility(7, 4); }},
  };
  for (const auto& [what, result, act] : cases) {
    Duel table;
    EXPECT_EQ(act(table), result) << what;
  }
}

TEST_F(Battles, ACombinedCardKeepsTheBetterSupport) {
  Duel table;
  table.Support(Board(0), Hand(3));
  table.Swap(Board(2), Hand(0));
  table.Support(Board(2), Hand(4));
  EXPECT_EQ(table.Combine(Board(0), Board(2)), Result::NONE);
  EXPECT_EQ(table.At(0).card.grade, 2);
  ASSERT_EQ(table.At(0).supports.size(), 1u);
  EXPECT_EQ(table.At(0).supports[0].grade, 2);
  EXPECT_EQ(table.At(2).card.id, 0);
}

TEST_F(Battles, DiscardedCardsAndUtilitiesGiveSoulPoints) {
  const auto soul = [](auto& table) { return table.received.back().template Read<S2C_Battle_Zone_Update_SoulPoint>(); };
  Duel duel;
  duel.Delete(Board(0));
  EXPECT_EQ(soul(duel)->ChangeValue(), Cell);
  EXPECT_EQ(soul(duel)->FinalSoulPoint(), Cell + 18);
  duel.Utility(8, 4);
  EXPECT_EQ(soul(duel)->FinalSoulPoint(), Cell + 18 + 40);

  CardTable<backend::CoopZone> coop(BattleZoneType::Coop_Matching, 11, 100);
  EXPECT_EQ(coop.Swap(Board(5), Hand(2)), Result::CARDEDIT_CHARACTER_MAX_COUNT);  // one more every third round in co-op
}

// The trap is a shelf that falls ahead and to the left of its owner, who may be on either side of the board.
TEST_F(Battles, AFallingTrapHitsTheCellToTheLeftOfItsOwner) {
  constexpr int Shelf = 3900000, Middle = 17, SouthsLeft = 21, NorthsLeft = 13;
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      R"([{"ID": 999002, "ActionType": 1, "TargetRangeType": 24, "TeamType": 2, "ActionValue": 10}])");
  TBL::TRAPCOMMONDATA_TABLE::LoadFromJson(R"([{"ID": 3900000, "TrapActiveDurationType": 1}])");
  TBL::TRAPGRADEDATA_TABLE::LoadFromJson(R"([{"ID": 3900001, "TrapActionList": [999002]}])");
  for (const auto side : {BattleLocationType::South, BattleLocationType::North}) {
    engine::List<ZonePlayer> players(2);
    players[0].uaid = 1;
    players[0].team = BattleTeamType::Red;
    players[0].location = side;
    players[0].traps = {{1, {Shelf, 1, 1}, Middle}};
    players[1].uaid = 2;
    players[1].team = BattleTeamType::Blue;
    engine::List<backend::ZoneUnit> units;
    for (const int cell : {0, SouthsLeft, NorthsLeft}) {
      units.push_back(UnitOf(players[cell > 0], cell, {{Posy, 1, 1}, {}}));
      units.back().id = cell + 1;
    }
    backend::ZoneFight fight(units, players, 1, false);
    const backend::ZoneUnit* fallen = nullptr;
    const auto hit = [&] {
      while (fight.next_time())
        if (const auto damage = fight.TakeNextEvent(fallen).Read<S2C_Battle_Zone_Character_Damage>())
          return damage->CharID();
      return 0;
    }();
    EXPECT_EQ(hit, (side == BattleLocationType::South ? SouthsLeft : NorthsLeft) + 1);
  }
}

// Rogues jump behind the front row. Strong computer opponents then place their guardians at the back.
TEST_F(Battles, ComputersPlaceGuardiansAtTheBackAgainstRogues) {
  constexpr int Guardian = 3, Rogue = 5;
  const auto card_of = [](int card_class) {
    const auto& cards = TBL::CARDDATA_TABLE::RowsRef();
    return (*std::ranges::find(cards, card_class, [](const auto& row) { return row->CardClassType; }))->CardID;
  };
  for (const auto& [enemy, front] : {std::pair(Posy, true), std::pair(card_of(Rogue), false)}) {
    Duel table;
    table.other().level = 30;
    for (const int cell : {0, 1, 2}) table.Put(cell, {enemy, 1, 1});
    table.FightToTheEnd();
    for (int cell = table.other().first_cell; cell < table.other().end_cell; ++cell) table.Put(cell, {});
    table.other().hand.assign(table.other().hand.size(), {});
    table.other().hand[0] = {{card_of(Guardian), 5, 1}, {}};
    table.Fight();
    const int columns = 5, row = [&] {
      for (int cell = table.other().first_cell; cell < table.other().end_cell; ++cell)
        if (table.At(cell).card.id == card_of(Guardian) && table.At(cell).card.grade == 5) return cell / columns;
      return -1;
    }();
    EXPECT_EQ(row, (front ? table.other().first_cell : table.other().end_cell - 1) / columns) << enemy;
  }
}

// Battles between computers end, with all kinds of cards.
TEST_F(Battles, ComputersFinishTheirBattles) {
  struct : backend::ZoneHost {
    void Deliver(int, const Packet&) override {}
    backend::Winnings Credit(backend::BattleZone&, const ZonePlayer&) override { return {}; }
  } host;
  const auto& rows = TBL::EVENTMODEAIDATA_TABLE::RowsRef();
  for (size_t i = 0; i + 1 < rows.size(); ++i) {
    backend::DuelZone zone(1, BattleZoneType::PVP_Matching, 1, 1,
        {backend::ComputerOf(*rows[i]), backend::ComputerOf(*rows[i + 1])}, schedule, host);
    zone.Open();
    while (!zone.IsOver()) schedule.RunNext();
    EXPECT_EQ(std::min(zone.players[0].life, zone.players[1].life), 0) << i;
  }

  // Computers at the lowest level. Monsters stop them before the last round in most battles, as in this one.
  engine::Random::Seed(7);
  backend::CoopZone coop(2, BattleZoneType::Coop_Matching, 11, 100,
      {backend::ComputerOf(*rows[0]), backend::ComputerOf(*rows[1])}, schedule, host);
  coop.Open();
  while (!coop.IsOver()) schedule.RunNext();
  EXPECT_EQ(coop.winner, BattleTeamType::Blue);
  EXPECT_GT(coop.round(), 3);
}

TEST_F(Battles, RewardsOfTheSameItemAreAddedUp) {
  Player anna(*this);
  const auto computer = backend::ComputerOf(*TBL::EVENTMODEAIDATA_TABLE::RowsRef()[0]);
  backend::CoopZone zone(1, BattleZoneType::Coop_Matching, 11, 100, {computer, computer}, schedule, battles);
  ZonePlayer& player = zone.players[0];
  player.uaid = anna.uaid();
  player.rounds_won = 15;
  player.gold = 85;
  const auto items = battles.Credit(zone, player).items;
  EXPECT_EQ(std::ranges::count(items, 1, &backend::Item::id), 1)
      << "the gold of the rounds and of two rewards is one entry";
  EXPECT_GT(items[0].count, 85);
}
