#include "account/game_option.h"

#include "ui/window_opener.h"

COMPONENT(GameOption, UIPopupBase) {}

Ref<GameOption> GameOption::ShowGameOptionUI(GameOptionTab) { return ShowWindow<GameOption>("GameOption"); }
