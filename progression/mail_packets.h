#pragma once

namespace NetworkVeltrane {

struct C2S_User_Post_Get;

void SendMailRead(int MailID);
// Requests the items that are attached to the mail. First call Network().TryBeginRequest<C2S_User_Post_Get>(). If the
// result is false, the previous request is unanswered or was only just answered, and the new one must not be sent.
void GetMailItem(int MailID);

}  // namespace NetworkVeltrane
