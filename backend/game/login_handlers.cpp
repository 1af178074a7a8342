// Requests to sign in, to link or delete an account, to keep the connection alive, to get the server's time, and to
// store the device's token for push notifications.
#include <fmt/format.h>

#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_account.h"
#include "backend/game/new_day.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "protocol/account_generated.h"
#include "protocol/login_generated.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum LoginResult { Failed = 1, CredentialTaken = 3 };

std::string CredentialOf(AuthType type, std::string_view token) {
  return fmt::format("{}:{}", static_cast<int>(type), token);
}

// Whether the type is Google, Apple, Facebook or Twitter.
bool IsSocial(AuthType type) { return type >= AuthType::Google; }

void RefuseSignIn(Session& session, int result = Failed) {
  session.Send<S2C_Login>({.Result = result, .SServerIP = "", .SUID = "", .SGuestID = "", .SGuestSubID = ""});
}

class Login {
 public:
  explicit Login(GameServer& server) : server_(server) {}

  // Signs in to the account that has this credential. If there is no such account, creates it first.
  void SignIn(Session& session, const std::string& credential) const {
    if (RefuseOrRedirect(session)) return;
    Shared<Account> account = server_.accounts.FindByCredential(credential);
    if (!account) account = CreateAccount(credential);
    SignInTo(session, account);
  }

  // Signs in to the guest account that has these tokens. If `token` is empty, creates a guest account, and sends its
  // new tokens to the client.
  void SignInGuest(Session& session, const std::string& token, const std::string& sub_token) const {
    if (RefuseOrRedirect(session)) return;
    if (token.empty()) {
      const std::string new_token = RandomToken(), new_sub_token = RandomToken();
      SignInTo(session, CreateAccount(GuestCredential(new_token, new_sub_token)), new_token, new_sub_token);
      return;
    }
    if (const auto account = server_.accounts.FindByCredential(GuestCredential(token, sub_token))) {
      SignInTo(session, account);
    } else {
      RefuseSignIn(session);
    }
  }

  // Signs in to the account. Any other device that uses it is signed out.
  void TakeOver(Session& session, const Shared<Account>& account) const {
    // The other device stays connected, so that S2C_User_Kick_Out reaches it.
    if (Session* other = server_.SessionOf(*account); other && other != &session) {
      other->Send<S2C_User_Kick_Out>(0);
      server_.SignOut(*other);
    }
    server_.SignOut(session);
    session.account = account;
    server_.matchmaker->OnSignIn(account->uaid);
  }

 private:
  static std::string GuestCredential(const std::string& token, const std::string& sub_token) {
    return CredentialOf(AuthType::Guest, token + ":" + sub_token);
  }

  Shared<Account> CreateAccount(const std::string& credential) const {
    const Shared<Account> account = server_.accounts.Create();
    server_.accounts.AddCredential(*account, credential);
    FillNewAccount(*account, server_.Now(), server_.settings.initial_tutorial);
    return account;
  }

  // For tests, the server can be told to refuse all sign-ins, or to redirect them to another server. In these cases,
  // sends the client the refusal or the other server's address, and returns true. Clients that have connected to one of
  // the server's extra ports can always sign in.
  bool RefuseOrRedirect(Session& session) const {
    const GameServer::Settings& settings = server_.settings;
    if (!session.is_on_first_port) return false;
    if (settings.refusal != 0) {
      RefuseSignIn(session, settings.refusal);
      return true;
    }
    if (settings.redirect_host.empty()) return false;
    session.Send<S2C_Login>({.SServerIP = settings.redirect_host,
        .NServerPort = settings.redirect_port,
        .SUID = "",
        .SGuestID = "",
        .SGuestSubID = ""});
    return true;
  }

  void SignInTo(Session& session, const Shared<Account>& account, const std::string& guest_token = "",
      const std::string& guest_sub_token = "") const {
    // The order "move" tells clients to connect again, and gives them keys for signing in. Deletes such a key for this
    // account, because another device could use it later. This would sign out the device that is signing in now.
    std::erase_if(server_.moved_players_by_key, [&](const auto& entry) { return entry.second.uaid == account->uaid; });
    TakeOver(session, account);
    session.Send<S2C_Login>({.UAID = account->uaid,
        .SServerIP = "",
        .SUID = account->uid,
        .SGuestID = guest_token,
        .SGuestSubID = guest_sub_token});
  }

