#include "ui/stat_info.h"

#include "engine/format.h"
#include "tables/text_tables.h"

COMPONENT(StatInfo, Component) {
  OPTIONAL(StatIcon, StatName, StatValue_Origin_1, StatValue_Origin_2)
  OPTIONAL(StatValue_INT_Ex_1, StatValue_PER_Ex_1, StatValue_INT_Ex_2, StatValue_PER_Ex_2)
}

void StatInfo::SetStatData(const std::string& icon_path, const std::string& name_key, const std::string& value1,
    const std::string& value2, const std::string& number_bonus1, const std::string& percent_bonus1,
    const std::string& number_bonus2, const std::string& percent_bonus2) {
  if (StatIcon && !icon_path.empty()) StatIcon->sprite = icon_path;
  const std::pair<Ref<Label>, std::string> texts[] = {
      {StatName, TBL::Text(name_key)},
      {StatValue_Origin_1, value1},
      {StatValue_Origin_2, value2},
      {StatValue_INT_Ex_1, number_bonus1},
      {StatValue_PER_Ex_1, percent_bonus1},
      {StatValue_INT_Ex_2, number_bonus2},
      {StatValue_PER_Ex_2, percent_bonus2},
  };
  for (const auto& [label, text] : texts)
    if (label) label->text = text;
}

std::string StatValueAddInfo::GetStatAddValueText() const {
  if (AddApplyValue == 0) return "";
  const int type = static_cast<int>(AddApplyStatType);
  const bool is_percentage = type > 0 && type % 2 == 0;  // in E_APPLYSTATTYPE, all even values but 0 are percentages
  return engine::Format(AddApplyValue > 0 ? "+{0}{1}" : "{0}{1}", AddApplyValue, is_percentage ? "%" : "");
}
