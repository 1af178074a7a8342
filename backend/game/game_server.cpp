#include "backend/game/game_server.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "backend/game/game_data.h"
#include "backend/game/handlers.h"
#include "backend/game/invitations.h"
#include "backend/game/matchmaker.h"
#include "backend/game/new_account.h"
#include "backend/game/progress.h"
#include "backend/game/rankings.h"
#include "backend/game/refusals.h"
#include "backend/game/seasons.h"
#include "engine/engine.h"
#include "protocol/login_generated.h"

namespace backend {

GameServer::GameServer(const Options& options)
    : accounts(options.accounts),
      matchmaker(std::make_unique<Matchmaker>(accounts, schedule,
          [this](int uaid, const NetworkVeltrane::Packet& message) {
            const auto account = accounts.Find(uaid);
            if (Session* const session = account ? SessionOf(*account) : nullptr) session->connection.Send(message);
          })),
      options(options),
      control_(options.control_port) {
  schedule.now = Time();
  for (const auto& account : accounts.All()) {
    accounts.Change(*account);
    FollowTables(*account);
  }
  accounts.Commit();
  doors_.emplace_back(options.port);
  AddLoginHandlers(*this);
  AddAccountHandlers(*this);
  AddBattleHandlers(*this);
  AddCardPackHandlers(*this);
  AddCollectionHandlers(*this);
  AddInvitationHandlers(*this);
  AddMailHandlers(*this);
  AddMissionHandlers(*this);
  AddModeHandlers(*this);
  AddProfileHandlers(*this);
  AddQuestHandlers(*this);
  AddSeasonHandlers(*this);
  AddShopHandlers(*this);
}
GameServer::~GameServer() = default;

// As many as the system allows open files, minus those needed to write accounts.
static size_t MostConnections() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  const rlimit all{files.rlim_max, files.rlim_max};
  const rlim_t most = setrlimit(RLIMIT_NOFILE, &all) ? files.rlim_cur : all.rlim_cur;
  return most - std::min<rlim_t>(most / 2, 64);
}

void GameServer::Run() {
  const size_t most = MostConnections();
  bool full = false;  // the system can't open more connections: none is accepted for up to a second
  // Players get no answer while their account's changes are not saved.
  const auto speaks = [this](const Session& one) {
    return !one.stalled && !(one.account && accounts.unsaved().contains(one.account->uaid));
  };
  for (;;) {
    std::vector<pollfd> watched;
    const auto watch = [&](int socket, int events) { watched.push_back({socket, static_cast<short>(events), 0}); };
    for (const Listener& door : doors_) watch(door.socket(), sessions_.size() < most && !full ? POLLIN : 0);
    watch(control_.socket(), full ? 0 : POLLIN);
    // Watched before the players but handled after them, so that packets sent before an order are handled before it.
    for (const Controller& controller : controllers_)
      watch(controller.socket, POLLIN | (controller.answers.empty() ? 0 : POLLOUT));
    for (const Session& session : sessions_)
      watch(session.stalled ? -1 : session.connection.socket(),
          POLLIN | (session.connection.HasMore() && speaks(session) ? POLLOUT : 0));
    const double longest = full || !accounts.unsaved().empty() ? 1 : std::min(options.silence, 60);  // seconds
    const double wait = std::clamp(schedule.next() - Time(), 0., longest);
    if (poll(watched.data(), watched.size(), static_cast<int>(std::ceil(wait * 1000))) < 0) continue;
    while (schedule.next() <= Time()) Attempt([this] { schedule.DoNext(); });
    ahead_ += std::max(0., schedule.now - Time());  // the server's clock never goes back, even if the machine's does
    schedule.now = Time();
    if (const int last = LastSeason(Now()); last != closed_season_ && Attempt([this] { CloseSeason(accounts, Now()); }))
      closed_season_ = last;

    // New connections are added behind the watched ones, which keep their order.
    auto next = watched.begin();
    const size_t sessions = sessions_.size(), controllers = controllers_.size();
    full = false;
    const auto accept = [&](const Listener& door) {
      if (!next++->revents) return -1;
      const int socket = door.Accept();
      full |= socket < 0 && errno != EAGAIN;
      return socket;
    };
    for (const Listener& door : doors_)
      if (const int socket = accept(door); socket >= 0) sessions_.emplace_back(socket, &door == &doors_.front());
    if (const int socket = accept(control_); socket >= 0) controllers_.push_back({socket});
    const auto ordered = std::exchange(next, next + static_cast<std::ptrdiff_t>(controllers));
    auto session = sessions_.begin();
    for (size_t i = 0; i < sessions; ++i, ++session)
      if (next++->revents) Receive(*session);
    auto controller = controllers_.begin();
    for (size_t i = 0; i < controllers; ++i, ++controller)
      if (ordered[static_cast<std::ptrdiff_t>(i)].revents) Receive(*controller);

    const auto silent_since = std::chrono::steady_clock::now() - std::chrono::seconds(options.silence);
    for (Session& one : sessions_) {
      one.gone |= one.heard < silent_since;
      if (one.gone) Attempt([&] { Leave(one); });
    }
    accounts.Save();  // before players are told of the changes
    for (Session& one : sessions_)
      if (speaks(one) && !one.connection.Flush()) one.gone = true;
    if (schedule.next() > Time())
      for (Controller& one : controllers_) Answer(one);
    // A session that was found gone only now is removed in the next round, which its ready socket starts at once.
    sessions_.remove_if([](const Session& one) { return one.gone && !one.account; });
    controllers_.remove_if([](const Controller& one) { return one.socket < 0; });
  }
}

