// Signing in, and the clock.
#include <fmt/format.h>

#include "backend/game/days.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_account.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "protocol/account_generated.h"
#include "protocol/login_generated.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

enum LoginResult { Failed = 1, GuestLinkTaken = 3 };

std::string Credential(AuthType type, std::string_view token) {
  return fmt::format("{}:{}", static_cast<int>(type), token);
}

class Login {
 public:
  explicit Login(GameServer& server) : server_(server) {}

  // A credential that is still unknown creates a new account.
  void SignIn(Session& session, const std::string& credential) const {
    if (TurnedAway(session)) return;
    Shared<Account> account = server_.accounts.FindBy(credential);
    if (!account) account = MakeAccount(credential);
    Welcome(session, account);
  }

  void SignInGuest(Session& session, const std::string& token, const std::string& sub_token) const {
    if (TurnedAway(session)) return;
    if (token.empty()) {
      const std::string new_token = RandomToken(), new_sub_token = RandomToken();
      return Welcome(session, MakeAccount(Guest(new_token, new_sub_token)), new_token, new_sub_token);
    }
    if (const auto account = server_.accounts.FindBy(Guest(token, sub_token))) return Welcome(session, account);
    session.Send<S2C_Login>(Failed, 0, "", 0, "", "", "");
  }

  void TakeOver(Session& session, const Shared<Account>& account) const {
    // The device that signs in last wins. The other one stays connected, so that it can receive the reason.
    if (Session* other = server_.SessionOf(*account); other && other != &session) {
      other->Send<S2C_User_Kick_Out>(0);
      server_.Leave(*other);
    }
    server_.Leave(session);
    session.account = account;
    server_.matchmaker->Arrive(account->uaid);
  }

 private:
  static std::string Guest(const std::string& token, const std::string& sub_token) {
    return Credential(AuthType::Guest, token + ":" + sub_token);
  }

  Shared<Account> MakeAccount(const std::string& credential) const {
    const Shared<Account> account = server_.accounts.Create();
    server_.accounts.Link(*account, credential);
    FillNewAccount(*account, server_.Now(), server_.orders.begin);
    return account;
  }

  bool TurnedAway(Session& session) const {
    const GameServer::Orders& orders = server_.orders;
    const auto& [refusal, address, port] = std::tie(orders.refusal, orders.address, orders.port);
    if (!session.on_first_port || (refusal == 0 && address.empty())) return false;
    session.Send<S2C_Login>(refusal, 0, refusal ? "" : address, refusal ? 0 : port, "", "", "");
    return true;
  }

  void Welcome(Session& session, const Shared<Account>& account, const std::string& guest_token = "",
      const std::string& guest_sub_token = "") const {
    TakeOver(session, account);
    session.Send<S2C_Login>(0, account->uaid, "", 0, account->uid, guest_token, guest_sub_token);
  }

  GameServer& server_;
};

// Called when a client that is not in battle asks for the time, as clients do every few seconds.
void TellWhatTimeBrings(GameServer& server, Session& session) {
  const std::int64_t now = server.Now();
  server.accounts.Change(*session.account);
  if (DropEndedMails(*session.account, now)) TellMails(session, *session.account);
  BeginSeason(server, session, *session.account);
  TellOfNewDay(server, session, *session.account);
  UpdatePacks(session, *session.account, now);
  UpdateOffers(session, *session.account, now);
}

}  // namespace

void AddLoginHandlers(GameServer& server) {
  const Login login(server);

  server.OnAnybodys<C2S_KeepAlive>([](Session& session, const C2S_KeepAlive&) { session.Send<S2C_KeepAlive>(0); });
  server.OnAnybodys<C2S_Time_Sync>([&server](Session& session, const C2S_Time_Sync& request) {
    session.Send<S2C_Time_Sync>(0, request.Timestamp(), server.Now());
    if (session.account) server.matchmaker->Handle(*session.account, request);
    if (session.loaded && session.in_battle_until <= server.schedule.now) TellWhatTimeBrings(server, session);
  });
  server.OnAnybodys<C2S_User_Now>(
      [&server](Session& session, const C2S_User_Now&) { session.Send<S2C_User_Now>(server.Now()); });

  server.OnAnybodys<C2S_Login>([&server, login](Session& session, const C2S_Login& request) {
    const std::string_view id = request.AccountID();
    const std::string& password = server.options.password;
    if (id.empty() || (!password.empty() && request.Password() != password))
      return session.Send<S2C_Login>(Failed, 0, "", 0, "", "", "");
    login.SignIn(session, Credential(AuthType::Dev, id));
  });
  server.OnAnybodys<C2S_AuthLogin>([login](Session& session, const C2S_AuthLogin& request) {
    const std::string_view token = request.SAuthToken();
    if (request.EAuthType() == AuthType::Guest)
      return login.SignInGuest(session, request.SAuthToken(), request.SSubAuthToken());
    if (request.EAuthType() < AuthType::Google || token.empty())
      return session.Send<S2C_Login>(Failed, 0, "", 0, "", "", "");
    login.SignIn(session, Credential(request.EAuthType(), token));
  });
  server.OnAnybodys<C2S_KeyLogin>([&server, login](Session& session, const C2S_KeyLogin& request) {
    const auto key = server.keys.find(request.NKey());
    const bool known = key != server.keys.end() && key->second == request.NUAID();
    const Shared<Account> account = known ? server.accounts.Find(key->second) : nullptr;
    if (known) server.keys.erase(key);
    if (account) {
      login.TakeOver(session, account);
      session.loaded = true;
    }
    session.Send<S2C_KeyLogin>(account ? 0 : Failed);
  });

  server.On<C2S_PushCode_Set>(
      [](Session&, Account& account, const C2S_PushCode_Set& request) { account.push_token = request.SPushCode(); });
  server.On<C2S_Guest_Link>([&server](Session& session, Account& account, const C2S_Guest_Link& request) {
    const std::string_view token = request.SAuthToken();
    if (request.EAuthType() < AuthType::Google || token.empty()) return session.Send<S2C_Guest_Link>(Failed);
    const std::string credential = Credential(request.EAuthType(), token);
    if (server.accounts.FindBy(credential)) return session.Send<S2C_Guest_Link>(GuestLinkTaken);
    account.credentials.clear();  // the device deletes the guest's tokens, too
    server.accounts.Link(account, credential);
    session.Send<S2C_Guest_Link>(0);
  });
  server.On<C2S_Account_Drop>([&server](Session& session, Account&, const C2S_Account_Drop&) {
    const Shared<Account> account = session.account;
    server.Leave(session);
    server.accounts.Drop(*account);
  });
}

}  // namespace backend
