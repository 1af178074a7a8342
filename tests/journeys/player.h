#pragma once
#include <map>

#include "tests/journeys/program.h"

namespace tests {

// What players do on their way to the lobby. Each step is false when it does not succeed.
class Player {
 public:
  explicit Player(const std::string& version_file) : program(version_file) {}

  Program program;

  bool Tap(const std::string& path);  // once it is there
  bool GetsToPrompt();                // with all content
  bool ChoosesGuest();                // from the prompt on, for the first time
  bool GetsToLobby();
  bool GetsReady();     // all of it, for the first time
  bool Rests();         // closes what opens by itself on the first day
  bool HearsAnswers();  // to all that was asked before, however slow the server is
  bool GoesHome();      // leaves whatever is open
  bool Settles();       // looks at all that was given, until the page stands there again
};

// What the account has of everything, by its name.
using Holdings = std::map<std::string, std::string>;
Holdings Held();

}  // namespace tests
