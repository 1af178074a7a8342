#pragma once

// Kinds of battles.
enum class BattleZoneType {
  None, PVP_Friendly, PVP_Matching, PVE, Coop_Friendly, Coop_Matching, AIEventMode, RandomDeckMode, DeathMatchMode, MirrorMode,
};
