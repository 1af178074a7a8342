#pragma once

// An effect that belongs to a character's animation.
struct CharacterEffectData {
  // Where on a character its particles fly to.
  enum class PARTICLE_TARGET_POS { None, FX_AREA_01, FX_AREA_02, FX_AREA_03, FX_AREA_04 };
};
