#pragma once
// Buffs and actions, which cards refer to by name.
#include <map>
#include <optional>

#include "content/tool/described.h"
#include "tables/skill_tables.h"

namespace content {

struct Curve {
  List<float> grades;  // factors on the value at grade 1
  float level = 0;     // added to the factor by each level above the first
  float At(int grade, int card_level) const { return grades[grade - 1] + level * (card_level - 1); }
};

struct Growth {
  int levels = 0;
  List<int> start_levels;  // of new cards, by rating
  Curve health, attack, gear, trap;
  int grades() const { return static_cast<int>(health.grades.size()); }
  const Curve* Find(std::string_view name) const;  // null for an empty name
};

struct BuffPlan {
  int id = 0;  // its rows also use the next 49 ids
  std::string name;
  Named<E_BUFFTYPE> type;
  Named<E_BUFFAPPLYTYPE> on;
  float value = 0, value2 = 0;
  bool amount = false;             // the value is an amount, not a fraction
  std::string grows;               // name of a curve in Growth; may be empty
  float seconds = 0, every = 0;    // how long it lasts, and the time between repeated effects
  Named<E_REITERATIONTYPE> stack;  // what happens when a unit gets the buff again
  int limit = 0;                   // how often it counts, if it can be counted several times
  std::string effect;              // last part of a BUFF_EFFECT_PREFAB path
  Named<E_CHARACTERDUMMYPOS> at;   // where on the unit the effect is shown
  Named<E_BUFFEFFECTRANGETYPE> around;
  Named<BuffEffectApplyType> team;
  List<std::string> actions, ended;  // actions when the buff is triggered, and when it is removed
  List<std::string> passes;          // buffs that it gives in turn
  std::string icon;
  std::string line;  // cards show the text "Bonus_" + line; empty: not shown
};

struct ActionPlan {
  int id = 0;
  std::string name;
  Named<E_ACTIONTYPE> type;
  Named<E_TARGETRANGETYPE> reach;
  Named<SKillApplyType> team;
  int condition = 0;  // see ACTIONDATA::Condition
  float value = 0;
  std::string grows;         // name of a curve in Growth; may be empty
  std::string buff;          // the buff that it gives; may be empty
  Named<E_BUFFTYPE> erases;  // the type of the buffs that it removes
};

// Makes rows on demand: one for each grade and one for each level, or a single one if the effect doesn't grow.
class Effects {
 public:
  Effects(const std::string& folder, const Growth& growth);

  const BuffPlan& buff(const std::string& name) const;
  const ActionPlan& action(const std::string& name) const;

  int Buff(const std::string& name, int grade);
  int Action(const std::string& name, int grade);
  List<int> Buffs(const List<std::string>& names, int grade);
  List<int> Actions(const List<std::string>& names, int grade);
  // Rows with what a level above the first adds to the grade's values. Leaves out names that have no curve.
  List<int> BuffsOfLevel(const List<std::string>& names, int level);
  List<int> ActionsOfLevel(const List<std::string>& names, int level);

  List<TBL::BUFFDATA> BuffRows();  // of all described buffs, also of unused ones
  List<TBL::ACTIONDATA> ActionRows();

 private:
  bool Grows(const BuffPlan& plan) const;
  bool Grows(const ActionPlan& plan) const;
  int AddBuff(const BuffPlan& plan, int id, int grade, float factor);
  int AddAction(const ActionPlan& plan, int id, int grade, float factor);

  const Growth& growth_;
  std::map<std::string, BuffPlan> buffs_;
  std::map<std::string, ActionPlan> actions_;
  std::map<std::string, int> effect_ids_;
  std::map<int, TBL::BUFFDATA> buff_rows_;
  std::map<int, TBL::ACTIONDATA> action_rows_;
};

}  // namespace content
