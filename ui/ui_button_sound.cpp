#include "ui/ui_button_sound.h"

#include "core/sound_manager.h"
#include "engine/widgets.h"

COMPONENT(UIButtonSound, Component) { FIELDS(SoundID) }

void UIButtonSound::OnCreated() {
  if (auto* button = object().Get<Button>()) button->Pressed.Add({this, [this] { PlaySound(); }});
}

void UIButtonSound::PlaySound() {
  if (SoundID != 0) SoundManager::Instance().PlaySound(SoundID);
}
