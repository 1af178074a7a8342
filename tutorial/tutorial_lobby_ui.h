#pragma once
#include "ui/page_ui.h"

// Lies over the lobby: its tutorial, and the guides of screens that a player opens for the first time.
class TutorialLobbyUI : public PageUI {
 public:
  void LobbyTutorialSart();
  void StartMazeUI();
  void StartCoopUI();
  void StartEventModeUI();
};
