#pragma once
#include "engine/engine.h"

// Plays the lobby's music. Screens with their own music call EnsurePlaying when the player returns to the lobby.
class LobbyBGMSound : public Component {
 public:
  int Lobby_BGM_SoundID = 0;  // id in SOUNDDATA

  void PlayLobbyBGMSound();
  static void EnsurePlaying();  // starts the lobby's music from the beginning, unless it is still playing

  void OnCreated() override { PlayLobbyBGMSound(); }
};
