#pragma once
#include "protocol/enums.h"

// A quest and how far it is.
struct QuestInfoData {
  int QuestSlotID = 0, QuestID = 0;
  ::QuestState QuestState{};
  int QuestCompleteCount = 0;
};
