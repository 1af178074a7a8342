#include "progression/monster_tooltip.h"

#include "core/coroutine_ex.h"
#include "engine/input.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"

COMPONENT(MonsterTooltip, Tooltip) { FIELDS(monsterName, monsterDec) }
COMPONENT(MonsterIcon, Component) {
  OPTIONAL(monsterImage, emptyObj, TestImage)
  CALLS(Enter)
}

// Shows the tooltip in the next frame, with its lower left corner at `position`. Ignores `pivot`.
void MonsterTooltip::SetToolTip(int id, Vector3 position, SpriteAlignment /*pivot*/) {
  if (const auto monster = TBL::MONSTERDATA_TABLE::FindById(id)) {
    monsterName->text = TBL::Text(monster->MonsterName);
    monsterDec->text = TBL::Text(monster->MonsterInfo);
  }
  CoroutineEx::StartNextUpdateCallback({this, [this, position] {
    SetPos(position);
    SetObjectActive(true);
  }});
}

void MonsterIcon::OnFrame() {
  if (engine::Input::PressedThisFrame()) isToolTip = false;
}
