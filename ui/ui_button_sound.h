#pragma once
#include "engine/control.h"
#include "engine/engine.h"

// Plays a sound when the player uses the button, toggle, menu or slider of the same object.
class UIButtonSound : public Component, public engine::PointerTarget {
 public:
  int SoundID = 0;

  void PlaySound();
  // Adds the sound to the button's actions. Call this again if the button's actions were removed.
  void PlayOnClick(Button& button);

  void OnCreated() override;
  void OnRelease(const engine::PointerEvent&) override;
  void OnClick(const engine::PointerEvent&) override;

 private:
  const Action<> on_clicked_{this, [this] { PlaySound(); }};
};

// Replaces everything that the button does when pressed, except for its sound.
void ReplaceClickAction(Button& button, Action<> action);

// Starts music when its object is shown.
class UIPanelBGMSound : public Component {
 public:
  int UIPanel_BGMSoundID = 0;

  void OnShown() override;
};

// Starts the music for the kind of battle that begins. If this kind has the sound id 0, the current music goes on.
class BGMSound : public Component {
 public:
  int PVP_BGM_SoundID = 0, PVE_BGM_SoundID = 0, COOP_BGM_SoundID = 0;
  int AIEVENT_BGM_SoundID = 0, RANDOMDECKEVENT_BGM_SoundID = 0, DEATHMATCHEVENT_BGM_SoundID = 0;

  void OnCreated() override;
};