void GameServer::Receive(Session& session) {
  const bool goes_on = session.connection.Receive([&](const NetworkVeltrane::Packet& packet) {
    if (received_.size() == MostReceived) received_.erase(received_.begin(), received_.begin() + MostReceived / 2);
    received_.push_back(packet.Id());
    if (session.account) session.heard = std::chrono::steady_clock::now();
    const auto handler = handlers_.find(packet.Id());
    if (handler == handlers_.end()) return engine::Log("not handled: " + Describe(packet));
    NoteWhere(session, packet.Id());
    if (Attempt([&] { handler->second(session, packet); })) {
      if (orders.lost == packet.Id()) {
        orders.lost = 0;
        session.stalled = session.gone = true;
      }
      return;
    }
    engine::Log(
        fmt::format("{} failed, from player {}", Describe(packet), session.account ? session.account->uaid : 0));
    if (const auto refusal = RefusalOf(packet)) {
      session.connection.Send(*refusal);
      session.connection.Keep();
    }
  });
  if (!goes_on) session.gone = true;
}

// Concludes from a request whether the client is in battle, on its way back, or in the lobby. The lobby also counts as
// open after a while without requests, and once the player looks for the next battle, which would hold back the news of
// the last one again.
void GameServer::NoteWhere(Session& session, std::uint16_t request) {
  using namespace NetworkVeltrane;
  constexpr int Account = 3, Matching = 4, Battle = 5;
  constexpr double UntilLobby = 20;
  const int family = request & 0xFF;
  if (family == Battle) session.in_battle_until = std::numeric_limits<double>::infinity();
  if ((family != Account && family != Matching) || session.in_battle_until <= schedule.now) return;
  if (request == PacketId<C2S_User_Now>)
    session.in_battle_until = schedule.now + UntilLobby;
  else if (request != PacketId<C2S_Time_Sync> && request != PacketId<C2S_User_MazeMonster_Kill>)
    session.in_battle_until = 0;
}

bool GameServer::Attempt(engine::Callback<> what) {
  bool done = false;
  engine::Guarded([&] {
    what();
    FollowChanges();
    done = true;
  });
  Settle(done);
  return done;
}

void GameServer::FollowChanges() {
  for (const int uaid : accounts.changing())
    if (const auto account = accounts.Find(uaid)) {
      Session* const session = SessionOf(*account);
      if (!session || session->in_battle_until <= schedule.now) FollowGains(*account, session);
      FollowFriend(*this, *account);
    }
}

void GameServer::Settle(bool done) {
  if (done) FollowRanks(accounts, Now());
  if (done) {
    accounts.Commit();
  } else {
    accounts.RollBack();
  }
  for (Session& session : sessions_) {
    if (done) {
      session.connection.Keep();
    } else {
      session.connection.TakeBack();
    }
  }
}

Session* GameServer::SessionOf(const Account& account) {
  for (Session& session : sessions_)
    if (session.account.get() == &account) return &session;
  return nullptr;
}

void GameServer::Leave(Session& session) {
  if (session.account) matchmaker->Leave(session.account->uaid);
  session.account = nullptr;
  session.loaded = false;
}

double GameServer::Time() const {
  const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
  return stands_.value_or(now.count()) + ahead_;
}

}  // namespace backend
