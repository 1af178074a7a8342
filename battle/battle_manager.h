#pragma once
#include <map>

#include "engine/engine.h"

// Runs a battle. It belongs to the battle's scene.
class BattleManager : public Component {
 public:
  int MyAvatarID = 0, UserAvatarID = 0;

  // Names of pooled effects.
  std::string SoulPointEffectName, SoulPointHitEffectName, SoulAttackEffectName, SoulAttackHitEffectName,
      BattleRoundSoulAttackEffectName;
  std::string CardReloadEffectName, ChainLightningProjectTileEffectName;
  std::string MyAvatarSoulChargeEffectName, EnemyAvatarSoulChargeEffectName, MyAvatarFullSoulChargeEffectName,
      EnemyAvatarFullSoulChargeEffectName;
  std::map<int, std::string> m_SupportEffectName, m_UtilEffectName;  // by card id

  static BattleManager& Instance();  // the scene's, or one made there

 private:
  static inline Ref<BattleManager> instance;
};

// Fills the pools with one of each thing that the battle will need, while the loading screen is up.
void PreloadBattle();
