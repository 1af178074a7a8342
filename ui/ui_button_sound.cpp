#include "ui/ui_button_sound.h"

#include "core/sound_manager.h"
#include "engine/widgets.h"
#include "net/network_manager.h"

COMPONENT(UIButtonSound, Component) { FIELDS(SoundID) }
COMPONENT(UIPanelBGMSound, Component) { FIELDS(UIPanel_BGMSoundID) }
COMPONENT(BGMSound, Component) {
  FIELDS(PVP_BGM_SoundID, PVE_BGM_SoundID, COOP_BGM_SoundID, AIEVENT_BGM_SoundID)
  FIELDS(RANDOMDECKEVENT_BGM_SoundID, DEATHMATCHEVENT_BGM_SoundID)
}

static void Play(int id) {
  if (id != 0) Sounds().PlaySound(id);
}

void UIButtonSound::OnCreated() {
  if (const Ref button = object().Get<Button>()) PlayOnClick(*button);
}

void UIButtonSound::OnRelease(const engine::PointerEvent&) {
  if (object().Get<Slider>()) PlaySound();
}

// Plays the sound of toggles and menus when they are clicked. They stay silent when the program changes their value.
// PlayOnClick plays the sound of buttons, and OnRelease plays the sound of sliders.
void UIButtonSound::OnClick(const engine::PointerEvent&) {
  const Ref widget = object().Get<engine::Control>();
  if (widget && widget->interactable && !object().Get<Button>() && !object().Get<Slider>()) PlaySound();
}

void UIButtonSound::PlayOnClick(Button& button) {
  button.Clicked.Remove(on_clicked_);
  button.Clicked.Add(on_clicked_);
}

void ReplaceClickAction(Button& button, Action<> action) {
  button.RemoveListeners();
  button.Clicked.Add(std::move(action));
  if (const Ref sound = button.object().Get<UIButtonSound>()) sound->PlayOnClick(button);
}

void UIButtonSound::PlaySound() { Play(SoundID); }
void UIPanelBGMSound::OnShown() { Play(UIPanel_BGMSoundID); }

void BGMSound::OnCreated() {
  switch (Network().BattleZoneType) {
    case BattleZoneType::PVP_Friendly:
    case BattleZoneType::PVP_Matching: Play(PVP_BGM_SoundID); break;
    case BattleZoneType::PVE: Play(PVE_BGM_SoundID); break;
    case BattleZoneType::Coop_Friendly:
    case BattleZoneType::Coop_Matching: Play(COOP_BGM_SoundID); break;
    case BattleZoneType::AIEventMode: Play(AIEVENT_BGM_SoundID); break;
    case BattleZoneType::RandomDeckMode:
    case BattleZoneType::MirrorMode: Play(RANDOMDECKEVENT_BGM_SoundID); break;
    case BattleZoneType::DeathMatchMode: Play(DEATHMATCHEVENT_BGM_SoundID); break;
    case BattleZoneType::None: break;
  }
}
