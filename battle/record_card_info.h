#pragma once

// A card of a battle record.
struct RecordCardInfo {
  int CardID = 0, CardGrade = 0, CardLevel = 0;
  void ResetData() { *this = {}; }
};
