#pragma once

namespace NetworkVeltrane {

// The request that GetMailItem sends. Call NetworkManager::PassGate<C2S_User_Post_Get>() first: it returns false while
// an earlier request is unanswered.
struct C2S_User_Post_Get;

void SendMailRead(int MailID);
void GetMailItem(int MailID);  // requests the items that are attached to the mail

}  // namespace NetworkVeltrane
