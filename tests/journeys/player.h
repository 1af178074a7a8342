#pragma once
#include <map>

#include "tests/journeys/program.h"

namespace tests {

// A player who operates the program. Each of the functions waits for the screen that it needs or leads to, and returns
// false if it does not appear.
class Player {
 public:
  explicit Player(const std::string& version_file_address) : program(version_file_address) {}

  Program program;

  bool Tap(const std::string& path);
  bool GetsToPrompt();  // Downloads all content if necessary, and waits for the prompt "touch to start".
  bool ChoosesGuest();  // Touches that prompt, and signs in as a new guest.
  bool GetsToLobby();
  bool GetsReady();             // Goes all the way from the first start to the lobby.
  bool ClosesFirstDayPopups();  // Closes the popups that open by themselves on the first day.
  bool ReceivesAnswers();       // Waits for the answers to all requests.
  bool ReturnsToLobby();        // Closes all popups and pages that cover the lobby, and cancels matchmaking.
  bool ClosesRewards();         // Waits for answers, and closes the screens that show rewards from them.
};

// What the client knows of the account, by description: amounts, levels, decks and choices.
using AccountValues = std::map<std::string, std::string>;
AccountValues ClientAccountValues();

}  // namespace tests
