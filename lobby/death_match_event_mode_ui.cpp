#include "lobby/death_match_event_mode_ui.h"

COMPONENT(DeathMatchEventModeUI, PageUI) {}
