#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

void ReqLogin_ToLoginServer(const std::string& UserID);
void ReqKeyLogin_ToLoginServer(int nKey, int nUAID);
void StartSocialLogin();  // connects to the server, and then calls ReqSocialLogin
void ReqSocialLogin();    // calls RequestSocialLogin with the tokens that the client has stored
void RequestSocialLogin(AuthType eLoginAuthType, const std::string& strAuthToken, const std::string& strSubAuthToken);
void CreateGuest();
void SendGuestLink(AuthType eAuthType, const std::string& strAuthToken);
void SendPushToken(const std::string& token);
void SendRequestAccountDrop();

}  // namespace NetworkVeltrane
