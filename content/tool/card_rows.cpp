// Makes the rows of the data tables about cards and monsters from characters.json, monsters.json, supports.json,
// traps.json and utils.json. The structs named …Plan describe the entries of these files. Their member `look` is not
// used here. It tells the people who edit the files what the card's pictures show.
#include <fmt/format.h>

#include "content/tool/buffs_and_actions.h"
#include "content/tool/rows.h"
#include "tables/card_tables.h"
#include "tables/character_tables.h"
#include "tables/item_tables.h"

namespace content {

struct SkillPlan {
  Named<E_TARGETRANGETYPE> reach;  // the skill's range, such as a single unit or all units around the target
  bool aims_at_cell = false;       // true: aims at a cell; false: at a unit
  Named<SKillApplyType> team;      // whether the skill hits allies, enemies or the character itself
  Named<E_SKILLTYPE> kind;
  Named<E_PROJECTTILETYPE> shot_type;  // if `kind` is ShotProjectTile: what the shot does when it hits
  float value = 0;                     // damage or healing, as a factor of the character's attack damage
  int hits = 1;                        // number of hits
  float interval = 0;                  // seconds between hits
  float duration = 0;                  // seconds that the skill lasts
  float effect_time = 0;               // seconds from the start of the skill until it takes effect
  List<std::string> self_buffs;        // names of buffs for the character itself
  List<std::string> target_buffs;      // names of buffs for the units that the skill hits
  List<std::string> start_actions;     // names of actions that run when the skill begins
  List<std::string> actions;           // names of actions that run when the skill takes effect
};

struct CharacterPlan {
  int id = 0;
  std::string name, look;
  int rating = 0;                  // from 1 (C) to 4 (SSR)
  int card_class = 0;              // ID in CARDCLASSDATA
  int gender = 0;                  // 1: male, 2: female
  int hp = 0, attack = 0;          // at grade 1 and level 1
  int armor = 0, skill_armor = 0;  // the same at every grade and level
  int range = 0;                   // cells
  float step_time = 0;             // seconds to move by one cell
  float attack_time = 0;           // seconds that an attack lasts
  float hit_time = 0;              // seconds from the start of an attack until it hits
  float shot_speed = 0;            // speed of the shots in attacks, in world units per second; 0: attacks without shots
  float dash_time = 0.5f;          // seconds that a dash lasts
  int crit_chance = 0;             // chance of a critical strike, in percent
  int sp = 0;                      // skill points that the skill needs; 0: the character has no skill
  int start_sp = 0;                // skill points at the start of a fight
  List<std::string> passives;      // buffs that the character has from the start of a fight
  SkillPlan skill;
};

// A card that the player gives to a character. It strengthens the character in the next fight, or raises the
// character's grade.
struct SupportPlan {
  int id = 0;
  std::string name, look;
  int rating = 0;
  Named<E_SUPPORTTYPE> kind;
  List<std::string> buffs;
};

// A card that is placed on a cell of the field, and acts on the units near it.
struct TrapPlan {
  int id = 0;
  std::string name, look;
  int rating = 0;
  Named<E_TRAPACTIVETYPE> trigger;                // what makes the trap fire: time, or a unit on its cell
  Named<E_TRAPACTIVEDURATIONTYPE> duration_type;  // whether the trap acts once, or for `duration`
  float arming_time = 0;                          // seconds from the start of the fight until the trap can fire
  float delay = 0;  // if `trigger` is Time: seconds from the end of `arming_time` until the trap fires
  // Seconds that the trap stays active at grade 1. Each higher grade adds `interval`, the time for one more action.
  float duration = 0;
  float interval = 0;  // seconds between the trap's actions
  List<std::string> actions;
};

// A card that takes no part in the fight, but gives the player soul points or more cards.
struct UtilPlan {
  int id = 0;
  std::string name, look;
  int rating = 0;
  Named<E_UTILTYPE> kind;
  // The value at each grade. For AddSoulPoint: soul points. For DrawCardUP: the chance of an additional card in each
  // round, in percent; 150 gives one card for certain, and a second with a chance of 50%.
  List<float> grades;
  float per_level = 0;  // added to the value for each level above the first
};

}  // namespace content

