#include "lobby/lobby_bgm_sound.h"

#include "core/sound_manager.h"
#include "ui/ui_button_sound.h"

COMPONENT(LobbyBGMSound, Component) { FIELDS(Lobby_BGM_SoundID) }

void LobbyBGMSound::PlayLobbyBGMSound() {
  if (Lobby_BGM_SoundID > 0) Sounds().PlaySound(Lobby_BGM_SoundID);
}

void LobbyBGMSound::ComeBackFrom(const SceneObject& screen) {
  const Ref own = screen.Get<UIPanelBGMSound>();
  if (!own || own->UIPanel_BGMSoundID == 0) return;
  if (const Ref lobby = SceneObject::Root().GetInChildren<LobbyBGMSound>()) lobby->PlayLobbyBGMSound();
}
