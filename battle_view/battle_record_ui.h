#pragma once
#include "ui/page_ui.h"

struct BattleRecordInfoData;

class BattleRecordUI : public PageUI {
 public:
  void SetBattleRecord(const List<Shared<BattleRecordInfoData>>&) {}
};