RECORD(content::SkillPlan, reach, aims_at_cell, team, kind, shot_type, value, hits, interval, duration, effect_time,
    self_buffs, target_buffs, start_actions, actions)
RECORD(content::CharacterPlan, id, name, look, rating, card_class, gender, hp, attack, armor, skill_armor, range,
    step_time, attack_time, hit_time, shot_speed, dash_time, crit_chance, sp, start_sp, passives, skill)
RECORD(content::SupportPlan, id, name, look, rating, kind, buffs)
RECORD(
    content::TrapPlan, id, name, look, rating, trigger, duration_type, arming_time, delay, duration, interval, actions)
RECORD(content::UtilPlan, id, name, look, rating, kind, grades, per_level)

namespace content {
namespace {

constexpr int KeepsakeClass = 7;        // the CardClassType of support cards, traps and utility cards
constexpr float CriticalFactor = 1.5f;  // a critical strike multiplies the damage by this factor
constexpr float SkillShotSpeed = 20;    // speed of a skill's shots if the character's attacks have no shots

// An effect of a card at some grade and level, as players see it in the card's description.
struct Bonus {
  std::string name;  // "Bonus_" + `name` is the ID of the text that players see as the effect's name
  float value = 0;
  enum class Unit { Amount, Percent, Seconds } unit = Unit::Amount;
  E_APPLYSTATTYPE stat{};
  bool lowers_stat = false;

  std::string ToText() const {
    if (unit == Unit::Seconds) return fmt::format("{:.1f}s", value);
    return unit == Unit::Percent ? fmt::format("{}%", ToNumber()) : fmt::format("{}", ToNumber());
  }
  int ToNumber() const { return static_cast<int>(std::lround(unit == Unit::Percent ? value * 100 : value)); }
};

E_APPLYSTATTYPE StatOf(const BuffPlan& buff) {
  using enum E_BUFFTYPE;
  switch (buff.type) {
    case AttackDamageUp: return buff.is_amount ? E_APPLYSTATTYPE::AttackDamage_INT : E_APPLYSTATTYPE::AttackDamage_PER;
    case HpUp: return buff.is_amount ? E_APPLYSTATTYPE::HP_INT : E_APPLYSTATTYPE::HP_PER;
    case HPDecrease: return E_APPLYSTATTYPE::HP_PER;
    case RoundStartSetSP: return E_APPLYSTATTYPE::SP_INT;
    case AttackSpeedUp: return E_APPLYSTATTYPE::AttackSpeed_PER;
    case CriticalStrikeChanceUp: return E_APPLYSTATTYPE::CriticalStrikeChance_PER;
    case CriticalDamageUp: return E_APPLYSTATTYPE::CriticalDamage_PER;
    case SkillDamageUp: return E_APPLYSTATTYPE::SkillDamage_PER;
    case AmorUp: return E_APPLYSTATTYPE::Armor_INT;
    case SkillAmorUp: return E_APPLYSTATTYPE::SkillArmor_INT;
    default: return E_APPLYSTATTYPE::None;
  }
}

class CardRows {
 public:
  CardRows(const std::string& folder, Rows& rows)
      : folder_(folder),
        rows_(rows),
        growth_(ReadJsonFileAs<Growth>(folder + "/growth.json")),
        buffs_and_actions_(folder, growth_) {}

