#pragma once
#include "engine/engine.h"

struct PushOptionInfo;

namespace NetworkVeltrane {

// What the account tells the server. Nothing is answered.
void SendServiceTermsAgree();
void SendUserTutorialUpdate(int TutorialStep);
void SendUserPushOptionInfo(const List<PushOptionInfo>& options);
void ReqSendCommand(const std::string& str);
void SendLoginToken(const std::string& token);

}  // namespace NetworkVeltrane
