#include "progression/season_open_popup.h"

COMPONENT(SeasonOpenPopup, PageUI) {}
