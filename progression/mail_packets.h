#pragma once

namespace NetworkVeltrane {

struct C2S_User_Post_Get;  // for screens, which check its gate

void SendMailRead(int MailID);
void GetMailItem(int MailID);

}  // namespace NetworkVeltrane