  void AddAll() {
    ForEachPlan<CharacterPlan>(
        "characters.json", [this](const auto& plan) { AddCharacter(plan, E_CARDTYPE::Character); });
    ForEachPlan<CharacterPlan>("monsters.json", [this](const auto& plan) { AddCharacter(plan, E_CARDTYPE::Monster); });
    ForEachPlan<SupportPlan>("supports.json", [this](const auto& plan) { AddSupport(plan); });
    ForEachPlan<TrapPlan>("traps.json", [this](const auto& plan) { AddTrap(plan); });
    ForEachPlan<UtilPlan>("utils.json", [this](const auto& plan) { AddUtil(plan); });
    rows_.Add("CARDDATA", cards_);
    rows_.Add("CHARACTERCOMMONDATA", character_commons_);
    rows_.Add("CHARACTERGRADEDATA", character_grades_);
    rows_.Add("CHARACTERLEVELDATA", character_levels_);
    rows_.Add("SKILLDATA", skills_);
    rows_.Add("MONSTERDATA", monsters_);
    rows_.Add("SUPPORTGRADEDATA", support_grades_);
    rows_.Add("SUPPORTLEVELDATA", support_levels_);
    rows_.Add("TRAPCOMMONDATA", trap_commons_);
    rows_.Add("TRAPGRADEDATA", trap_grades_);
    rows_.Add("TRAPLEVELDATA", trap_levels_);
    rows_.Add("UTILCOMMONDATA", util_commons_);
    rows_.Add("UTILGRADEDATA", util_grades_);
    rows_.Add("UTILLEVELDATA", util_levels_);
    rows_.Add("STATSDATA", stats_);
    rows_.Add("PLUSSTATSDATA", bonuses_);
    rows_.Add("ITEMDATA", items_);
    rows_.Add("ITEMIMAGEDATA", item_images_);
    rows_.Add("ITEMSHOPIMAGEDATA", shop_images_);
    rows_.Add("BUFFDATA", buffs_and_actions_.BuffRows());
    rows_.Add("ACTIONDATA", buffs_and_actions_.ActionRows());
  }

 private:
  template <class Plan, class Add>
  void ForEachPlan(const std::string& file, Add add) {
    content::ForEachPlan<Plan>(folder_ + "/" + file, add);
  }

  template <class Plan>
  TBL::CARDDATA& AddCard(const Plan& plan, E_CARDTYPE type, int card_class) {
    const bool is_for_players = type != E_CARDTYPE::Monster;
    if (is_for_players && (plan.rating < 1 || plan.rating > std::ssize(growth_.start_levels)))
      throw std::runtime_error(fmt::format("the rating must be from 1 to {}", growth_.start_levels.size()));
    TBL::CARDDATA& card = cards_.emplace_back();
    card.CardID = plan.id;
    card.OnOff = is_for_players;
    card.CardType = type;
    card.CardName = (is_for_players ? "Card_" : "Monster_") + plan.name;
    card.CardRating = plan.rating;
    card.CardClassType = card_class;
    if (is_for_players) card.CardSkillInfo = "Skill_" + plan.name;
    if (type == E_CARDTYPE::Character || type == E_CARDTYPE::Trap) card.VideoPath = "Film/" + plan.name;
    card.StartCardLv = is_for_players ? growth_.start_levels[plan.rating - 1] : 1;
    if (is_for_players) {
      const std::string picture = "Picture/Face/" + plan.name;
      items_.push_back({plan.id, UserItemType::Card, picture, card.CardName, ""});
      TBL::ITEMIMAGEDATA& images = item_images_.emplace_back();
      images.ItemID = plan.id;
      images.ImagePath = images.Classicon = picture;
      shop_images_.push_back({plan.id, "Shop/Card/" + plan.name});
    }
    return card;
  }

  void AddCharacter(const CharacterPlan& plan, E_CARDTYPE type) {
    if (plan.hp <= 0 || plan.attack <= 0 || plan.range <= 0 || plan.step_time <= 0 || plan.attack_time <= 0 ||
        plan.hit_time <= 0)
      throw std::runtime_error("hp, attack, range, step_time, attack_time and hit_time must be greater than 0");
    AddCard(plan, type, plan.card_class).Gender = plan.gender;
    if (type == E_CARDTYPE::Monster)
      monsters_.push_back(
          {plan.id, "Picture/Face/" + plan.name, "Monster_" + plan.name, "Monster_" + plan.name + "_Info"});

    AddCharacterCommon(plan, type);
    for (int level = 2; level <= growth_.levels; ++level) {
      TBL::CHARACTERLEVELDATA row;
      row.ID = TBL::LevelKey(plan.id, level);
      row.MaxHP = Health(plan, 1, level) - plan.hp;
      row.AttackDamage = Attack(plan, 1, level) - plan.attack;
      character_levels_.push_back(row);
    }
    for (int grade = 1; grade <= growth_.highest_grade(); ++grade) {
      AddCharacterGrade(plan, grade);
      for (int level = 1; level <= growth_.levels; ++level) {
        if (plan.sp > 0) AddSkill(plan, grade, level);
        AddCharacterStats(plan, grade, level, type);
      }
    }
  }

