// The mail box.
#include "net/packet_handler.h"
#include "net/request.h"
#include "protocol/mail_generated.h"

namespace NetworkVeltrane {

// ---- requests ----------------------------------------------------------------------------

void NetworkManager::SendMailRead(int MailID) { Send<C2S_User_Post_Read>(MailID); }
void NetworkManager::GetMailItem(int MailID) { Send<C2S_User_Post_Get>(MailID); }

// ---- answers -----------------------------------------------------------------------------

void PacketHandler::AddMailHandlers() {}

}  // namespace NetworkVeltrane
