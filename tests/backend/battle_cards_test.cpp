#include "backend/game/coop_zone.h"
#include "backend/game/duel_zone.h"
#include "tables/character_tables.h"
#include "tables/skill_tables.h"
#include "tests/backend/battle_fixture.h"
#include "tests/backend/null_zone_host.h"

using namespace tests;
using backend::ZoneCard, backend::ZonePlayer;
using Result = SERVER_ERROR;

namespace {

constexpr int Blot = 1006000, Tumble = 1008000;                 // characters
constexpr int Nib = 2001000, Glue = 3001000, Candle = 4002000;  // a support, a trap and a utility card
constexpr int CardPrice = 72;                                   // in soul points

// Slots of the first player's hand, named after the cards that they contain at the start. The weak cards have grade 1,
// and the strong ones have a higher grade.
enum { FirstBlot, SecondBlot, OneTumble, WeakNib, StrongNib, WeakUpgrade, StrongUpgrade, OneGlue, OneCandle, FreeSlot };

// A battle in which the first player has nine cards in the hand, and on the board a Blot in cell 0 and a Tumble with
// the highest grade in cell 1.
template <class Zone>
class BattleWithCards : public backend::ZoneHost {
 public:
  BattleWithCards(BattleZoneType type, int map, int board_layout)
      : zone_(1, type, map, board_layout, Players(), schedule_, *this) {
    zone_.Open();
    zone_.Handle(player(), Request<C2S_Battle_Zone_Load_Complete>(0));
    zone_.Handle(player(), Request<C2S_Battle_Zone_DrawCard_Effect_Complete>(0));
    int upgrade = 0;
    for (const auto& row : TBL::CARDDATA_TABLE::RowsRef())
      if (row->SupportType == E_SUPPORTTYPE::CharacterUpgrade) upgrade = row->CardID;
    const ZoneCard hand[] = {{Blot, 1, 1}, {Blot, 1, 1}, {Tumble, 1, 1}, {Nib, 1, 1}, {Nib, 2, 1}, {upgrade, 1, 1},
        {upgrade, 5, 1}, {Glue, 1, 1}, {Candle, 1, 1}, {}};
    for (size_t i = 0; i < std::size(hand); ++i) player().hand[i] = {hand[i], {}};
    Put(0, {Blot, 1, 1});
    Put(1, {Tumble, 5, 1});
    player().soul_points = CardPrice;
    received.clear();
  }

  ZonePlayer& player() { return zone_.players[0]; }
  const backend::ZoneSlot& SlotAt(int cell) { return zone_.board().cells[cell]; }
  void Put(int cell, const ZoneCard& card) { const_cast<backend::ZoneSlot&>(SlotAt(cell)) = {card, {}}; }
  void Fight() { zone_.Handle(player(), Request<C2S_Battle_Zone_Skip_Waittime>(0, true)); }
  void FinishRound() {
    Fight();
    while (!zone_.board().accepts_moves) schedule_.RunNext();
    zone_.Handle(player(), Request<C2S_Battle_Zone_DrawCard_Effect_Complete>(0));
  }
  void Reconnect() {
    zone_.Leave(player());
    received.clear();
    zone_.BeginLoading(player());
    zone_.Handle(player(), Request<C2S_Battle_Zone_Load_Complete>(0));
  }
  ZonePlayer& opponent() { return zone_.players[1]; }

  // `fields` begins with the player's uaid. Battles ignore it, so all callers pass 0.
  template <class Message, class... Fields>
  static const Message& Request(const Fields&... fields) {
    static engine::Shared<const Message> request;  // so that the returned reference stays valid until the next call
    return *(request = Build<Message>(fields...).template Read<Message>());
  }
  template <class Answer, class Message, class... Fields>
  Result Ask(const Fields&... fields) {
    received.clear();
    zone_.Handle(player(), Request<Message>(0, fields...));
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
    return {first, backend::ComputerOf(*row)};
  }
  void Deliver(int, const Packet& message) override { received.push_back(message); }
  backend::Winnings Credit(backend::BattleZone&, const ZonePlayer&) override { return {}; }

