#pragma once
#include <map>

#include "tests/journeys/program.h"

namespace tests {

// A player who operates the program. Each step returns false when it fails.
class Player {
 public:
  explicit Player(const std::string& version_file) : program(version_file) {}

  Program program;

  bool Tap(const std::string& path);  // Waits until the widget is shown.
  bool GetsToPrompt();                // Downloads all content, up to "touch to start".
  bool ChoosesGuest();                // From that prompt: signs in as a new guest.
  bool GetsToLobby();
  bool GetsReady();             // All steps from the first start to the lobby.
  bool ClosesFirstDayPopups();  // Closes the popups that open by themselves on the first day.
  bool ReceivesAnswers();       // Waits for the answers to all requests, however slow the server is.
  bool GoesHome();              // Closes all popups and pages that cover the lobby.
  bool ClosesRewards();         // Waits for answers, and closes the screens of rewards that they open.
};

// All that the client knows of the account, by name: amounts, levels, decks and choices.
using Holdings = std::map<std::string, std::string>;
Holdings ClientHoldings();

}  // namespace tests
