#pragma once

namespace NetworkVeltrane {

void SendMailRead(int mail_id);
void GetMailItem(int mail_id);  // takes the items that are attached to the mail

}  // namespace NetworkVeltrane
