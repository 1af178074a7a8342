#pragma once

namespace NetworkVeltrane {

// Screens need this type for Network().PassGate, which keeps them from sending the request again before the answer.
struct C2S_User_Post_Get;

void SendMailRead(int MailID);
void GetMailItem(int MailID);  // requests the items that are attached to the mail

}  // namespace NetworkVeltrane
