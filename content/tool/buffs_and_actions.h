#pragma once
// Makes the rows of BUFFDATA and ACTIONDATA from buffs.json and actions.json. Cards refer to these buffs and actions by
// name.
#include <map>
#include <optional>

#include "content/tool/json_files.h"
#include "tables/skill_tables.h"

namespace content {

// How a value grows with the grade and the level of a card.
struct Curve {
  List<float> grades;  // for each grade, a factor of the value
  float level = 0;     // added to the factor for each level above the first
  float FactorAt(int grade, int card_level) const { return grades[grade - 1] + level * (card_level - 1); }
};

// The contents of growth.json.
struct Growth {
  int levels = 0;          // the highest level of cards
  List<int> start_levels;  // of new cards, by rating
  Curve health, attack, gear, trap;
  int grades() const { return static_cast<int>(health.grades.size()); }  // the highest grade of cards
  const Curve* Find(std::string_view name) const;                        // null for an empty name
};

// An entry of buffs.json.
struct BuffPlan {
  int id = 0;  // of its row; the next 49 ids are for its rows of other grades and levels
  std::string name;
  Named<E_BUFFTYPE> type;
  Named<E_BUFFAPPLYTYPE> on;       // which units a unit can give the buff to: allies, enemies or all
  float value = 0;                 // its meaning depends on the type
  float value2 = 0;                // the speed of a ChainLighting buff
  bool amount = false;             // true: `value` is an amount; false: a fraction
  std::string grows;               // name of the curve in Growth by which `value` grows; may be empty
  float seconds = 0;               // how long the buff lasts; 0: until it is removed
  float every = 0;                 // seconds between effects that repeat; 0: one effect
  Named<E_REITERATIONTYPE> stack;  // what happens when a unit gets the buff again
  int limit = 0;                   // how often `value` can be added again, for CountReiteration
  std::string effect;              // file name of the template that is shown on the unit; may be empty
  Named<E_CHARACTERDUMMYPOS> at;   // where on the unit that template is shown
  // For a DoSkillSetSP buff: whether it gives skill points to the neighbours of the unit, and to which of them.
  Named<E_BUFFEFFECTRANGETYPE> around;
  Named<BuffEffectApplyType> team;
  List<std::string> actions, ended;  // names of the actions when the buff is triggered, and when it is removed
  List<std::string> passes;          // names of other buffs that it gives when it is triggered
  std::string icon;
  std::string line;  // cards show the buff with the text "Bonus_" + line; empty: they don't show it
};

// An entry of actions.json.
struct ActionPlan {
  int id = 0;  // of its row; the next 49 ids are for its rows of other grades and levels
  std::string name;
  Named<E_ACTIONTYPE> type;
  Named<E_TARGETRANGETYPE> reach;
  Named<SKillApplyType> team;
  int condition = 0;  // see ACTIONDATA::Condition
  float value = 0;
  std::string grows;         // name of the curve in Growth by which `value` grows; may be empty
  std::string buff;          // name of the buff that it gives; may be empty
  Named<E_BUFFTYPE> erases;  // type of the buffs that an EraseBuff action removes
};

// Makes each row when a card first needs it. A buff or action that grows has a row for each grade, and rows with what
// each level adds. All others have a single row.
class BuffsAndActions {
 public:
  BuffsAndActions(const std::string& folder, const Growth& growth);

  const BuffPlan& buff(const std::string& name) const;
  const ActionPlan& action(const std::string& name) const;

  // Each adds the rows for this grade at level 1, if they are missing, and returns their ids.
  int AddBuff(const std::string& name, int grade);
  int AddAction(const std::string& name, int grade);
  List<int> AddBuffs(const List<std::string>& names, int grade);
  List<int> AddActions(const List<std::string>& names, int grade);
  // Each adds the rows with what this level adds to the values of level 1. Leaves out buffs and actions without a
  // curve.
  List<int> AddBuffsOfLevel(const List<std::string>& names, int level);
  List<int> AddActionsOfLevel(const List<std::string>& names, int level);

  List<TBL::BUFFDATA> BuffRows();  // of all buffs in the file, also of those that no card uses
  List<TBL::ACTIONDATA> ActionRows();

 private:
  bool Grows(const BuffPlan& plan) const;
  bool Grows(const ActionPlan& plan) const;
  int AddBuffRow(const BuffPlan& plan, int id, int grade, float factor);
  int AddActionRow(const ActionPlan& plan, int id, int grade, float factor);

  const Growth& growth_;
  std::map<std::string, BuffPlan> buffs_;
  std::map<std::string, ActionPlan> actions_;
  std::map<std::string, int> effect_ids_;  // ids in BUFF_EFFECT_PREFAB, by the file name of the template
  std::map<int, TBL::BUFFDATA> buff_rows_;
  std::map<int, TBL::ACTIONDATA> action_rows_;
};

}  // namespace content
