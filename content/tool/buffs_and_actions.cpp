#include "content/tool/buffs_and_actions.h"

#include <ranges>

#include <fmt/format.h>

RECORD(content::Curve, grades, per_level)
RECORD(content::Growth, levels, start_levels, health, attack, gear, trap)
RECORD(content::BuffPlan, id, name, type, allowed_targets, value, value2, is_amount, curve, duration, interval, stack,
    limit, effect, effect_position, range, team, actions, end_actions, buffs, icon, bonus)
RECORD(content::ActionPlan, id, name, type, reach, team, condition, value, curve, buff, erases)

namespace content {
namespace {

// If the strength of a buff or action depends on the card, the row for a grade has the id `plan.id` + grade, and the
// row for a level has the id `plan.id` + LevelOffset + level. Otherwise, there is only one row, with the id `plan.id`.
constexpr int LevelOffset = 10;
constexpr int IdsPerPlan = 50;

template <class Plan>
std::map<std::string, Plan> ReadPlans(const std::string& path) {
  std::map<std::string, Plan> plans;
  for (auto& plan : ReadJsonFileAs<List<Plan>>(path)) {
    if (plans.contains(plan.name)) throw std::runtime_error(path + ": two entries have the name " + plan.name);
    for (const auto& [name, other] : plans)
      if (std::abs(plan.id - other.id) < IdsPerPlan)
        throw std::runtime_error(
            fmt::format("{}: the ids of {} and {} must differ by at least {}", path, name, plan.name, IdsPerPlan));
    plans.emplace(plan.name, plan);
  }
  return plans;
}

template <class Plan>
const Plan& Find(const std::map<std::string, Plan>& plans, const std::string& name) {
  const auto found = plans.find(name);
  if (found == plans.end()) throw std::runtime_error("there is no buff or action " + name);
  return found->second;
}

template <class Row>
List<Row> Values(const std::map<int, Row>& rows) {
  const auto values = std::views::values(rows);
  return {values.begin(), values.end()};
}

}  // namespace

const Curve* Growth::Find(std::string_view name) const {
  if (name.empty()) return nullptr;
  if (name == "health") return &health;
  if (name == "attack") return &attack;
  if (name == "gear") return &gear;
  if (name == "trap") return &trap;
  throw std::runtime_error("growth.json has no curve " + std::string(name));
}

BuffsAndActions::BuffsAndActions(const std::string& folder, const Growth& growth)
    : growth_(growth),
      buffs_(ReadPlans<BuffPlan>(folder + "/buffs.json")),
      actions_(ReadPlans<ActionPlan>(folder + "/actions.json")) {
  for (const auto& effect : ReadJsonFileAs<List<TBL::BUFF_EFFECT_PREFAB>>(folder + "/BUFF_EFFECT_PREFAB.json"))
    effect_ids_[effect.BuffPrefabPath.substr(effect.BuffPrefabPath.rfind('/') + 1)] = effect.ID;
}

const BuffPlan& BuffsAndActions::buff(const std::string& name) const { return Find(buffs_, name); }
const ActionPlan& BuffsAndActions::action(const std::string& name) const { return Find(actions_, name); }

bool BuffsAndActions::Grows(const BuffPlan& plan, std::set<std::string> outer_buffs) const {
  // A buff can contain itself through its actions. It is then already being checked, so the recursion ends here.
  if (!outer_buffs.insert(plan.name).second) return false;
  const auto action_grows = [&](const std::string& name) { return Grows(action(name), outer_buffs); };
  return !plan.curve.empty() || std::ranges::any_of(plan.actions, action_grows) ||
         std::ranges::any_of(plan.end_actions, action_grows) ||
         std::ranges::any_of(plan.buffs, [&](const std::string& name) { return Grows(buff(name), outer_buffs); });
}

bool BuffsAndActions::Grows(const ActionPlan& plan, const std::set<std::string>& outer_buffs) const {
  return !plan.curve.empty() || (!plan.buff.empty() && Grows(buff(plan.buff), outer_buffs));
}

int BuffsAndActions::AddBuff(const std::string& name, int grade) {
  const BuffPlan& plan = buff(name);
  if (!Grows(plan)) return AddBuffRow(plan, plan.id, /*grade=*/1, /*factor=*/1);
  const Curve* const curve = growth_.Find(plan.curve);
  return AddBuffRow(plan, plan.id + grade, grade, curve ? curve->FactorAt(grade, 1) : 1);
}

int BuffsAndActions::AddAction(const std::string& name, int grade) {
  const ActionPlan& plan = action(name);
  const Curve* const curve = growth_.Find(plan.curve);
  const int buff_id = plan.buff.empty() ? 0 : AddBuff(plan.buff, grade);
  if (!Grows(plan)) return AddActionRow(plan, plan.id, /*factor=*/1, buff_id);
  return AddActionRow(plan, plan.id + grade, curve ? curve->FactorAt(grade, 1) : 1, buff_id);
}

List<int> BuffsAndActions::AddBuffs(const List<std::string>& names, int grade) {
  List<int> ids;
  for (const auto& name : names) ids.push_back(AddBuff(name, grade));
  return ids;
}

List<int> BuffsAndActions::AddActions(const List<std::string>& names, int grade) {
  List<int> ids;
  for (const auto& name : names) ids.push_back(AddAction(name, grade));
  return ids;
}

List<int> BuffsAndActions::AddBuffsOfLevel(const List<std::string>& names, int level) {
  List<int> ids;
  for (const auto& name : names)
    if (const int id = AddBuffOfLevel(buff(name), level)) ids.push_back(id);
  return ids;
}

List<int> BuffsAndActions::AddActionsOfLevel(const List<std::string>& names, int level) {
  List<int> ids;
  for (const auto& name : names) {
    const ActionPlan& plan = action(name);
    const Curve* const curve = growth_.Find(plan.curve);
    const int buff_id = plan.buff.empty() ? 0 : AddBuffOfLevel(buff(plan.buff), level);
    if (curve || buff_id)
      ids.push_back(AddActionRow(plan, plan.id + LevelOffset + level, curve ? curve->IncreaseAt(level) : 0, buff_id));
  }
  return ids;
}

int BuffsAndActions::AddBuffOfLevel(const BuffPlan& plan, int level) {
  const Curve* const curve = growth_.Find(plan.curve);
  if (!curve) return 0;
  const int id = AddBuffRow(plan, plan.id + LevelOffset + level, /*grade=*/1, curve->IncreaseAt(level));
  // This buff needs no visual effect, since units get it together with the buff for the card's grade, which has one.
  buff_rows_.at(id).ApplyEffectID = 0;
  return id;
}

int BuffsAndActions::AddBuffRow(const BuffPlan& plan, int id, int grade, float factor) {
  // The row is added before it is filled. Otherwise, a buff that contains itself would cause an endless recursion.
  const auto [added, is_new] = buff_rows_.try_emplace(id);
  if (!is_new) return id;
  TBL::BUFFDATA row;
  row.ID = id;
  row.BuffType = plan.type;
  row.BuffApplyType = plan.allowed_targets;
  row.ApplyValue = plan.value * factor;
  row.ApplyValue2 = plan.value2;
  row.BuffEffectRangeType = plan.range;
  row.BuffEffectTeamType = plan.team;
  row.ApplyActionList = AddActions(plan.actions, grade);
  row.ExpiredActionList = AddActions(plan.end_actions, grade);
  row.ValueType = plan.is_amount ? 1 : 2;
  row.BuffIconPath = plan.icon;
  row.ActionType = plan.interval > 0 ? BuffActionType::Dot : BuffActionType::One;
  row.ReiterationType = plan.stack;
  row.ReiterationLimitCount = plan.limit;
  row.DurationTime = plan.duration;
  row.DotActionTime = plan.interval;
  if (!plan.effect.empty()) {
    row.ApplyEffectID = effect_ids_[plan.effect];
    if (!row.ApplyEffectID)
      throw std::runtime_error(plan.name + ": BUFF_EFFECT_PREFAB.json has no template " + plan.effect);
  }
  row.CharacterDummyPos =
      plan.effect_position == E_CHARACTERDUMMYPOS{} ? E_CHARACTERDUMMYPOS::CENTER : plan.effect_position.value;
  row.TargetBuffList = AddBuffs(plan.buffs, grade);
  added->second = row;
  return id;
}

int BuffsAndActions::AddActionRow(const ActionPlan& plan, int id, float factor, int buff_id) {
  const auto [added, is_new] = action_rows_.try_emplace(id);
  if (!is_new) return id;
  TBL::ACTIONDATA row;
  row.ID = id;
  row.ActionType = plan.type;
  row.TargetRangeType = plan.reach;
  row.TeamType = plan.team;
  row.Condition = plan.condition;
  row.ActionValue = plan.value * factor;
  row.ActionID = plan.buff.empty() ? static_cast<int>(plan.erases.value) : buff_id;
  added->second = row;
  return id;
}

List<TBL::BUFFDATA> BuffsAndActions::BuffRows() {
  for (const auto& [name, plan] : buffs_) {
    const auto first_row = buff_rows_.lower_bound(plan.id);
    const bool is_unused = first_row == buff_rows_.end() || first_row->first >= plan.id + IdsPerPlan;
    if (is_unused) AddBuff(name, 1);
  }
  return Values(buff_rows_);
}

List<TBL::ACTIONDATA> BuffsAndActions::ActionRows() { return Values(action_rows_); }

}  // namespace content
