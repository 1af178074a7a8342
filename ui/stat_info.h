#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"
#include "tables/card_tables.h"

// A row with two of a character's stats, such as attack and attack speed. INT and PER are the bonuses to each, as a
// number and in percent.
class StatInfo : public Component {
 public:
  Ref<Picture> StatIcon;
  Ref<Label> StatName;
  Ref<Label> StatValue_Origin_1, StatValue_Origin_2;
  Ref<Label> StatValue_INT_Ex_1, StatValue_PER_Ex_1, StatValue_INT_Ex_2, StatValue_PER_Ex_2;

  void SetStatData(const std::string& IconPath, const std::string& NameStringID, const std::string& ValueOrigin1,
      const std::string& ValueOrigin2, const std::string& ValueExINT1, const std::string& ValueExPER1,
      const std::string& ValueExINT2, const std::string& ValueExPER2);
};

struct StatValueAddInfo {
  E_APPLYSTATTYPE AddApplyStatType{};
  int AddApplyValue = 0;
  std::string GetStatAddValueText() const;  // "+5%"; empty for 0
};
