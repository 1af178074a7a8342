#include "content/tool/effects.h"

#include <ranges>

RECORD(content::Curve, grades, level)
RECORD(content::Growth, levels, start_levels, health, attack, gear, trap)
RECORD(content::BuffPlan, id, name, type, on, value, value2, amount, grows, seconds, every, stack, limit, effect, at,
    around, team, actions, ended, passes, icon, line)
RECORD(content::ActionPlan, id, name, type, reach, team, condition, value, grows, buff, erases)

namespace content {
namespace {

// The id of a row is its plan's id if the effect doesn't grow, else that id plus the grade, or plus FirstLevelRow and
// the level.
constexpr int FirstLevelRow = 10;

template <class Plan>
std::map<std::string, Plan> ByName(const std::string& path) {
  std::map<std::string, Plan> found;
  for (auto& plan : ReadDescription<List<Plan>>(path))
    if (!found.emplace(plan.name, plan).second) throw std::runtime_error(path + ": two are called " + plan.name);
  return found;
}

template <class Plan>
const Plan& Get(const std::map<std::string, Plan>& plans, const std::string& name) {
  const auto found = plans.find(name);
  return found == plans.end() ? throw std::runtime_error("no buff or action is called " + name) : found->second;
}

template <class Row>
List<Row> InOrder(const std::map<int, Row>& rows) {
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
  throw std::runtime_error("there is no curve " + std::string(name));
}

Effects::Effects(const std::string& folder, const Growth& growth)
    : growth_(growth),
      buffs_(ByName<BuffPlan>(folder + "/buffs.json")),
      actions_(ByName<ActionPlan>(folder + "/actions.json")) {
  for (const auto& effect : ReadDescription<List<TBL::BUFF_EFFECT_PREFAB>>(folder + "/BUFF_EFFECT_PREFAB.json"))
    effect_ids_[effect.BuffPrefabPath.substr(effect.BuffPrefabPath.rfind('/') + 1)] = effect.ID;
}

const BuffPlan& Effects::buff(const std::string& name) const { return Get(buffs_, name); }
const ActionPlan& Effects::action(const std::string& name) const { return Get(actions_, name); }

bool Effects::Grows(const BuffPlan& plan) const {
  const auto action_grows = [&](const std::string& name) { return Grows(action(name)); };
  return !plan.grows.empty() || std::ranges::any_of(plan.actions, action_grows) ||
         std::ranges::any_of(plan.ended, action_grows) ||
         std::ranges::any_of(plan.passes, [&](const std::string& name) { return Grows(buff(name)); });
}

bool Effects::Grows(const ActionPlan& plan) const {
  return !plan.grows.empty() || (!plan.buff.empty() && Grows(buff(plan.buff)));
}

int Effects::Buff(const std::string& name, int grade) {
  const BuffPlan& plan = buff(name);
  if (!Grows(plan)) return AddBuff(plan, plan.id, 1, 1);
  const Curve* const curve = growth_.Find(plan.grows);
  return AddBuff(plan, plan.id + grade, grade, curve ? curve->At(grade, 1) : 1);
}

int Effects::Action(const std::string& name, int grade) {
  const ActionPlan& plan = action(name);
  if (!Grows(plan)) return AddAction(plan, plan.id, 1, 1);
  const Curve* const curve = growth_.Find(plan.grows);
  return AddAction(plan, plan.id + grade, grade, curve ? curve->At(grade, 1) : 1);
}

List<int> Effects::Buffs(const List<std::string>& names, int grade) {
  List<int> ids;
  for (const auto& name : names) ids.push_back(Buff(name, grade));
  return ids;
}

List<int> Effects::Actions(const List<std::string>& names, int grade) {
  List<int> ids;
  for (const auto& name : names) ids.push_back(Action(name, grade));
  return ids;
}

List<int> Effects::BuffsOfLevel(const List<std::string>& names, int level) {
  List<int> ids;
  for (const auto& name : names)
    if (const BuffPlan& plan = buff(name); const Curve* curve = growth_.Find(plan.grows))
      ids.push_back(AddBuff(plan, plan.id + FirstLevelRow + level, 1, curve->level * static_cast<float>(level - 1)));
  return ids;
}

List<int> Effects::ActionsOfLevel(const List<std::string>& names, int level) {
  List<int> ids;
  for (const auto& name : names)
    if (const ActionPlan& plan = action(name); const Curve* curve = growth_.Find(plan.grows))
      ids.push_back(AddAction(plan, plan.id + FirstLevelRow + level, 1, curve->level * static_cast<float>(level - 1)));
  return ids;
}

int Effects::AddBuff(const BuffPlan& plan, int id, int grade, float factor) {
  const auto [row, added] = buff_rows_.try_emplace(id);
  if (!added) return id;
  TBL::BUFFDATA made;
  made.ID = id;
  made.BuffType = plan.type;
  made.BuffApplyType = plan.on;
  made.ApplyValue = plan.value * factor;
  made.ApplyValue2 = plan.value2;
  made.BuffEffectRangeType = plan.around;
  made.BuffEffectTeamType = plan.team;
  made.ApplyActionList = Actions(plan.actions, grade);
  made.ExpiredActionList = Actions(plan.ended, grade);
  made.ValueType = plan.amount ? 1 : 2;
  made.BuffIconPath = plan.icon;
  made.ActionType = plan.every > 0 ? BuffActionType::Dot : BuffActionType::One;
  made.ReiterationType = plan.stack;
  made.ReiterationLimitCount = plan.limit;
  made.DurationTime = plan.seconds;
  made.DotActionTime = plan.every;
  if (!plan.effect.empty()) {
    made.ApplyEffectID = effect_ids_[plan.effect];
    if (!made.ApplyEffectID) throw std::runtime_error(plan.name + ": there is no effect " + plan.effect);
  }
  made.CharacterDummyPos = plan.at == E_CHARACTERDUMMYPOS{} ? E_CHARACTERDUMMYPOS::CENTER : plan.at.value;
  made.TargetBuffList = Buffs(plan.passes, grade);
  row->second = made;
  return id;
}

int Effects::AddAction(const ActionPlan& plan, int id, int grade, float factor) {
  const auto [row, added] = action_rows_.try_emplace(id);
  if (!added) return id;
  TBL::ACTIONDATA made;
  made.ID = id;
  made.ActionType = plan.type;
  made.TargetRangeType = plan.reach;
  made.TeamType = plan.team;
  made.Condition = plan.condition;
  made.ActionValue = plan.value * factor;
  made.ActionID = plan.buff.empty() ? static_cast<int>(plan.erases.value) : Buff(plan.buff, grade);
  row->second = made;
  return id;
}

List<TBL::BUFFDATA> Effects::BuffRows() {
  for (const auto& [name, plan] : buffs_) {
    const auto next = buff_rows_.lower_bound(plan.id);
    const bool unused = next == buff_rows_.end() || next->first >= plan.id + 50;
    if (unused) Buff(name, 1);
  }
  return InOrder(buff_rows_);
}

List<TBL::ACTIONDATA> Effects::ActionRows() { return InOrder(action_rows_); }

}  // namespace content
