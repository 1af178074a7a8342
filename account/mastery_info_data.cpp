#include "account/mastery_info_data.h"

using engine::List, engine::Shared;

void MasteryDeckInfoData::AddUserMasteryInfo(int id, int level, bool is_level_up) {
  if (const auto mastery = First(infoList, &MasteryInfoData::Id, id)) *mastery = {id, level, is_level_up};
}

List<Shared<MasteryDeckInfoData>> MasteryDeckInfoData::NewPresets() {
  constexpr int PresetCount = 6, MasteryCount = 9;
  List<Shared<MasteryDeckInfoData>> presets;
  for (int deck = 0; deck < PresetCount; ++deck) {
    auto& preset = presets.emplace_back(std::make_shared<MasteryDeckInfoData>(deck));
    for (int id = 1; id <= MasteryCount; ++id) preset->infoList.push_back(std::make_shared<MasteryInfoData>(id));
  }
  return presets;
}
