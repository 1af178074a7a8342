#pragma once
#include "core/singleton_mono.h"

// Leads a new player through the first battle and the lobby.
class TutorialAgent : public CSingletonMono<TutorialAgent> {
 public:
  void StartLobbyTutorial() {}
};