  backend::Schedule schedule_;
  Zone zone_;
};
struct Duel : BattleWithCards<backend::DuelZone> {
  Duel() : BattleWithCards(BattleZoneType::PVP_Matching, 1, 1) {}
};

constexpr Place Hand(int slot) { return {CardSlotType::Deck, slot}; }
constexpr Place Board(int cell) { return {CardSlotType::Battle, cell}; }

}  // namespace

TEST_F(Battles, APlayerWhoReconnectsBeforeTheFightReceivesThePlacedTraps) {
  Duel duel;
  ASSERT_EQ(duel.Trap(OneGlue, 22), Result::NONE);
  duel.Reconnect();
  const auto trap = duel.received.back().Read<S2C_Battle_Zone_Placement_BattleTrap>();
  ASSERT_TRUE(trap);
  EXPECT_EQ(trap->TrapPositionIndex(), 22);
}

TEST_F(Battles, OnlyAllowedCardMovesAreAccepted) {
  const struct {
    const char* move;
    Result result;
    Result (*make_move)(Duel& duel);
    void (*prepare)(Duel& duel) = [](Duel&) {};  // runs before make_move
  } cases[] = {
      {"place", Result::NONE, [](Duel& duel) { return duel.Swap(Board(5), Hand(FirstBlot)); }},
      {"take back", Result::NONE, [](Duel& duel) { return duel.Swap(Hand(FreeSlot), Board(0)); }},
      {"place a support", Result::CARDEDIT_SWAP_SUPPORT_BATTLESLOT,
          [](Duel& duel) { return duel.Swap(Board(5), Hand(WeakNib)); }},
      {"exchange a unit for a support", Result::CARDEDIT_SWAP_SUPPORT_BATTLESLOT,
          [](Duel& duel) { return duel.Swap(Hand(WeakNib), Board(0)); }},
      {"onto itself", Result::CARDEDIT_SAMECARD_REQUEST, [](Duel& duel) { return duel.Swap(Board(0), Board(0)); }},
      {"onto the enemy's half", Result::CARDEDIT_WRONG_SLOTTYPE,
          [](Duel& duel) { return duel.Swap(Board(20), Hand(FirstBlot)); }},
      {"from outside", Result::CARDEDIT_WRONG_SLOTTYPE, [](Duel& duel) { return duel.Swap(Board(5), Hand(-1)); }},
      {"within the hand", Result::CARDEDIT_WRONG_SLOTTYPE,
          [](Duel& duel) { return duel.Swap(Hand(FreeSlot), Hand(FirstBlot)); }},
      {"a sixth unit", Result::CARDEDIT_CHARACTER_MAX_COUNT,
          [](Duel& duel) { return duel.Swap(Board(5), Hand(FirstBlot)); },
          [](Duel& duel) {
    for (const int cell : {2, 3, 4}) duel.Put(cell, {Blot, 1, 1});
  }},
      {"during the fight", Result::CARDEDIT_BATTLESLOT_IN_PLAY,
          [](Duel& duel) { return duel.Swap(Board(5), Hand(FirstBlot)); }, [](Duel& duel) { duel.Fight(); }},
      {"support", Result::NONE, [](Duel& duel) { return duel.Support(Board(0), Hand(WeakNib)); }},
      {"support in the hand", Result::CARDEDIT_ADDSUPPORT_DECKCHARACTER,
          [](Duel& duel) { return duel.Support(Hand(FirstBlot), Hand(WeakNib)); }},
      {"replace a support by a weaker one", Result::CARDEDIT_ADDSUPPORT_FAIL,
          [](Duel& duel) { return duel.Support(Board(0), Hand(WeakNib)); },
          [](Duel& duel) { duel.Support(Board(0), Hand(StrongNib)); }},
      {"upgrade in the hand", Result::NONE,
          [](Duel& duel) { return duel.Support(Hand(FirstBlot), Hand(WeakUpgrade)); }},
      {"upgrade for another grade", Result::CARDEDIT_ADDUTILSUPPORT_DIFFGRADE,
          [](Duel& duel) { return duel.Support(Board(1), Hand(WeakUpgrade)); }},
      {"upgrade a character with the highest grade", Result::CARDEDIT_FAIL_MAX_GRADE,
          [](Duel& duel) { return duel.Support(Board(1), Hand(StrongUpgrade)); }},
      {"combine", Result::NONE, [](Duel& duel) { return duel.Combine(Board(0), Hand(SecondBlot)); }},
      {"combine different characters", Result::CARDEDIT_COMBINE_NOT_SAMECARD,
          [](Duel& duel) { return duel.Combine(Hand(FirstBlot), Hand(OneTumble)); }},
      {"combine characters with the highest grade", Result::CARDEDIT_FAIL_MAX_GRADE,
          [](Duel& duel) { return duel.Combine(Board(0), Board(1)); }, [](Duel& duel) { duel.Put(0, {Tumble, 5, 1}); }},
      {"combine during the fight", Result::NONE,
          [](Duel& duel) { return duel.Combine(Hand(FirstBlot), Hand(SecondBlot)); }, [](Duel& duel) { duel.Fight(); }},
      {"discard", Result::NONE, [](Duel& duel) { return duel.Delete(Hand(OneGlue)); }},
      {"discard the last character", Result::CARDEDIT_DELETE_FAIL, [](Duel& duel) { return duel.Delete(Board(1)); },
          [](Duel& duel) {
    for (const int slot : {FirstBlot, SecondBlot, OneTumble}) duel.Delete(Hand(slot));
    duel.Delete(Board(0));
  }},
      {"buy", Result::NONE, [](Duel& duel) { return duel.Buy(); }},
      {"buy with too few soul points", Result::CARDEDIT_WRONG_USERINFO, [](Duel& duel) { return duel.Buy(); },
          [](Duel& duel) { duel.Buy(); }},
      {"buy into a full hand", Result::CARDEDIT_DECK_FULL, [](Duel& duel) { return duel.Buy(); },
          [](Duel& duel) {
    duel.Buy();
    duel.player().soul_points = CardPrice;
  }},
      {"trap", Result::NONE, [](Duel& duel) { return duel.Trap(OneGlue, 22); }},
      {"a trap on a trap", Result::TRAP_PLACEMENT_WRONG_POSITION, [](Duel& duel) { return duel.Trap(FirstBlot, 22); },
          [](Duel& duel) {
    duel.Trap(OneGlue, 22);
    duel.player().hand[FirstBlot] = {{Glue, 1, 1}, {}};
  }},
      {"a character as trap", Result::TRAP_PLACEMENT_WRONG_TRAPCARDINFO,
          [](Duel& duel) { return duel.Trap(FirstBlot, 22); }},
      {"utility", Result::NONE, [](Duel& duel) { return duel.Utility(OneCandle, 4); }},
      {"a trap as utility", Result::UTIL_PLACEMENT_WRONG_UTILCARDINFO,
          [](Duel& duel) { return duel.Utility(OneGlue, 4); }},
  };
  for (const auto& [move, result, make_move, prepare] : cases) {
    Duel duel;
    prepare(duel);
    EXPECT_EQ(make_move(duel), result) << move;
  }
}

