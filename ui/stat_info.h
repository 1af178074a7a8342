#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "tables/card_tables.h"

// A row with two stats of a character and one name for both, such as "Attack / speed". Each stat has two bonuses: a
// number (INT) and a percentage (PER).
class StatInfo : public Component {
 public:
  Ref<Picture> StatIcon;
  Ref<Label> StatName;
  Ref<Label> StatValue_Origin_1, StatValue_Origin_2;
  Ref<Label> StatValue_INT_Ex_1, StatValue_PER_Ex_1, StatValue_INT_Ex_2, StatValue_PER_Ex_2;

  void SetStatData(const std::string& icon_path, const std::string& name_key, const std::string& value1,
      const std::string& value2, const std::string& number_bonus1, const std::string& percent_bonus1,
      const std::string& number_bonus2, const std::string& percent_bonus2);
};

// The bonus that support cards give to one stat of a character.
struct StatValueAddInfo {
  E_APPLYSTATTYPE AddApplyStatType{};
  int AddApplyValue = 0;
  std::string GetStatAddValueText() const;  // such as "+5%"; empty for 0
};
