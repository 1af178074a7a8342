#pragma once
#include "engine/engine.h"

struct PushOptionInfo;

namespace NetworkVeltrane {

// Messages about the account, which the server does not answer.
void SendServiceTermsAgree();
void SendUserTutorialUpdate(int TutorialStep);
void SendUserPushOptionInfo(const List<PushOptionInfo>& options);
void ReqSendCommand(const std::string& str);  // a command that an operator has typed
void SendLoginToken(const std::string& token);

}  // namespace NetworkVeltrane
