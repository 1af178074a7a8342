#pragma once
#include "ui/page_ui.h"

struct SeasonOpenData {
  bool join = false;  // the player took part in the season that ended
  int PrevClassID = 0, PrevTrophy = 0, NowClassID = 0, NowTroph = 0, SeasonID = 0;
  std::int64_t time = 0;
};

class SeasonOpenPopup : public PageUI {
 public:
  void SetSeasonOpenPopup(bool, int, int, int, int, int) {}
};
