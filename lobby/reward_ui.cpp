#include "lobby/reward_ui.h"

COMPONENT(RewardUI, PageUI) {}