  void AddCharacterCommon(const CharacterPlan& plan, E_CARDTYPE type) {
    TBL::CHARACTERCOMMONDATA common;
    common.ID = plan.id;
    common.PrefabPath = "Character/" + plan.name;
    common.CharacterType = type == E_CARDTYPE::Monster ? E_CHARACTERTYPE::MonsterType : E_CHARACTERTYPE::CharacterType;
    common.AttackTotalTime = plan.attack_time;
    common.AttackTime = plan.hit_time;
    common.ProjectTileType = plan.shot_speed > 0 ? E_PROJECTTILETYPE::Damage : E_PROJECTTILETYPE::None;
    common.ProjectTileSpeed = plan.shot_speed > 0 ? plan.shot_speed : SkillShotSpeed;
    common.DashDurationTime = plan.dash_time;
    common.SkillTotalTime = common.SkillEffectTotalTime = plan.skill.duration;
    common.SkillActiveTime = common.SkillEffectActiveTime = plan.skill.effect_time;
    character_commons_.push_back(common);
  }

  void AddCharacterGrade(const CharacterPlan& plan, int grade) {
    TBL::CHARACTERGRADEDATA row;
    row.ID = TBL::GradeKey(plan.id, grade);
    row.MaxHP = Health(plan, grade, 1);
    row.StartSp = plan.start_sp;
    row.MaxSp = plan.sp;
    row.AttackDamage = Attack(plan, grade, 1);
    row.Armor = plan.armor;
    row.SkillArmor = plan.skill_armor;
    row.Range = plan.range;
    row.MoveSpeed = plan.step_time;
    row.AttackSpeed = 0;  // the normal speed; 0.2 would be 20% faster
    row.CriticalStrikeChance = plan.crit_chance;
    row.CriticalDamage = CriticalFactor;
    row.ImagePath = row.ImagePathDeck = "Picture/Card/" + plan.name;
    row.ImagePathBattle = "Picture/Face/" + plan.name;
    row.BuffList = buffs_and_actions_.AddBuffs(plan.passives, grade);
    character_grades_.push_back(row);
  }

  void AddCharacterStats(const CharacterPlan& plan, int grade, int level, E_CARDTYPE type) {
    const auto bonuses_at = [&](int bonus_level) { return BonusesOf(plan, grade, bonus_level); };
    TBL::STATSDATA& stats = AddStats(plan.id, grade, level, bonuses_at, type);
    stats.MaxHP = Health(plan, grade, level);
    stats.StartSp = plan.start_sp;
    stats.MaxSp = plan.sp;
    stats.AttackDamage = Attack(plan, grade, level);
    stats.Armor = plan.armor;
    stats.SkillArmor = plan.skill_armor;
    stats.Range = plan.range;
    stats.MoveSpeed = plan.step_time;
    stats.AttackSpeed = plan.attack_time;  // seconds per attack, unlike AttackSpeed in CHARACTERGRADEDATA
    stats.CriticalStrikeChance = plan.crit_chance;
    stats.CriticalDamage = CriticalFactor - 1;  // players see only the additional damage, such as 50%
  }

  int Health(const CharacterPlan& plan, int grade, int level) const {
    return Grown(plan.hp, growth_.health, grade, level);
  }
  int Attack(const CharacterPlan& plan, int grade, int level) const {
    return Grown(plan.attack, growth_.attack, grade, level);
  }
  // Returns the value at this grade and level. It is the sum of two rounded numbers, since battles add the rounded
  // numbers from CHARACTERGRADEDATA and CHARACTERLEVELDATA.
  static int Grown(int base_value, const Curve& curve, int grade, int level) {
    const auto base = static_cast<float>(base_value);
    return static_cast<int>(std::lround(base * curve.FactorAt(grade, 1))) +
           static_cast<int>(std::lround(base * curve.per_level * static_cast<float>(level - 1)));
  }