  GameServer& server_;
};

// Makes the changes that are due by now, such as a new day. Called whenever a client asks for the time, which it does
// every few seconds.
void ApplyTimedChanges(GameServer& server, Session& session) {
  // The client can't show the changes during a battle, or before it has received the account.
  if (!session.has_received_account || session.in_battle_until > server.schedule.now) return;
  const std::int64_t now = server.Now();
  server.accounts.BeginChange(*session.account);
  if (DeleteExpiredMails(*session.account, now)) SendMails(session, *session.account);
  BeginSeasonForOnlinePlayer(server, session, *session.account);
  BeginDayOnline(server, session, *session.account);
  StartReservedPackIfPossible(session, *session.account, now);
  UpdateOffers(session, *session.account, now);
}

}  // namespace

void AddLoginHandlers(GameServer& server) {
  const Login login(server);

  server.OnFromAnyone<C2S_KeepAlive>([](Session& session, const C2S_KeepAlive&) { session.Send<S2C_KeepAlive>(0); });
  server.OnFromAnyone<C2S_Time_Sync>([&server](Session& session, const C2S_Time_Sync& request) {
    session.Send<S2C_Time_Sync>(0, request.Timestamp(), server.Now());
    // The player's battle waits longer for slow connections, so it must know the latency.
    if (session.account) server.matchmaker->Handle(*session.account, request);
    ApplyTimedChanges(server, session);
  });
  server.OnFromAnyone<C2S_User_Now>([&server](Session& session, const C2S_User_Now&) {
    session.Send<S2C_User_Now>(server.Now());
    ApplyTimedChanges(server, session);
  });

  server.OnFromAnyone<C2S_Login>([&server, login](Session& session, const C2S_Login& request) {
    const std::string_view id = request.AccountID();
    const std::string& password = server.options.password;
    if (id.empty() || (!password.empty() && request.Password() != password)) {
      RefuseSignIn(session);
      return;
    }
    login.SignIn(session, CredentialOf(AuthType::Dev, id));
  });
  server.OnFromAnyone<C2S_AuthLogin>([login](Session& session, const C2S_AuthLogin& request) {
    const std::string_view token = request.SAuthToken();
    if (request.EAuthType() == AuthType::Guest) {
      login.SignInGuest(session, request.SAuthToken(), request.SSubAuthToken());
      return;
    }
    if (!IsSocial(request.EAuthType()) || token.empty()) {
      RefuseSignIn(session);
      return;
    }
    login.SignIn(session, CredentialOf(request.EAuthType(), token));
  });
  server.OnFromAnyone<C2S_KeyLogin>([&server, login](Session& session, const C2S_KeyLogin& request) {
    const auto key = server.moved_players_by_key.find(request.NKey());
    const bool is_valid = key != server.moved_players_by_key.end() && key->second.uaid == request.NUAID();
    const Shared<Account> account = is_valid ? server.accounts.Find(key->second.uaid) : nullptr;
    if (account) {
      login.TakeOver(session, account);
      session.has_received_account = key->second.has_received_account;
    }
    if (is_valid) server.moved_players_by_key.erase(key);
    session.Send<S2C_KeyLogin>(account ? 0 : Failed);
  });

  server.On<C2S_PushCode_Set>(
      [](Session&, Account& account, const C2S_PushCode_Set& request) { account.push_token = request.SPushCode(); });
  server.On<C2S_Guest_Link>([&server](Session& session, Account& account, const C2S_Guest_Link& request) {
    const std::string_view token = request.SAuthToken();
    if (!IsSocial(request.EAuthType()) || token.empty()) {
      session.Send<S2C_Guest_Link>(Failed);
      return;
    }
    const std::string credential = CredentialOf(request.EAuthType(), token);
    const Shared<Account> owner = server.accounts.FindByCredential(credential);
    if (owner && owner->uaid != account.uaid) {
      session.Send<S2C_Guest_Link>(CredentialTaken);
      return;
    }
    // The guest's credential must stay valid: if the answer is lost, the device signs in with that credential again.
    if (!owner) server.accounts.AddCredential(account, credential);
    session.Send<S2C_Guest_Link>(0);
  });
  server.On<C2S_Account_Drop>([&server](Session& session, Account&, const C2S_Account_Drop&) {
    const Shared<Account> account = session.account;
    server.SignOut(session);
    server.accounts.Delete(*account);
  });
}

}  // namespace backend
