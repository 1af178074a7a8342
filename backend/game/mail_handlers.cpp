#include <algorithm>

#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/records.h"
#include "backend/game/rewards.h"
#include "protocol/mail_generated.h"

using namespace NetworkVeltrane;

namespace backend {

static constexpr int NoSuchMail = 1;

void AddMailHandlers(GameServer& server) {
  server.On<C2S_User_Post_Read>([](Session& session, Account& account, const C2S_User_Post_Read& request) {
    const auto mail = std::ranges::find(account.mails, request.PostID(), &Mail::id);
    const bool found = mail != account.mails.end();
    if (found) mail->is_read = true;
    session.Send<S2C_User_Post_Read>(found ? 0 : NoSuchMail, request.PostID());
  });

  // Gives the player the items of a mail, and deletes the mail.
  server.On<C2S_User_Post_Get>([&server](Session& session, Account& account, const C2S_User_Post_Get& request) {
    const auto mail = std::ranges::find(account.mails, request.PostID(), &Mail::id);
    if (mail == account.mails.end() || mail->expires_at <= server.Now()) {
      session.Send<S2C_User_Post_Get>({.Result = NoSuchMail, .PostID = request.PostID()});
      return;
    }
    const List<Item> items = mail->items;
    account.mails.erase(mail);
    const Reward reward = Give(account, items, server.Now());
    session.Send<S2C_User_Post_Get>({.PostID = request.PostID(),
        .ChangedItemInfoList = ToRecords(reward.items),
        .ChangedCardInfoList = ToRecords(reward.cards),
        .StPostGetCardPackInfoList = ToRecords(reward.packs),
        .StCountOverInfoList = ToRecords(reward.surplus)});
    SendTicketsIfRewarded(session, account, reward);
    // Clients only get the first MailBoxSize mails. Now that one was deleted, the next one must be sent.
    if (std::ssize(account.mails) >= MailBoxSize) SendMails(session, account);
  });
}

}  // namespace backend
