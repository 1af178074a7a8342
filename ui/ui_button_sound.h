#pragma once
#include "engine/engine.h"

// Plays a sound when its button is pressed.
class UIButtonSound : public Component {
 public:
  int SoundID = 0;

  void PlaySound();

  void OnCreated() override;
};
