#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

// ---- requests for signing in, linking and deleting accounts ----
void ReqLogin_ToLoginServer(const std::string& UserID);
void ReqKeyLogin_ToLoginServer(int nKey, int nUAID);
void StartSocialLogin();
void ReqSocialLogin();
void RequestSocialLogin(AuthType eLoginAuthType, const std::string& strAuthToken, const std::string& strSubAuthToken);
void CreateGuest();
void SendGuestLink(AuthType eAuthType, const std::string& strAuthToken);
void SendPushToken(const std::string& token);
void SendRequestAccountDrop();

}  // namespace NetworkVeltrane
