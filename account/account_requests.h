#pragma once
#include "engine/engine.h"

struct PushOptionInfo;

namespace NetworkVeltrane {

// The client expects no answers to these messages.
void SendServiceTermsAgree();
void SendUserTutorialUpdate(int tutorial_bits);  // all bits of TutorialID that are set so far
void SendUserPushOptionInfo(const List<PushOptionInfo>& options);
void ReqSendCommand(const std::string& command);  // a command that an operator of the game has typed
void SendLoginToken(const std::string& token);

}  // namespace NetworkVeltrane