  void AddSkill(const CharacterPlan& plan, int grade, int level) {
    const SkillPlan& skill = plan.skill;
    TBL::SKILLDATA row;
    row.SkillID = TBL::StatsKey(plan.id, grade, level);
    row.TargetRangeType = skill.reach;
    row.TargetType = skill.aims_at_cell;
    row.TeamType = skill.team;
    row.SkillType = skill.kind;
    row.ProjectTileType = skill.shot_type;
    // For skills and shots of the type SkillAttackDamageEx, ApplyValue is a factor for the character's attack damage.
    // For all others, it is the amount of damage or healing.
    const bool is_factor =
        skill.kind == E_SKILLTYPE::SkillAttackDamageEx || skill.shot_type == E_PROJECTTILETYPE::SkillAttackDamageEx;
    row.ApplyValue = is_factor ? skill.value : std::round(SkillAmount(plan, grade, level));
    // A skill against enemies stops if its target dies before the skill's first effect. All other skills continue.
    row.TargetStateCheckType = skill.team != SKillApplyType::EnemyTeam;  // 0: the skill can stop; 1: it continues
    // Seconds from the start of the skill until the game begins to check whether the target has died. 0: no check.
    row.SkillCancelCheckTime = skill.team == SKillApplyType::EnemyTeam ? 0.1f : 0;
    if (skill.hits > 1) {
      row.DotActionTime = skill.interval;
      // Battles calculate the number of hits as DotPlayTime / DotActionTime, rounded down. Without the added 0.1, a
      // rounding error could remove a hit.
      row.DotPlayTime = skill.interval * (static_cast<float>(skill.hits) + 0.1f);
    }
    row.MyBuffList = buffs_and_actions_.AddBuffs(skill.self_buffs, grade);
    row.TargetBuffList = buffs_and_actions_.AddBuffs(skill.target_buffs, grade);
    row.SkillStartActionList = buffs_and_actions_.AddActions(skill.start_actions, grade);
    row.SkillActiveActionList = buffs_and_actions_.AddActions(skill.actions, grade);
    skills_.push_back(row);
  }
  float SkillAmount(const CharacterPlan& plan, int grade, int level) const {
    return plan.skill.value * static_cast<float>(Attack(plan, grade, level));
  }

  List<Bonus> BonusesOf(const CharacterPlan& plan, int grade, int level) const {
    List<Bonus> bonuses;
    if (plan.skill.value > 0)
      bonuses.push_back({plan.skill.kind == E_SKILLTYPE::Heal ? "Heal" : "Damage", SkillAmount(plan, grade, level)});
    for (const auto* names : {&plan.skill.target_buffs, &plan.skill.self_buffs, &plan.passives})
      for (const auto& name : *names) AddBonus(buffs_and_actions_.buff(name), grade, 1, bonuses);
    return bonuses;
  }

  // Adds the buff to `bonuses`, unless `buff.bonus` is empty: card descriptions don't mention such buffs. `level` is
  // the card's level. For characters, it must be 1, since their buffs don't grow with the level. `renewed_for` is the
  // number of seconds for which the card renews the buff.
  void AddBonus(const BuffPlan& buff, int grade, int level, List<Bonus>& bonuses, float renewed_for = 0) const {
    if (buff.bonus.empty()) return;
    using enum Bonus::Unit;
    const Curve* const curve = growth_.Find(buff.curve);
    const float value = buff.value * (curve ? curve->FactorAt(grade, level) : 1);
    Bonus bonus{buff.bonus, value, buff.is_amount ? Amount : Percent, StatOf(buff)};
    switch (buff.type) {
      case E_BUFFTYPE::HPDecrease:  // `value` is the fraction of health that remains. Players see the lost fraction.
        bonus.value = 1 - value;
        bonus.lowers_stat = true;
        break;
      case E_BUFFTYPE::CriticalStrikeChanceUp:  // `value` is in percent
        bonus.value = value / 100;
        bonus.unit = Percent;
        break;
      case E_BUFFTYPE::CriticalDamageUp:  // `value` is added to the factor of critical hits, such as 1.5
        bonus.unit = Percent;
        break;
      default: break;
    }
    // A buff without a value, such as Stun: players see how long it lasts.
    if (value <= 0) bonus = {buff.bonus, renewed_for + buff.duration, Seconds};
    bonuses.push_back(bonus);
  }

