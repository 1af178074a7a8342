#include "progression/event_mode_manager.h"

COMPONENT(EventModeManager, Component) {}
