#pragma once
#include <string>

#include "protocol/enums.h"

namespace NetworkVeltrane {

void ReqLogin_ToLoginServer(const std::string& user_id);
void ReqKeyLogin_ToLoginServer(int key, int uaid);
void StartSocialLogin();  // connects to the server, and then calls ReqSocialLogin
void ReqSocialLogin();    // calls RequestSocialLogin with the tokens that the client has stored
void RequestSocialLogin(AuthType login_auth_type, const std::string& auth_token, const std::string& sub_auth_token);
void CreateGuest();
void SendGuestLink(AuthType auth_type, const std::string& auth_token);
void SendPushToken(const std::string& token);
void SendRequestAccountDrop();

}  // namespace NetworkVeltrane
