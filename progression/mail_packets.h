#pragma once

namespace NetworkVeltrane {

struct C2S_User_Post_Get;  // callers pass this type to Network().PassGate

void SendMailRead(int MailID);
void GetMailItem(int MailID);

}  // namespace NetworkVeltrane
