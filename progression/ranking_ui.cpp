#include "progression/ranking_ui.h"

COMPONENT(RankingUI, PageUI) {}
