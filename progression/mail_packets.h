#pragma once

namespace NetworkVeltrane {

// A request that must not be sent again before the server has answered it. So call Network().TryCloseGate with this
// type before sending it, and send it only if the result is true.
struct C2S_User_Post_Get;

void SendMailRead(int MailID);
void GetMailItem(int MailID);  // requests the items that are attached to the mail

}  // namespace NetworkVeltrane
