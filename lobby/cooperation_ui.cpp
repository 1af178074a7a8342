#include "lobby/cooperation_ui.h"

COMPONENT(CooperationUI, PageUI) {}