TEST_F(Battles, ACombinedCardKeepsTheBetterSupport) {
  Duel duel;
  duel.Support(Board(0), Hand(WeakNib));
  duel.Swap(Board(2), Hand(FirstBlot));
  duel.Support(Board(2), Hand(StrongNib));
  EXPECT_EQ(duel.Combine(Board(0), Board(2)), Result::NONE);
  EXPECT_EQ(duel.SlotAt(0).card.grade, 2);
  ASSERT_EQ(duel.SlotAt(0).supports.size(), 1u);
  EXPECT_EQ(duel.SlotAt(0).supports[0].grade, 2);
  EXPECT_EQ(duel.SlotAt(2).card.id, 0);
}

TEST_F(Battles, AnUpgradeGivesItsBuffsForOneFightAndItsGradeForever) {
  Duel duel;
  duel.Support(Board(0), Hand(WeakUpgrade));
  EXPECT_EQ(duel.SlotAt(0).card.grade, 2);
  ASSERT_EQ(duel.SlotAt(0).supports.size(), 1u);
  duel.FinishRound();
  EXPECT_EQ(duel.SlotAt(0).card.grade, 2);
  EXPECT_EQ(duel.SlotAt(0).supports.size(), 0u);
}

TEST_F(Battles, DiscardedCardsAndUtilitiesGiveSoulPoints) {
  const auto soul_message = [](auto& battle) {
    return battle.received.back().template Read<S2C_Battle_Zone_Update_SoulPoint>();
  };
  constexpr int ForDiscarding = 18, ForCandle = 40;  // soul points
  Duel duel;
  duel.Delete(Board(0));
  EXPECT_EQ(soul_message(duel)->ChangeValue(), CardPrice) << "the soul points before the change, despite the name";
  EXPECT_EQ(soul_message(duel)->FinalSoulPoint(), CardPrice + ForDiscarding);
  duel.Utility(OneCandle, 4);
  EXPECT_EQ(soul_message(duel)->FinalSoulPoint(), CardPrice + ForDiscarding + ForCandle);
}

