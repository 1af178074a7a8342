#include "account/naver_game_manager.h"

COMPONENT(NaverGameManager, Component) {}
