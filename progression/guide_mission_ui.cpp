#include "progression/guide_mission_ui.h"

COMPONENT(GuideMissionUI, PageUI) {}
