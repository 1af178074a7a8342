#pragma once
#include "engine/engine.h"

struct PushOptionInfo;

namespace NetworkVeltrane {

// The client expects no answers to these messages.
void SendServiceTermsAgree();
void SendUserTutorialUpdate(int tutorial_bits);  // one bit (see TutorialID) for each step that the player has done
void SendUserPushOptionInfo(const List<PushOptionInfo>& options);
void ReqSendCommand(const std::string& command);  // a command that a developer or operator has typed
void SendLoginToken(const std::string& token);    // sends the command "TOKEN : " with the token

}  // namespace NetworkVeltrane
