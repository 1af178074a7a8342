#include "progression/event_mode_ui.h"

COMPONENT(EventModeUI, PageUI) {}
