#include "progression/gm_event_manager.h"

COMPONENT(GMEventManager, Component) {}
