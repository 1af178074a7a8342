#include "lobby/lobby_class_effect.h"

COMPONENT(LobbyClassEffect, Component) { OPTIONAL(ChangeEffectObject) }

void LobbyClassEffect::OnStart() {
  if (!ChangeEffectObject) return;
  ChangeEffectObject->SetActive(ShowChangeEffect);
  if (ShowChangeEffect) ChangeEffectParticleSystem = ChangeEffectObject->GetInChildren<Particles>();
}

void LobbyClassEffect::OnFrame() {
  if (!ShowChangeEffect || !ChangeEffectObject || !ChangeEffectParticleSystem) return;
  if (ChangeEffectObject->active() && !ChangeEffectParticleSystem->playing()) ChangeEffectObject->SetActive(false);
}
