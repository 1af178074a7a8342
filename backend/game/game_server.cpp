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

// Returns how many connections can be open at once. Each one counts as an open file, so this first raises the limit of
// open files.
static size_t RaiseMaxConnections() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  const rlimit highest{files.rlim_max, files.rlim_max};
  const bool is_raised = setrlimit(RLIMIT_NOFILE, &highest) == 0;
  const rlim_t max_files = is_raised ? highest.rlim_cur : files.rlim_cur;
  return max_files - std::min<rlim_t>(max_files / 2, 64);  // leaves some files for storing accounts
}

GameServer::GameServer(const Options& options)
    : accounts(options.accounts),
      matchmaker(std::make_unique<Matchmaker>(accounts, schedule,
          [this](int uaid, const NetworkVeltrane::Packet& message) {
            const auto account = accounts.Find(uaid);
            if (Session* const session = account ? SessionOf(*account) : nullptr) session->connection.Send(message);
          })),
      options(options),
      control_listener_(options.control_port),
      max_sessions_(RaiseMaxConnections()) {
  schedule.now = Time();
  for (const auto& account : accounts.All()) {
    accounts.BeginChange(*account);
    AdaptToTables(*account);
  }
  accounts.Commit();
  listeners_.emplace_back(options.port);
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

void GameServer::Run() {
  RunTransaction([] {});  // commits the accounts that orders on the command line have created
  for (;;) {
    if (!WaitForSockets()) continue;
    RunScheduledTasks();
    const size_t old_session_count = sessions_.size();
    AcceptConnections();
    // Orders are commands that developers and tests send through control connections. They wait until the server has
    // read everything that players have sent. So an order is never executed before a packet that was sent earlier.
    const bool players_are_quiet =
        sessions_.size() == old_session_count && std::ranges::none_of(sessions_, &Session::is_ready);
    for (Session& session : sessions_)
      if (session.is_ready) Receive(session);
    for (ControlConnection& control : control_connections_)
      if (control.is_ready && players_are_quiet) Receive(control);
    SignOutLostPlayers();
    accounts.Save();  // before SendToPlayers, which sends nothing to players whose accounts are not saved
    SendToPlayers();
    AnswerOrders();
  }
}

// Waits until a socket is ready or a scheduled task is due, but a minute at most. Sets the `is_ready` of all listeners,
// sessions and control connections. Returns false if the wait was interrupted.
bool GameServer::WaitForSockets() {
  std::vector<pollfd> sockets;
  std::vector<bool*> ready_flags;  // for each socket, the `is_ready` of its owner
  const size_t count = listeners_.size() + 1 + control_connections_.size() + sessions_.size();
  sockets.reserve(count);
  ready_flags.reserve(count);
  const auto watch = [&](auto& owner, int socket, int events) {
    sockets.push_back({socket, static_cast<short>(events), 0});
    ready_flags.push_back(&owner.is_ready);
  };
  const bool accepts_players = can_accept_ && sessions_.size() < max_sessions_;
  for (PolledListener& listener : listeners_) watch(listener, listener.socket(), accepts_players ? POLLIN : 0);
  watch(control_listener_, control_listener_.socket(), can_accept_ ? POLLIN : 0);
  // The players' sockets must come last, because poll checks the sockets in this order. So if poll finds an order on a
  // control connection, it also finds all packets that players sent before this order. Run relies on this.
  for (ControlConnection& control : control_connections_)
    watch(control, control.socket, POLLIN | (control.answers.empty() ? 0 : POLLOUT));
  for (Session& session : sessions_)  // the server must not read from stalled sessions; poll ignores the socket -1
    watch(session, session.is_stalled ? -1 : session.connection.socket(),
        POLLIN | (session.connection.HasUnsent() && MaySend(session) ? POLLOUT : 0));

  const bool retries_soon = !can_accept_ || !accounts.unsaved().empty();
  const double max_wait = retries_soon ? 1 : std::min(options.idle_timeout, 60);  // seconds
  const double wait = std::clamp(schedule.next_time() - Time(), 0., max_wait);
  if (poll(sockets.data(), sockets.size(), static_cast<int>(std::ceil(wait * 1000))) < 0) return false;
  for (size_t i = 0; i < sockets.size(); ++i) *ready_flags[i] = sockets[i].revents != 0;
  return true;
}

void GameServer::RunScheduledTasks() {
  while (schedule.next_time() <= Time()) RunTransaction([this] { schedule.RunNext(); });
  // If the machine's clock was set back, `clock_offset_` makes up for it, so that the server's clock never goes back.
  clock_offset_ += std::max(0., schedule.now - Time());
  schedule.now = Time();
  const int ended_season = LastEndedSeason(Now());
  if (ended_season != closed_season_ && RunTransaction([this] { CloseSeason(accounts, Now()); }))
    closed_season_ = ended_season;
}

// Accepts one new connection at each port.
void GameServer::AcceptConnections() {
  can_accept_ = true;
  const auto accept = [this](const PolledListener& listener) {
    if (!listener.is_ready) return -1;
    const int socket = listener.Accept();
    if (socket < 0 && errno != EAGAIN) can_accept_ = false;
    return socket;
  };
  for (const PolledListener& listener : listeners_) {
    const bool is_on_first_port = &listener == &listeners_.front();
    if (const int socket = accept(listener); socket >= 0) sessions_.emplace_back(socket, is_on_first_port);
  }
  if (const int socket = accept(control_listener_); socket >= 0) control_connections_.push_back({.socket = socket});
}

void GameServer::SignOutLostPlayers() {
  const auto oldest_allowed = std::chrono::steady_clock::now() - std::chrono::seconds(options.idle_timeout);
  for (Session& session : sessions_) {
    session.is_disconnected |= session.last_packet_at < oldest_allowed;
    if (session.is_disconnected) RunTransaction([&] { SignOut(session); });
  }
}

// Whether messages may be sent to the client now. They are held back while the session is stalled, or while changes of
// the player's account are not saved.
bool GameServer::MaySend(const Session& session) const {
  return !session.is_stalled && !(session.account && accounts.unsaved().contains(session.account->uaid));
}

void GameServer::SendToPlayers() {
  for (Session& session : sessions_)
    if (MaySend(session) && !session.connection.Flush()) session.is_disconnected = true;
  // Sessions with an account stay until SignOutLostPlayers has signed the player out.
  sessions_.remove_if([](const Session& session) { return session.is_disconnected && !session.account; });
}

void GameServer::AnswerOrders() {
  // The order "advance" moves the clock forward, so that scheduled tasks can become due. Answers are sent only after
  // these tasks have run.
  const bool all_is_done = schedule.next_time() > Time();
  for (ControlConnection& control : control_connections_)
    if (all_is_done) SendAnswers(control);
  control_connections_.remove_if([](const ControlConnection& control) { return control.socket < 0; });
}

void GameServer::Receive(Session& session) {
  const bool is_connected = session.connection.Receive([&](const NetworkVeltrane::Packet& packet) {
    if (received_packets_.size() == MaxRecordedPackets)
      received_packets_.erase(received_packets_.begin(), received_packets_.begin() + MaxRecordedPackets / 2);
    received_packets_.push_back(packet.Id());
    if (session.account) session.last_packet_at = std::chrono::steady_clock::now();
    HandlePacket(session, packet);
  });
  if (!is_connected) session.is_disconnected = true;
}

void GameServer::HandlePacket(Session& session, const NetworkVeltrane::Packet& packet) {
  const auto handler = handlers_.find(packet.Id());
  if (handler == handlers_.end()) {
    engine::Log("not handled: " + Describe(packet));
    return;
  }
  UpdateInBattle(session, packet.Id());
  const bool succeeded = RunTransaction([&] { handler->second(session, packet); });
  if (!succeeded) {
    engine::Log(
        fmt::format("{} failed, from player {}", Describe(packet), session.account ? session.account->uaid : 0));
    if (const auto refusal = RefusalForFailedRequest(packet)) {
      session.connection.Send(*refusal);
      session.connection.Commit();
    }
  } else if (settings.unanswered_packet == packet.Id()) {
    settings.unanswered_packet = 0;
    // Simulates a connection that breaks before the answer arrives. The server sends nothing to a stalled session.
    session.is_stalled = session.is_disconnected = true;
  }
}

// Concludes from a request whether the client is in a battle or in the lobby. Clients send most requests about battles
// only during a battle, and most requests about the account or about matchmaking only in the lobby.
void GameServer::UpdateInBattle(Session& session, std::uint16_t request) {
  using namespace NetworkVeltrane;
  constexpr int Account = 3, Matching = 4, Battle = 5;  // main commands, which are the low bytes of packet ids
  constexpr double SecondsToLobby = 20;
  // Clients send these two in battles and in the lobby.
  if (request == PacketId<C2S_Time_Sync> || request == PacketId<C2S_User_MazeMonster_Kill>) return;
  const int main_command = request & 0xFF;
  if (main_command == Battle) {
    // If a battle is over, the server refuses requests to enter it, and the client stays in the lobby.
    const bool can_enter = session.account && matchmaker->UnfinishedBattleId(session.account->uaid) != 0;
    const bool stays_in_lobby =
        request == PacketId<C2S_Battle_Zone_Create> || (request == PacketId<C2S_Battle_Zone_Enter> && !can_enter);
    if (!stays_in_lobby) session.in_battle_until = std::numeric_limits<double>::infinity();
    return;
  }
  const bool was_in_battle = session.in_battle_until > schedule.now;
  const bool is_from_lobby = main_command == Account || main_command == Matching;
  if (!was_in_battle || !is_from_lobby) return;
  // After a battle, clients send C2S_User_Now twice: before they load the lobby, and again in the lobby. After the
  // first of these requests, the client has SecondsToLobby to load the lobby. Its next request from the lobby shows
  // that the lobby is loaded.
  const bool is_loading_lobby = request == PacketId<C2S_User_Now> && std::isinf(session.in_battle_until);
  session.in_battle_until = is_loading_lobby ? schedule.now + SecondsToLobby : 0;
}

bool GameServer::RunTransaction(engine::Callback<> action) {
  bool succeeded = false;
  engine::Guarded([&] {
    action();
    UpdateChangedAccounts();
    succeeded = true;
  });
  CommitOrRollBack(succeeded);
  return succeeded;
}

void GameServer::UpdateChangedAccounts() {
  for (const int uaid : accounts.changing())
    if (const auto account = accounts.Find(uaid)) {
      Session* const session = SessionOf(*account);
      if (!session || session->in_battle_until <= schedule.now) UpdateProgress(*account, session);
      UpdateInviter(*this, *account);
    }
}

void GameServer::CommitOrRollBack(bool commit) {
  if (commit) {
    UpdateStandings(accounts, Now());
    accounts.Commit();
  } else {
    accounts.RollBack();
  }
  for (Session& session : sessions_) {
    if (commit) {
      session.connection.Commit();
    } else {
      session.connection.RollBack();
    }
  }
}

Session* GameServer::SessionOf(const Account& account) {
  for (Session& session : sessions_)
    if (session.account.get() == &account) return &session;
  return nullptr;
}

void GameServer::SignOut(Session& session) {
  if (session.account) matchmaker->Leave(session.account->uaid);
  session.account = nullptr;
  session.has_received_account = false;
}

double GameServer::Time() const {
  const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
  return clock_stopped_at_.value_or(now.count()) + clock_offset_;
}

}  // namespace backend
