// Checks that each upgrade that players can buy has an effect in battles: each level of a mastery, and each level and
// star of a card. Fights round many numbers, so an increase in the tables may be too small to have an effect.
#include <fmt/format.h>

#include "app/veltrane_app.h"
#include "backend/game/duel_zone.h"
#include "backend/game/game_data.h"
#include "backend/game/zone_fight.h"
#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "engine/random.h"
#include "tables/skill_tables.h"
#include "tests/backend/null_zone_host.h"
#include "tests/battle/simulation.h"
#include "tests/support.h"

using backend::ZoneCard, backend::ZonePlayer, backend::ZoneUnit;

namespace {

constexpr int Layout = 1, Columns = 5;
constexpr int Cell = 17, EnemyCell = 22;  // two adjacent cells in the middle of the board

int GenderOf(int card) { return TBL::CARDDATA_TABLE::FindById(card)->Gender; }
std::string NameOf(int card) { return TBL::CARDDATA_TABLE::FindById(card)->CardName; }

struct Upgrades : testing::Test {
  // The upgrades that the player and the co-op partner have in a fight.
  struct Upgrade {
    int grade = 1, level = 1;  // of the character that fights
    List<int> masteries{}, buffs{}, masteries_of_partner{};
    ZoneCard trap{};
  };
  // The cell, health, shield and skill points of all units after each change during a fight. Two upgrades with the same
  // effect give equal records.
  using FightRecord = List<int>;

  void SetUp() override {
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    for (const int card : tests::CardsOf({E_CARDTYPE::Character}))
      if (TBL::CARDDATA_TABLE::FindById(card)->CardRating == 1) characters.push_back(card);
  }

  // Returns the units of a fight against a boss that uses its skill at once. Two units of the other gender fight beside
  // the player's character, because some cards only have an effect in teams with both genders.
  List<ZoneUnit> UnitsFor(int character, const Upgrade& upgrade) const {
    ZonePlayer player, partner;
    player.uaid = 1;
    partner.uaid = 2;
    player.team = partner.team = BattleTeamType::Red;
    player.masteries = upgrade.masteries;
    player.powers = upgrade.buffs;
    partner.masteries = upgrade.masteries_of_partner;
    List<ZoneUnit> units{backend::UnitOf(player, Cell, {{character, upgrade.grade, upgrade.level}, {}})};
    const int other =
        *std::ranges::find_if(characters, [&](int card) { return GenderOf(card) != GenderOf(character); });
    for (const int cell : {Cell - Columns, Cell - Columns + 1})
      units.push_back(backend::UnitOf(partner, cell, {{other, 1, 1}, {}}));
    const List<int> monsters = tests::CardsOf({E_CARDTYPE::Monster});
    const int boss = *std::ranges::find_if(
        monsters, [](int card) { return TBL::CARDDATA_TABLE::FindById(card)->CardClassType == TBL::BossClass; });
    units.push_back(backend::MonsterOf(EnemyCell, {boss, 1, 1}));
    units.back().sp = units.back().max_sp;
    for (size_t i = 0; i < units.size(); ++i) units[i].id = static_cast<int>(i) + 1;
    return units;
  }

  FightRecord Fight(int character, const Upgrade& upgrade) const {
    List<ZoneUnit> units = UnitsFor(character, upgrade);
    ZonePlayer player;
    player.team = BattleTeamType::Red;
    // The player's own units trigger some traps, and enemies trigger others.
    if (upgrade.trap.id) player.traps = {{1, upgrade.trap, Cell}, {2, upgrade.trap, EnemyCell}};
    engine::Random::Seed(1);
    backend::ZoneFight fight(units, {player}, Layout, /*is_blue_first=*/false);
    FightRecord record;
    List<int> previous_values;
    const ZoneUnit* fallen = nullptr;  // set by TakeNextEvent, not used here
    while (fight.next_time()) {
      fight.TakeNextEvent(fallen);
      List<int> values;
      for (const ZoneUnit& unit : fight.units) values.insert(values.end(), {unit.cell, unit.hp, unit.shield, unit.sp});
      if (values != previous_values) record.insert(record.end(), values.begin(), values.end());
      previous_values = std::move(values);
    }
    // Critical hits are random, so a single fight may not show that an upgrade improves them. That is why their chance
    // and damage are added to the record.
    const Ref<BattleCharacter> unit = backend::PrepareReferee(units, Layout, /*is_blue_first=*/false).GetCharacter(1);
    const float attack = unit->GetCharacterStatValue(CharacterStat::AttackDamage);
    record.push_back(static_cast<int>(unit->GetCharacterStatValue(CharacterStat::CriticalStrikeChance)));
    record.push_back(static_cast<int>(unit->GetCharacterStatValue(CharacterStat::CriticalDamage) * attack));
    return record;
  }

