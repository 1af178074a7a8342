#pragma once
#include "engine/control.h"
#include "engine/engine.h"

// Plays a sound when its button is pressed, its toggle or menu touched, or its slider let go.
class UIButtonSound : public Component, public engine::PointerTarget {
 public:
  int SoundID = 0;

  void PlaySound();
  void Join(Button& button);  // once, however often it is told

  void OnCreated() override;
  void OnRelease(const engine::PointerEvent&) override;
  void OnClick(const engine::PointerEvent&) override;

 private:
  const Action<> pressed_{this, [this] { PlaySound(); }};
};

// From now on the button does only this, and sounds as before.
void SetOnlyPress(Button& button, Action<> action);

// Plays its music when the panel opens.
class UIPanelBGMSound : public Component {
 public:
  int UIPanel_BGMSoundID = 0;

  void OnShown() override;
};

// Plays the music of the battle that begins. 0 leaves the one that plays.
class BGMSound : public Component {
 public:
  int PVP_BGM_SoundID = 0, PVE_BGM_SoundID = 0, COOP_BGM_SoundID = 0;
  int AIEVENT_BGM_SoundID = 0, RANDOMDECKEVENT_BGM_SoundID = 0, DEATHMATCHEVENT_BGM_SoundID = 0;

  void OnCreated() override;
};
