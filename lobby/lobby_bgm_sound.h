#pragma once
#include "engine/engine.h"

// The lobby's music. Screens with music of their own start it again when they give the lobby back.
class LobbyBGMSound : public Component {
 public:
  int Lobby_BGM_SoundID = 0;  // SOUNDDATA

  void PlayLobbyBGMSound();
  static void ComeBack();  // where another one played; else it just goes on

  void OnCreated() override { PlayLobbyBGMSound(); }
};
