#pragma once
#include <map>

#include "tests/journeys/program.h"

namespace tests {

// A player who operates the program. Each function waits for the screens that it needs, and returns false if one of
// them does not appear.
class Player {
 public:
  explicit Player(const std::string& version_file_address) : program(version_file_address) {}

  Program program;

  bool Tap(const std::string& path);
  bool GetToStartPrompt();      // Downloads all content if necessary, and waits for the prompt "touch to start".
  bool SignInAsGuest();         // Touches the prompt "touch to start", and signs in as a new guest.
  bool WaitForLobby();          // Waits until the lobby has loaded.
  bool EnterLobbyAsNewGuest();  // Goes all the way from the first start to the lobby.
  bool CloseAutomaticPopups();  // Closes the popups that open by themselves, such as the gifts of the first day.
  bool WaitForAnswers();        // Waits for the answers to all requests.
  bool ReturnToLobby();         // Closes all popups and pages that cover the lobby, and cancels matchmaking.
  bool CloseRewards();          // Waits for the answers to all requests, and closes the screens that show rewards.
};

// What the client knows of the player's account, for example {"gold", "500"}, {"level of card 1008000", "3"}.
using AccountValues = std::map<std::string, std::string>;
AccountValues ClientAccountValues();

}  // namespace tests