TEST_F(Battles, InTheFirstCoopRoundMoreThanOneUnitIsRefused) {
  BattleWithCards<backend::CoopZone> coop(BattleZoneType::Coop_Matching, 11, 100);
  EXPECT_EQ(coop.Swap(Board(5), Hand(OneTumble)), Result::CARDEDIT_CHARACTER_MAX_COUNT);
}

TEST_F(Battles, ACoopRoundIsPerfectForAPlayerWithFiveLivingUnits) {
  struct Coop : backend::CoopZone {
    using CoopZone::CoopZone;
    void WinRound() {
      round_ = 1;
      engine::List<backend::ZoneUnit> units;
      for (const int cell : {0, 1, 2, 3, 4, 30, 31, 32, 33}) {
        const size_t owner = cell < 30 ? 0 : 1;  // so the first player has five units, and the second has four
        units.push_back(UnitOf(players[owner], cell, {{Blot, 1, 1}, {}}));
        units.back().id = cell + 1;
      }
      fight_.emplace(units, players, board_layout, /*is_blue_first=*/false);
      EndRound(BattleResultType::RedWin);
    }
  };
  engine::List<ZonePlayer> players(2);
  players[0].uaid = 1;
  players[1].uaid = 2;
  Coop coop(1, BattleZoneType::Coop_Matching, 11, 100, players, schedule, matchmaker);
  coop.WinRound();
  EXPECT_EQ(coop.players[0].perfect_round_count, 1);
  EXPECT_EQ(coop.players[1].perfect_round_count, 0);
}

// The trap hits a square of four cells. Its own cell is the back right corner, as the trap's owner sees the board. The
// test checks the front left corner.
TEST_F(Battles, ATrapHitsTheCellsToTheLeftAsItsOwnerSeesTheBoard) {
  constexpr int TrapCard = 3900000, TrapCell = 17, FrontLeftForSouth = 21, FrontLeftForNorth = 13;
  TBL::ACTIONDATA_TABLE::LoadFromJson(
      R"([{"ID": 999002, "ActionType": 1, "TargetRangeType": 24, "TeamType": 2, "ActionValue": 10}])");
  TBL::TRAPCOMMONDATA_TABLE::LoadFromJson(R"([{"ID": 3900000, "TrapActiveDurationType": 1}])");
  TBL::TRAPGRADEDATA_TABLE::LoadFromJson(R"([{"ID": 3900001, "TrapActionList": [999002]}])");
  for (const auto side : {BattleLocationType::South, BattleLocationType::North}) {
    engine::List<ZonePlayer> players(2);
    players[0].uaid = 1;
    players[0].team = BattleTeamType::Red;
    players[0].location = side;
    players[0].traps = {{1, {TrapCard, 1, 1}, TrapCell}};
    players[1].uaid = 2;
    players[1].team = BattleTeamType::Blue;
    engine::List<backend::ZoneUnit> units;
    for (const int cell : {0, FrontLeftForSouth, FrontLeftForNorth}) {
      const size_t owner = cell == 0 ? 0 : 1;  // the other two units are the trap's enemies
      units.push_back(UnitOf(players[owner], cell, {{Blot, 1, 1}, {}}));
      units.back().id = cell + 1;
    }
    backend::ZoneFight fight(units, players, /*board_layout=*/1, /*is_blue_first=*/false);
    const backend::ZoneUnit* dead_unit = nullptr;
    const int hit_unit = [&] {
      while (fight.next_time())
        if (const auto damage = fight.TakeNextEvent(dead_unit).Read<S2C_Battle_Zone_Character_Damage>())
          return damage->CharID();
      return 0;
    }();
    EXPECT_EQ(hit_unit, (side == BattleLocationType::South ? FrontLeftForSouth : FrontLeftForNorth) + 1);
  }
}

