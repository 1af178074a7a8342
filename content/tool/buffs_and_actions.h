#pragma once
// Makes the rows of BUFFDATA and ACTIONDATA from buffs.json and actions.json. A buff stays on a unit for some time,
// such as more attack damage for 6 seconds. An action happens once, such as damage or healing. Cards refer to buffs and
// actions by name.
#include <map>
#include <optional>
#include <set>

#include "content/tool/json_files.h"
#include "tables/skill_tables.h"

namespace content {

// How a value grows with a card's grade (its stars in a battle) and its level (raised outside battles).
struct Curve {
  List<float> grades;   // for each grade, the factor by which the value is multiplied
  float per_level = 0;  // added to the factor for each level above the first
  float IncreaseAt(int card_level) const { return per_level * (card_level - 1); }  // what the level adds to the factor
  float FactorAt(int grade, int card_level) const { return grades[grade - 1] + IncreaseAt(card_level); }
};

// The contents of growth.json.
struct Growth {
  int levels = 0;          // the highest level of cards
  List<int> start_levels;  // for each rating (C, R, SR and SSR), the level of a new card
  Curve health, attack;    // of characters
  Curve gear;              // of support cards
  Curve trap;
  int highest_grade() const { return static_cast<int>(health.grades.size()); }  // the highest grade of a card
  const Curve* Find(std::string_view name) const;  // null if the name is empty; throws if there is no such curve
};

// An entry of buffs.json.
struct BuffPlan {
  int id = 0;  // the buff's rows in BUFFDATA have ids from `id` to `id` + 49
  std::string name;
  Named<E_BUFFTYPE> type;
  Named<E_BUFFAPPLYTYPE> allowed_targets;      // whether a unit can give the buff to its allies, its enemies or both
  float value = 0;                             // how strong the buff is; the exact meaning depends on `type`
  float value2 = 0;                            // for ChainLighting: speed of the lightning, in world units per second
  bool is_amount = false;                      // true: `value` is an amount; false: a fraction, such as 0.3 for 30%
  std::string curve;                           // name of the curve in Growth by which `value` grows; may be empty
  float duration = 0;                          // seconds that the buff lasts; 0: until it is removed
  float interval = 0;                          // seconds between repetitions of the buff's effect; 0: it isn't repeated
  Named<E_REITERATIONTYPE> stack;              // what happens when a unit gets the buff again
  int limit = 0;                               // if `stack` is CountReiteration: how often the value can be added again
  std::string effect;                          // file name of the template that is shown on the unit; may be empty
  Named<E_CHARACTERDUMMYPOS> effect_position;  // where on the unit that template is shown
  Named<E_BUFFEFFECTRANGETYPE> range;          // for DoSkillSetSP: the range in which units get skill points
  Named<BuffEffectApplyType> team;             // for DoSkillSetSP: whether allies or enemies get the skill points
  // Only for buffs that count attacks or deaths: names of the actions that run each time the count reaches `value`.
  List<std::string> actions;
  List<std::string> end_actions;  // names of the actions that run when the buff is removed
  List<std::string> buffs;        // for BerserkerByHP and DoSkillTargetApplyBuff: names of the buffs that they give
  std::string icon;
  // In card descriptions, the buff's name is the text with the ID "Bonus_" + `bonus`. If no card description mentions
  // the buff, `bonus` is empty.
  std::string bonus;
};

// An entry of actions.json.
struct ActionPlan {
  int id = 0;  // the action's rows in ACTIONDATA have ids from `id` to `id` + 49
  std::string name;
  Named<E_ACTIONTYPE> type;
  Named<E_TARGETRANGETYPE> reach;
  Named<SKillApplyType> team;
  int condition = 0;  // 0: none; 1: the action adds damage only if the target has a harmful buff, such as Stun
  float value = 0;
  std::string curve;         // name of the curve in Growth by which `value` grows; may be empty
  std::string buff;          // name of the buff that the action gives; may be empty
  Named<E_BUFFTYPE> erases;  // type of the buffs that an EraseBuff action removes
};

// Makes the rows of BUFFDATA and ACTIONDATA. If the strength of a buff or action depends on the card's grade, there is
// one row for each grade. The buffs and actions of support cards and traps also have a row for each level above 1,
// which contains only the increase since level 1.
class BuffsAndActions {
 public:
  BuffsAndActions(const std::string& folder, const Growth& growth);

  const BuffPlan& buff(const std::string& name) const;
  const ActionPlan& action(const std::string& name) const;

  // These functions return the ids of the rows for a grade. They add the rows if they are missing.
  int AddBuff(const std::string& name, int grade);
  int AddAction(const std::string& name, int grade);
  List<int> AddBuffs(const List<std::string>& names, int grade);
  List<int> AddActions(const List<std::string>& names, int grade);
  // These functions return the ids of the rows for a level, and add missing rows. They skip buffs and actions whose
  // strength doesn't depend on the level.
  // In buffs.json, `stack` must not be set for a buff that has rows for levels. A unit gets two buffs, one for the
  // grade and one for the level. If `stack` were set, the game would merge them.
  List<int> AddBuffsOfLevel(const List<std::string>& names, int level);
  List<int> AddActionsOfLevel(const List<std::string>& names, int level);

  List<TBL::BUFFDATA> BuffRows();      // also adds the buffs that no card uses, such as those in challengers.json
  List<TBL::ACTIONDATA> ActionRows();  // to be called after BuffRows, which can add rows of actions

 private:
  // These functions return whether the strength of the buff or action depends on the card's grade. This is the case if
  // it has a curve, or if it uses another buff or action whose strength depends on the grade.
  // An action of a buff can give the same buff again. To end the recursion, the functions skip the buffs in
  // `outer_buffs`, which are already being checked.
  bool Grows(const BuffPlan& plan, std::set<std::string> outer_buffs = {}) const;
  bool Grows(const ActionPlan& plan, const std::set<std::string>& outer_buffs = {}) const;
  int AddBuffRow(const BuffPlan& plan, int id, int grade, float factor);
  int AddBuffOfLevel(const BuffPlan& plan, int level);  // returns 0 if the buff has no curve
  // `buff_id` is the BUFFDATA id of the buff that the action gives, or 0 if the action gives no buff.
  int AddActionRow(const ActionPlan& plan, int id, float factor, int buff_id);

  const Growth& growth_;
  std::map<std::string, BuffPlan> buffs_;
  std::map<std::string, ActionPlan> actions_;
  std::map<std::string, int> effect_ids_;  // ids in BUFF_EFFECT_PREFAB, by the file name of the template
  std::map<int, TBL::BUFFDATA> buff_rows_;
  std::map<int, TBL::ACTIONDATA> action_rows_;
};

}  // namespace content
