#include "lobby/lobby_bgm_sound.h"

#include "core/sound_manager.h"

COMPONENT(LobbyBGMSound, Component) { FIELDS(Lobby_BGM_SoundID) }

void LobbyBGMSound::PlayLobbyBGMSound() {
  if (Lobby_BGM_SoundID > 0) Sounds().PlaySound(Lobby_BGM_SoundID);
}

void LobbyBGMSound::EnsurePlaying() {
  const Ref music = SceneObject::Root().GetInChildren<LobbyBGMSound>();
  if (music && !Sounds().IsLastRequestedMusic(music->Lobby_BGM_SoundID)) music->PlayLobbyBGMSound();
}