  // Expects that the effect of each upgrade differs from the effect of the upgrade before it, for at least
  // `min_characters` characters.
  void ExpectEffects(const std::string& subject, const List<Upgrade>& upgrades, int min_characters) const {
    List<int> affected(upgrades.size());
    for (const int character : characters) {
      FightRecord previous;
      for (size_t i = 0; i < upgrades.size(); ++i) {
        FightRecord record = Fight(character, upgrades[i]);
        affected[i] += record != previous;
        previous = std::move(record);
      }
    }
    for (size_t i = 1; i < upgrades.size(); ++i) EXPECT_GE(affected[i], min_characters) << subject << ", step " << i;
  }

  // Expects that each level has an effect at grade 1, and each grade (the number of stars) at level 1.
  // `upgrade_at(grade, level)` returns the upgrade to test.
  template <class UpgradeAt>
  void ExpectEffectsOfLevelsAndGrades(const std::string& subject, int min_characters, UpgradeAt upgrade_at) const {
    List<Upgrade> levels, grades;
    for (int level = 1; level <= backend::GameConstant("MaxLevel")->IntValue; ++level)
      levels.push_back(upgrade_at(1, level));
    for (int grade = 1; grade <= backend::GameConstant("MAX_CARD_GRADE")->IntValue; ++grade)
      grades.push_back(upgrade_at(grade, 1));
    ExpectEffects(subject + ", levels", levels, min_characters);
    ExpectEffects(subject + ", stars", grades, min_characters);
  }

  // The characters with which each upgrade is tested. By default, these are the ones with rating 1, one of each class.
  List<int> characters;
  static constexpr int MinAffectedCharacters = 4;
};

}  // namespace

TEST_F(Upgrades, EachLevelOfAMasteryHasAnEffect) {
  for (const auto& mastery : TBL::MASTERYDATA_TABLE::RowsRef()) {
    List<Upgrade> levels(1);
    for (int level = 1; level <= mastery->MasteryMaxLevel; ++level)
      levels.push_back({.masteries = {TBL::MasteryKey(mastery->ID, level)}});
    // This mastery only affects characters with a shield, which few characters have.
    const bool needs_shield = mastery->MasteryType == E_MASTERYTYPE::ShieldValue_UP;
    ExpectEffects(mastery->MasteryName, levels, needs_shield ? 1 : MinAffectedCharacters);
  }
}

TEST_F(Upgrades, MasteriesOfBothCoopPlayersWeakenTheBoss) {
  using enum E_MASTERYTYPE;
  for (const auto& mastery : TBL::MASTERYDATA_TABLE::RowsRef()) {
    if (mastery->MasteryType != BossMonsterDefense_Decrease) continue;
    const List<int> level{TBL::MasteryKey(mastery->ID, 1)};
    ExpectEffects(mastery->MasteryName, {{.masteries = level}, {.masteries = level, .masteries_of_partner = level}},
        MinAffectedCharacters);
  }
}

TEST_F(Upgrades, EachLevelAndStarOfACharacterHasAnEffect) {
  characters = tests::CardsOf({E_CARDTYPE::Character});
  ExpectEffectsOfLevelsAndGrades("characters", static_cast<int>(characters.size()),
      [](int grade, int level) { return Upgrade{.grade = grade, .level = level}; });
}

TEST_F(Upgrades, EachLevelAndStarOfATrapHasAnEffect) {
  for (const int card : tests::CardsOf({E_CARDTYPE::Trap}))
    ExpectEffectsOfLevelsAndGrades(NameOf(card), MinAffectedCharacters,
        [&](int grade, int level) { return Upgrade{.trap = {card, grade, level}}; });
}

// The table SUPPORTLEVELDATA has a row for each level of a support card, except level 1. The row contains the buffs
// that grow with the level. The test checks one type of buff at a time.
TEST_F(Upgrades, EachLevelAndStarOfASupportCardHasAnEffect) {
  using namespace TBL;
  for (const int card : tests::CardsOf({E_CARDTYPE::Support})) {
    const List<int> growing = SUPPORTLEVELDATA_TABLE::FindById(LevelKey(card, 2))->BuffList;
    EXPECT_FALSE(growing.empty()) << NameOf(card);
    for (const int growing_buff : growing) {
      const E_BUFFTYPE type = BUFFDATA_TABLE::FindById(growing_buff)->BuffType;
      const auto of_type = [type](int buff) { return BUFFDATA_TABLE::FindById(buff)->BuffType == type; };
      ExpectEffectsOfLevelsAndGrades(
          NameOf(card) + ", buff " + std::to_string(growing_buff), MinAffectedCharacters, [&](int grade, int level) {
        Upgrade upgrade;
        std::ranges::copy_if(SUPPORTGRADEDATA_TABLE::FindById(GradeKey(card, grade))->BuffList,
            std::back_inserter(upgrade.buffs), of_type);
        if (const auto row = SUPPORTLEVELDATA_TABLE::FindById(LevelKey(card, level)))
          std::ranges::copy_if(row->BuffList, std::back_inserter(upgrade.buffs), of_type);
        return upgrade;
      });
    }
  }
}

