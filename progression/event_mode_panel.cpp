#include "progression/event_mode_panel.h"

COMPONENT(EventModePanel, Component) {}
