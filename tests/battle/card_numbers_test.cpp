// Checks that cards do in fights what their numbers say. The content tool calculates the numbers that players see
// (content/tool/card_rows.cpp), while fights read other tables.
#include <set>

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "app/veltrane_app.h"
#include "backend/game/zone_fight.h"
#include "battle/apply_buff_info.h"
#include "battle/battle_character.h"
#include "battle/battle_referee.h"
#include "engine/random.h"
#include "tables/card_tables.h"
#include "tables/text_tables.h"
#include "tests/battle/simulation.h"
#include "tests/support.h"

namespace {

// The effects of a card in a fight in which no other card acts. These sets don't tell which unit or value has changed.
// So the test also works for new cards, without a list of what each card does.
struct EffectsOfCard {
  std::set<float> amounts;      // changes of health, shields, skill points and stats, each within one step of the fight
  std::set<float> percentages;  // changes of stats, in percent
  std::set<float> seconds;      // how long units have had their buffs

  EffectsOfCard(const backend::ZoneCard& card, E_CARDTYPE type) {
    constexpr int Cell = 17, FriendCell = 12, EnemyCell = 22;        // adjacent cells in one column
    constexpr float Duration = 30, Step = engine::Clock::FixedStep;  // seconds
    const bool is_character = type == E_CARDTYPE::Character;
    // All other units are of this card. It doesn't leap or teleport when the fight begins, so they stay in their cells.
    const backend::ZoneCard other{/*id=*/1001000, /*grade=*/1, /*level=*/1};
    backend::ZonePlayer player;
    player.uaid = 1;
    player.team = BattleTeamType::Red;
    List<backend::ZoneUnit> units{backend::UnitOf(player, Cell, {is_character ? card : other, {}}),
        backend::UnitOf(player, FriendCell, {other, {}}), backend::MonsterOf(EnemyCell, other)};
    for (size_t i = 0; i < units.size(); ++i) units[i].id = static_cast<int>(i) + 1;
    engine::Random::Seed(1);
    BattleReferee& fight = backend::PrepareReferee(units, /*board_layout=*/1, /*is_blue_first=*/false);
    fight.SetBattleZoneCharacterGenderInfo(1, 1, 0, 0);  // some cards need a man and a woman in the team
    BattleCharacter& unit = *fight.GetCharacter(1);
    if (is_character) unit.SetSP(unit.MaxSP);

    // All units but the tested character only wait. They have no armour, and survive the fight.
    List<Ref<BattleCharacter>> targets = fight.m_listCharacterInfo;
    if (is_character) std::erase(targets, &unit);
    for (const Ref<BattleCharacter>& target : targets) {
      target->RefreshCharacterHP(/*hp=*/500000, /*max_hp=*/1000000, /*shield_hp=*/0, /*update_tick_marks=*/false);
      for (const CharacterStat armour : {CharacterStat::Amor, CharacterStat::SkillAmor})
        target->AddOriginStat(armour, -target->GetCharacterStatValue(armour));
    }
    Observe(fight, 0);
    if (type == E_CARDTYPE::Support) {
      unit.SupportCards.emplace_back(card.id, card.grade, card.level, type);
      unit.SetApplySupportCard();
    } else if (type == E_CARDTYPE::Trap) {
      for (const int cell : {FriendCell, EnemyCell})  // some traps wait for friends, others for enemies
        fight.AddBattleTrap(cell, card.id, card.grade, card.level, cell, player.team, player.location);
    }
    for (float time = Step; time < Duration; time += Step) {
      engine::RunFrame(Step);
      for (const Ref<BattleCharacter>& target : targets) target->State = CharacterState::NONE;
      fight.ProcessFight(Step);
      Observe(fight, time);
    }
  }

 private:
  void Observe(const Fight& fight, float time) {
    for (const Ref<BattleCharacter>& unit : fight.m_listCharacterInfo) {
      List<float> values;
      for (const int points : {unit->HP, unit->ShieldHP, unit->SP}) values.push_back(static_cast<float>(points));
      const size_t first_stat = values.size();
      for (int stat = 0; stat < static_cast<int>(CharacterStat::Max); ++stat)
        values.push_back(unit->GetCharacterStatValue(static_cast<CharacterStat>(stat)));
      values.push_back(static_cast<float>(unit->GetAddSkillEffectValue(/*skill_damage=*/100, /*hit_count=*/1)));
      const List<float> previous = std::exchange(values_[unit->CharacterID], values);
      for (size_t i = 0; i < previous.size(); ++i) {
        const float change = std::abs(values[i] - previous[i]);
        if (change == 0) continue;
        amounts.insert(change);
        // Some stats are percentages, some are fractions, and for all others, cards show the relative change.
        if (i >= first_stat) percentages.insert({change, 100 * change, 100 * change / previous[i]});
      }
      std::map<int, float>& starts = buff_starts_[unit->CharacterID];
      for (const auto& buff : unit->m_ApplyBuffList) starts.try_emplace(buff->m_iBuffID, time);
      std::erase_if(starts, [&](const auto& buff) {
        const bool has_ended = !unit->GetApplyBuffInfo(buff.first);
        if (has_ended) seconds.insert(time - buff.second);
        return has_ended;
      });
    }
  }
  std::map<int, List<float>> values_;                // by the unit's id
  std::map<int, std::map<int, float>> buff_starts_;  // by the ids of the unit and the buff
};

}  // namespace

TEST(CardNumbers, AgreeWithFights) {
  VeltraneApp::Instance().UseLanguageType = SystemLanguage::English;
  ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
  for (const int id : tests::CardsOf({E_CARDTYPE::Character, E_CARDTYPE::Support, E_CARDTYPE::Trap}))
    for (const auto& [grade, level] : {std::pair{1, 1}, {3, 8}, {5, 15}}) {
      const auto card = TBL::CARDDATA_TABLE::FindById(id);
      const EffectsOfCard effects({id, grade, level}, card->CardType);
      for (const int bonus_id : TBL::STATSDATA_TABLE::FindById(TBL::StatsKey(id, grade, level))->List) {
        const auto bonus = TBL::PLUSSTATSDATA_TABLE::FindById(bonus_id);
        const bool is_percentage = bonus->ApplyText.ends_with('%'), is_time = bonus->ApplyText.ends_with('s');
        // Other percentages, such as stolen life, would each need a fight of their own.
        if (is_percentage && bonus->ApplyStatType == E_APPLYSTATTYPE::None) continue;
        const auto& measured = is_time ? effects.seconds : is_percentage ? effects.percentages : effects.amounts;
        const float shown = std::stof(bonus->ApplyText);
        // Cards show times with one decimal, and a step takes 0.02 s. Fights can drop two fractions from a number.
        const float tolerance = is_time ? 0.07f : std::min(2.f, shown / 20);
        EXPECT_THAT(measured, testing::Contains(testing::FloatNear(shown, tolerance)))
            << fmt::format("{} (stars: {}, level: {}) shows: {} ({})", TBL::Text(card->CardName), grade, level,
                   TBL::Text(bonus->CardSkillName), bonus->ApplyText);
      }
    }
}
