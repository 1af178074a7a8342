#pragma once

namespace NetworkVeltrane {

// The type of a request. Screens need it for PassGate, so that players can't send the request again before the answer.
struct C2S_User_Post_Get;

void SendMailRead(int MailID);
void GetMailItem(int MailID);  // requests the items that are attached to the mail

}  // namespace NetworkVeltrane
