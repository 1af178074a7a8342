#include "battle_view/battle_record_ui.h"

COMPONENT(BattleRecordUI, PageUI) {}
