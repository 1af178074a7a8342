#include "ui/tooltip_manager.h"

COMPONENT(TooltipManager, Component) {}
