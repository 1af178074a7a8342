#include "progression/season_pass_ui.h"

COMPONENT(SeasonPassUI, PageUI) {}