  // Adds a row of STATSDATA with the card's bonuses and what the next level adds to them. `bonuses_at` returns the
  // bonuses at a given level.
  template <class F>
  TBL::STATSDATA& AddStats(int card_id, int grade, int level, F bonuses_at, E_CARDTYPE type) {
    TBL::STATSDATA& stats = stats_.emplace_back();
    stats.ID = TBL::StatsKey(card_id, grade, level);
    if (type == E_CARDTYPE::Monster) return stats;  // without bonuses, since players don't see those of monsters
    const List<Bonus> current = bonuses_at(level);
    const List<Bonus> next = bonuses_at(std::min(level + 1, growth_.levels));
    if (current.size() > 4) throw std::runtime_error(fmt::format("card {} shows more than four bonuses", card_id));
    for (size_t i = 0; i < current.size(); ++i)
      stats.List.push_back(AddBonusRow(current[i], next[i].ToNumber() - current[i].ToNumber()));
    return stats;
  }

  // Returns the id of the bonus in PLUSSTATSDATA, and adds its row if it is missing. `increase` is how much the bonus
  // grows at the next level.
  int AddBonusRow(const Bonus& bonus, int increase) {
    const auto [entry, is_new] =
        bonus_ids_.try_emplace({bonus.name, bonus.ToText(), increase}, static_cast<int>(bonuses_.size()) + 1);
    if (is_new) {
      const bool is_percentage = bonus.unit == Bonus::Unit::Percent;
      bonuses_.push_back(
          {entry->second, bonus.ToText(), increase > 0 ? fmt::format("{}{}", increase, is_percentage ? "%" : "") : "0",
              "Bonus_" + bonus.name, bonus.stat, bonus.lowers_stat, "Picture/Bonus/" + bonus.name});
    }
    return entry->second;
  }

  // Adds a row of SUPPORTGRADEDATA. Traps and utility cards also need such a row, since TBL::CardPicture finds their
  // small pictures there.
  void AddSupportGradeRow(int card_id, const std::string& name, int grade, const List<int>& buffs = {}) {
    TBL::SUPPORTGRADEDATA row;
    row.ID = TBL::GradeKey(card_id, grade);
    row.PrefablPath = name;
    row.ImagePath = row.ImagePathDeck = "Picture/Card/" + name;
    row.ImagePathBox = "Picture/Face/" + name;
    if (!buffs.empty()) row.ImagePathHUD = row.ImagePathBox;
    row.BuffList = buffs;
    support_grades_.push_back(row);
  }

  void AddSupport(const SupportPlan& plan) {
    TBL::CARDDATA& card = AddCard(plan, E_CARDTYPE::Support, KeepsakeClass);
    card.SupportType = plan.kind;
    card.AddSupportEffectPrefab = "Effect/Support/" + plan.name;
    for (int level = 2; level <= growth_.levels; ++level)
      support_levels_.push_back({TBL::LevelKey(plan.id, level), buffs_and_actions_.AddBuffsOfLevel(plan.buffs, level)});
    for (int grade = 1; grade <= growth_.highest_grade(); ++grade) {
      AddSupportGradeRow(plan.id, plan.name, grade, buffs_and_actions_.AddBuffs(plan.buffs, grade));
      const auto bonuses_at = [&](int level) {
        List<Bonus> bonuses;
        for (const auto& name : plan.buffs) AddBonus(buffs_and_actions_.buff(name), grade, level, bonuses);
        return bonuses;
      };
      for (int level = 1; level <= growth_.levels; ++level)
        AddStats(plan.id, grade, level, bonuses_at, E_CARDTYPE::Support);
    }
  }

