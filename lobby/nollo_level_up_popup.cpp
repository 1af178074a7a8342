#include "lobby/nollo_level_up_popup.h"

#include "core/sound_manager.h"
#include "engine/format.h"
#include "tables/text_tables.h"
#include "ui/window_opener.h"

COMPONENT(NolloLevelUpPopup, UIPopupBase) {
  FIELDS(Level, MasteryPointText)
  CALLS(Close)
}

Ref<NolloLevelUpPopup> NolloLevelUpPopup::ShowNolloLevelUpPopup(int level, int add_mastery_point) {
  constexpr int FanfareSound = 100025;
  Sounds().PlaySound(FanfareSound);
  return OpenWindow<NolloLevelUpPopup>("NolloLevelUpPopup", level, add_mastery_point);
}

Ref<NolloLevelUpPopup> NolloLevelUpPopup::GetPopup() { return GetWindow<NolloLevelUpPopup>("NolloLevelUpPopup"); }

void NolloLevelUpPopup::SetPopup(int level, int add_mastery_point) {
  ShowLevel = level;
  Level->text = std::to_string(level);
  MasteryPointText->text = engine::Format(TBL::Text("Event_Mastery0001"), add_mastery_point);
}
