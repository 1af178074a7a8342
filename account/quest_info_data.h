#pragma once
#include "protocol/enums.h"

struct QuestInfoData {
  int QuestSlotID = 0, QuestID = 0;
  ::QuestState QuestState{};
  int QuestCompleteCount = 0;  // the progress; the quest is done when this reaches QUESTDATA::QuestCount
};
