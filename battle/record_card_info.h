#pragma once

// A card in the record of a battle.
struct RecordCardInfo {
  int CardID = 0, CardGrade = 0, CardLevel = 0;
  void ResetData() { *this = {}; }
};
