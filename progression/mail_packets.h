#pragma once

namespace NetworkVeltrane {

struct C2S_User_Post_Get;

void SendMailRead(int MailID);
// Requests the items that are attached to the mail. Call this only if Network().TryBeginRequest<C2S_User_Post_Get>()
// returns true. If it returns false, it is too early for another request.
void GetMailItem(int MailID);

}  // namespace NetworkVeltrane
