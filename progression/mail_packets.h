#pragma once

namespace NetworkVeltrane {

// A request type for Network().TryCloseGate<Request>(), which returns false while the same request is unanswered.
struct C2S_User_Post_Get;

void SendMailRead(int MailID);
void GetMailItem(int MailID);  // requests the items that are attached to the mail

}  // namespace NetworkVeltrane
