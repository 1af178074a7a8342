#pragma once

namespace NetworkVeltrane {

void SendMailRead(int MailID);
void GetMailItem(int MailID);  // takes the items that are attached to the mail

}  // namespace NetworkVeltrane