// Rogues jump over the front row. If the player has many of them, strong computer opponents place their guardians in
// the last row instead of the first.
TEST_F(Battles, ComputersPlaceGuardiansAtTheBackAgainstRogues) {
  constexpr int Guardian = 3, Rogue = 5;
  const auto card_of = [](int card_class) {
    const auto& cards = TBL::CARDDATA_TABLE::RowsRef();
    return (*std::ranges::find(cards, card_class, [](const auto& row) { return row->CardClassType; }))->CardID;
  };
  for (const auto& [player_card, expects_front_row] : {std::pair(Blot, true), std::pair(card_of(Rogue), false)}) {
    Duel duel;
    duel.opponent().level = 30;
    for (const int cell : {0, 1, 2}) duel.Put(cell, {player_card, 1, 1});
    duel.FinishRound();  // the computer only knows which units the player had in the previous fight
    for (int cell = duel.opponent().first_cell; cell < duel.opponent().end_cell; ++cell) duel.Put(cell, {});
    duel.opponent().hand.assign(duel.opponent().hand.size(), {});
    duel.opponent().hand[0] = {{card_of(Guardian), 5, 1}, {}};
    duel.Fight();
    constexpr int Columns = 5;
    const int row = [&] {
      for (int cell = duel.opponent().first_cell; cell < duel.opponent().end_cell; ++cell)
        if (duel.SlotAt(cell).card.id == card_of(Guardian) && duel.SlotAt(cell).card.grade == 5) return cell / Columns;
      return -1;
    }();
    EXPECT_EQ(row, (expects_front_row ? duel.opponent().first_cell : duel.opponent().end_cell - 1) / Columns)
        << player_card;
  }
}

// Lets each computer opponent in the table EVENTMODEAIDATA fight against the one in the next row of the table.
TEST_F(Battles, ComputersFinishTheirBattles) {
  NullZoneHost host;
  const auto& rows = TBL::EVENTMODEAIDATA_TABLE::RowsRef();
  for (size_t i = 0; i + 1 < rows.size(); ++i) {
    backend::DuelZone zone(1, BattleZoneType::PVP_Matching, 1, 1,
        {backend::ComputerOf(*rows[i]), backend::ComputerOf(*rows[i + 1])}, schedule, host);
    zone.Open();
    while (!zone.IsOver()) schedule.RunNext();
    EXPECT_EQ(std::min(zone.players[0].life, zone.players[1].life), 0) << i;
  }

  // A co-op battle that the players lose must also end. Two computers of the lowest level usually lose, and with this
  // seed, they always do.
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
  backend::CoopZone zone(1, BattleZoneType::Coop_Matching, 11, 100, {computer, computer}, schedule, matchmaker);
  ZonePlayer& player = zone.players[0];
  player.uaid = anna.uaid();
  player.rounds_won = 15;
  player.gold = 85;
  const auto items = matchmaker.Credit(zone, player).items;
  constexpr int Gold = 1;
  EXPECT_EQ(std::ranges::count(items, Gold, &backend::Item::id), 1)
      << "a single entry contains player.gold and the rewards for the rounds 5 and 15, which are also gold";
  EXPECT_GT(items[0].count, 85);
}