  void AddTrap(const TrapPlan& plan) {
    AddCard(plan, E_CARDTYPE::Trap, KeepsakeClass);
    trap_commons_.push_back(
        {plan.id, plan.trigger, plan.duration_type, "Trap/" + plan.name, "Picture/Card/" + plan.name});
    for (int level = 2; level <= growth_.levels; ++level) {
      TBL::TRAPLEVELDATA row;
      row.ID = TBL::LevelKey(plan.id, level);
      row.TrapActionList = buffs_and_actions_.AddActionsOfLevel(plan.actions, level);
      trap_levels_.push_back(row);
    }
    for (int grade = 1; grade <= growth_.highest_grade(); ++grade) {
      AddSupportGradeRow(plan.id, plan.name, grade);
      const float duration = plan.duration + plan.interval * static_cast<float>(grade - 1);
      // Seconds from the trap's first action until its last one.
      const float acting_time = plan.interval > 0 ? plan.interval * (std::ceil(duration / plan.interval) - 1) : 0;
      trap_grades_.push_back({TBL::GradeKey(plan.id, grade), plan.arming_time, plan.delay, duration, plan.interval,
          buffs_and_actions_.AddActions(plan.actions, grade)});
      const auto bonuses_at = [&](int level) {
        List<Bonus> bonuses;
        for (const auto& name : plan.actions) {
          const ActionPlan& action = buffs_and_actions_.action(name);
          const Curve* const curve = growth_.Find(action.curve);
          if (!action.buff.empty())
            AddBonus(buffs_and_actions_.buff(action.buff), grade, level, bonuses, /*renewed_for=*/acting_time);
          else if (curve)
            bonuses.push_back({"TrapDamage", action.value * curve->FactorAt(grade, level)});
        }
        return bonuses;
      };
      for (int level = 1; level <= growth_.levels; ++level)
        AddStats(plan.id, grade, level, bonuses_at, E_CARDTYPE::Trap);
    }
  }

  void AddUtil(const UtilPlan& plan) {
    AddCard(plan, E_CARDTYPE::Util, KeepsakeClass);
    util_commons_.push_back({plan.id, plan.kind, "Effect/Util/" + plan.name, "Picture/Card/" + plan.name});
    for (int level = 2; level <= growth_.levels; ++level)
      util_levels_.push_back({TBL::LevelKey(plan.id, level), plan.per_level * static_cast<float>(level - 1)});
    const bool draws = plan.kind == E_UTILTYPE::DrawCardUP;
    for (int grade = 1; grade <= growth_.highest_grade(); ++grade) {
      AddSupportGradeRow(plan.id, plan.name, grade);
      util_grades_.push_back({TBL::GradeKey(plan.id, grade), plan.grades[grade - 1]});
      const auto bonuses_at = [&](int level) {
        const float value = plan.grades[grade - 1] + plan.per_level * static_cast<float>(level - 1);
        return List<Bonus>{draws ? Bonus{"Draw", value / 100, Bonus::Unit::Percent} : Bonus{"Soul", value}};
      };
      for (int level = 1; level <= growth_.levels; ++level)
        AddStats(plan.id, grade, level, bonuses_at, E_CARDTYPE::Util);
    }
  }

  const std::string folder_;
  Rows& rows_;
  const Growth growth_;
  BuffsAndActions buffs_and_actions_;
  // Ids in PLUSSTATSDATA, by the bonus's name, its value as text, and its increase at the next level.
  std::map<std::tuple<std::string, std::string, int>, int> bonus_ids_;

  List<TBL::CARDDATA> cards_;
  List<TBL::CHARACTERCOMMONDATA> character_commons_;
  List<TBL::CHARACTERGRADEDATA> character_grades_;
  List<TBL::CHARACTERLEVELDATA> character_levels_;
  List<TBL::SKILLDATA> skills_;
  List<TBL::MONSTERDATA> monsters_;
  List<TBL::SUPPORTGRADEDATA> support_grades_;
  List<TBL::SUPPORTLEVELDATA> support_levels_;
  List<TBL::TRAPCOMMONDATA> trap_commons_;
  List<TBL::TRAPGRADEDATA> trap_grades_;
  List<TBL::TRAPLEVELDATA> trap_levels_;
  List<TBL::UTILCOMMONDATA> util_commons_;
  List<TBL::UTILGRADEDATA> util_grades_;
  List<TBL::UTILLEVELDATA> util_levels_;
  List<TBL::STATSDATA> stats_;
  List<TBL::PLUSSTATSDATA> bonuses_;
  List<TBL::ITEMDATA> items_;
  List<TBL::ITEMIMAGEDATA> item_images_;
  List<TBL::ITEMSHOPIMAGEDATA> shop_images_;
};

}  // namespace

void AddCards(const std::string& folder, Rows& rows) { CardRows(folder, rows).AddAll(); }

}  // namespace content