TEST_F(Upgrades, EachLevelAndStarOfAUtilCardHasAnEffect) {
  tests::NullZoneHost host;
  backend::Schedule schedule;
  ZonePlayer person, computer;
  person.uaid = 1;
  computer.uaid = -1;
  person.deck = computer.deck = {{characters[0], 1, 1}};
  backend::DuelZone zone(/*id=*/1, BattleZoneType::PVP_Matching, /*map=*/1, Layout, {person, computer}, schedule, host);
  ZonePlayer& player = zone.players[0];
  zone.Open();
  zone.Handle(player, *NetworkVeltrane::Build<NetworkVeltrane::C2S_Battle_Zone_Load_Complete>(player.uaid)
                          .Read<NetworkVeltrane::C2S_Battle_Zone_Load_Complete>());
  ASSERT_TRUE(zone.board().accepts_moves);
  // Returns the soul points or the chance of an extra card that the card gives. Each card gives only one of them.
  const auto value_of = [&](const ZoneCard& card) {
    player.soul_points = player.extra_card_percent = 0;
    player.hand[0] = {card, {}};
    EXPECT_TRUE(zone.UseUtility(player, {CardSlotType::Deck, 0}, /*cell=*/0));
    return player.soul_points + player.extra_card_percent;
  };
  for (const int card : tests::CardsOf({E_CARDTYPE::Util}))
    for (int grade = 1; grade <= backend::GameConstant("MAX_CARD_GRADE")->IntValue; ++grade)
      for (int level = 1; level <= backend::GameConstant("MaxLevel")->IntValue; ++level) {
        const int value = value_of({card, grade, level});
        const int shown_bonus = TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(card, grade, level))->List[0];
        EXPECT_EQ(std::stoi(TBL::PLUSSTATSDATA_TABLE::FindById(shown_bonus)->ApplyText), value) << NameOf(card);
        if (grade > 1) EXPECT_GT(value, value_of({card, grade - 1, level})) << NameOf(card) << grade << " " << level;
        if (level > 1) EXPECT_GT(value, value_of({card, grade, level - 1})) << NameOf(card) << grade << " " << level;
      }
}

TEST_F(Upgrades, ABonusOf100PercentDoublesTheSkillDamageOfEachCharacter) {
  constexpr int ReadyAtStart = 980001, TwiceTheDamage = 980002;
  TBL::BUFFDATA_TABLE::LoadFromJson(fmt::format(
      R"([{{"ID": {}, "BuffType": {}, "ApplyValue": 200, "ValueType": 1}},
          {{"ID": {}, "BuffType": {}, "ApplyValue": 1, "ValueType": 2}}])",
      ReadyAtStart, static_cast<int>(E_BUFFTYPE::RoundStartSetSP), TwiceTheDamage,
      static_cast<int>(E_BUFFTYPE::SkillDamageUp)));
  // Returns the damage that the character does when it uses its skill for the first time.
  const auto damage_of = [&](int character, const List<int>& buffs) {
    using NetworkVeltrane::S2C_Battle_Zone_Character_SkillDamage;
    constexpr float Seconds = 4;  // the character can't use its skill again in this time
    List<ZoneUnit> units = UnitsFor(character, {.buffs = buffs});
    BattleReferee& referee = backend::PrepareReferee(units, Layout, /*is_blue_first=*/false);
    referee.Decide();
    int damage = 0;
    for (const auto& event : referee.events)
      if (const auto hit = event.Read<S2C_Battle_Zone_Character_SkillDamage>())
        if (hit->AttackCharID() == 1 && hit->PlayTime() < Seconds) damage += hit->Damage();
    return damage;
  };
  for (const int character : tests::CardsOf({E_CARDTYPE::Character})) {
    const int damage = damage_of(character, {ReadyAtStart});
    EXPECT_NEAR(damage_of(character, {ReadyAtStart, TwiceTheDamage}), 2 * damage, 2) << NameOf(character);
  }
}
