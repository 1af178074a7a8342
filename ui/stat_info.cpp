#include "ui/stat_info.h"

#include "engine/format.h"
#include "tables/text_tables.h"

COMPONENT(StatInfo, Component) {
  OPTIONAL(StatIcon, StatName, StatValue_Origin_1, StatValue_Origin_2)
  OPTIONAL(StatValue_INT_Ex_1, StatValue_PER_Ex_1, StatValue_INT_Ex_2, StatValue_PER_Ex_2)
}

void StatInfo::SetStatData(const std::string& IconPath, const std::string& NameStringID,
    const std::string& ValueOrigin1, const std::string& ValueOrigin2, const std::string& ValueExINT1,
    const std::string& ValueExPER1, const std::string& ValueExINT2, const std::string& ValueExPER2) {
  if (StatIcon && !IconPath.empty()) StatIcon->sprite = IconPath;
  const std::pair<Ref<Label>, std::string> texts[] = {
      {StatName, TBL::Text(NameStringID)},
      {StatValue_Origin_1, ValueOrigin1},
      {StatValue_Origin_2, ValueOrigin2},
      {StatValue_INT_Ex_1, ValueExINT1},
      {StatValue_PER_Ex_1, ValueExPER1},
      {StatValue_INT_Ex_2, ValueExINT2},
      {StatValue_PER_Ex_2, ValueExPER2},
  };
  for (const auto& [label, text] : texts)
    if (label) label->text = text;
}

std::string StatValueAddInfo::GetStatAddValueText() const {
  if (AddApplyValue == 0) return "";
  const int type = static_cast<int>(AddApplyStatType);
  const bool percent = type > 0 && type % 2 == 0;
  return engine::Format(AddApplyValue > 0 ? "+{0}{1}" : "{0}{1}", AddApplyValue, percent ? "%" : "");
}
