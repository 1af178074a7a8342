// Orders to the server, from control connections and from the command line. main.cpp describes them.
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cctype>
#include <sstream>

#include <fmt/format.h>

#include "backend/game/crowd.h"
#include "backend/game/deeds.h"
#include "backend/game/game_server.h"
#include "backend/game/handlers.h"
#include "backend/game/matchmaker.h"
#include "backend/game/news.h"
#include "backend/game/rewards.h"
#include "backend/game/shop.h"
#include "backend/program.h"
#include "engine/random.h"
#include "engine/unicode.h"
#include "protocol/account_generated.h"
#include "protocol/login_generated.h"
#include "protocol/profile_generated.h"
#include "tables/mission_tables.h"
#include "tables/mode_tables.h"
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {

void GameServer::Receive(ControlConnection& control) {
  std::array<char, 4096> bytes;
  const ssize_t count = recv(control.socket, bytes.data(), bytes.size(), 0);
  if (count <= 0) {
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    close(std::exchange(control.socket, -1));
    return;
  }
  control.unread.append(bytes.data(), static_cast<size_t>(count));
  for (size_t end; (end = control.unread.find('\n')) != std::string::npos;) {
    try {
      const std::string answer = ExecuteOrder(control.unread.substr(0, end));
      UpdateChangedAccounts();
      CommitOrRollBack(true);
      control.answers += "ok " + answer + "\n";
    } catch (const std::exception& fault) {
      control.answers += std::string("error ") + fault.what() + "\n";
      CommitOrRollBack(false);
    }
    control.unread.erase(0, end + 1);
  }
}

// Sends as much as the socket accepts now.
void GameServer::SendAnswers(ControlConnection& control) {
  std::string& answers = control.answers;
  const ssize_t sent = send(control.socket, answers.data(), answers.size(), MSG_NOSIGNAL);
  if (sent < 0 && errno != EAGAIN && errno != EINTR) answers.clear();
  if (sent > 0) answers.erase(0, static_cast<size_t>(sent));
}

static void CompleteQuests(Session& session, Account& account) {
  Deeds deeds(account);
  for (const Quest& quest : account.quests.slots)
    if (const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id))
      deeds.Count({Deed{row->QuestType}, row->QuestCount, DeedMode{row->QuestMode}, row->QuestTarget});
  for (const Packet& message : deeds.Messages()) session.connection.Send(message);
}

static void CompleteMissionStep(Session& session, Account& account) {
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(account.missions.subs.back().id);
  Deeds deeds(account);
  deeds.Count({Deed{row->MissionType}, row->MissionCount, DeedMode{row->MissionMode}, row->MissionTarget});
  for (const Packet& message : deeds.Messages()) session.connection.Send(message);
}

std::string GameServer::ExecuteOrder(const std::string& order) {
  std::istringstream words(order);
  std::string command;
  words >> command;
  const auto read_number = [&] {
    int value = 0;
    if (!(words >> value)) throw std::runtime_error(command + " needs a number");
    return value;
  };
  const auto read_item = [&](bool allows_no_item = false) {
    const int id = read_number(), count = read_number();
    const bool is_no_item = allows_no_item && count == 0;
    if (!is_no_item && !TBL::ITEMDATA_TABLE::FindById(id)) throw std::runtime_error("there is no such item");
    return Item{id, count};
  };
  const auto read_address = [&] {
    std::string text;
    words >> text;
    const size_t colon = text.find(':');
    if (colon == text.npos) throw std::runtime_error(command + " needs HOST:PORT");
    int port = 0;
    StoreIn(port, 1, MaxPort)(text.substr(colon + 1));
    return std::pair{text.substr(0, colon), port};
  };

  // Calls change(session, account) for each player who is signed in.
  const auto change_accounts = [this](auto change) {
    for (Session& session : sessions_) {
      if (!session.account) continue;
      accounts.BeginChange(*session.account);
      change(session, *session.account);
    }
  };

  if (command == "refuse") {
    settings.refusal = read_number();
  } else if (command == "redirect") {
    std::tie(settings.address, settings.port) = read_address();
  } else if (command == "stay") {
    settings.address.clear();
  } else if (command == "chance") {
    engine::Random::Seed(static_cast<std::uint64_t>(read_number()));
  } else if (command == "begin") {
    settings.initial_tutorial = read_number();
  } else if (command == "listen") {
    return std::to_string(listeners_.emplace_back(0).port());
  } else if (command == "move") {
    const auto [host, port] = read_address();
    for (Session& session : sessions_) {
      if (!session.account) continue;
      const int key = RandomNumber();
      login_keys[key] = {session.account->uaid, session.has_received_account};
      session.Send<S2C_ReLogin>(key, host, port);
      SignOut(session);  // so that further requests on this connection don't change the account
    }
  } else if (command == "kick") {
    const int reason = read_number();
    for (Session& session : sessions_)
      if (session.account) {
        session.Send<S2C_User_Kick_Out>(reason);
        SignOut(session);
      }
  } else if (command == "notice") {
    std::string text;
    std::getline(words >> std::ws, text);
    for (Session& session : sessions_)
      if (session.account) session.Send<S2C_User_GM_Notice>(GMNoticeType::Normal, 0, text, "");
  } else if (command == "cut") {
    for (Session& session : sessions_) session.is_disconnected = true;
  } else if (command == "silence") {
    const std::chrono::seconds time(read_number());
    for (Session& session : sessions_) session.last_packet_at -= time;
  } else if (command == "stall") {
    for (Session& session : sessions_) session.is_stalled = true;
  } else if (command == "lose") {
    const int main_command = read_number();
    char slash = 0;
    words >> slash;
    const int sub_command = read_number();
    settings.unanswered_packet = main_command | sub_command << 8;
  } else if (command == "resume") {
    for (Session& session : sessions_) session.is_stalled = false;
  } else if (command == "match") {
    matchmaker->MatchWithComputers();
  } else if (command == "bonus") {
    BonusEvent& bonus = matchmaker->events.bonus;
    const auto [id, max_per_player] = read_item();
    bonus = {id, max_per_player, Now(), Now() + read_number()};
    for (Session& session : sessions_)
      if (session.account) session.Send<S2C_User_GMEvent_Update>(ToRecords(*session.account, bonus));
  } else if (command == "event") {
    const int mode = read_number();
    if (!TBL::EVENTMODEDATA_TABLE::FindById(mode)) throw std::runtime_error("there is no such event");
    const std::int64_t from = Now() + read_number();
    matchmaker->events.scheduled[mode] = {from, from + read_number()};
  } else if (command == "give") {
    const Item present = read_item();
    change_accounts([&](Session& session, Account& account) { GivePresent(session, account, present, Now()); });
  } else if (command == "crowd") {
    AddCrowd(accounts, read_number(), matchmaker->events, Now());
  } else if (command == "sold") {
    const int product = read_number();
    change_accounts([&](Session& session, Account& account) {
      // The product may be the pass of a new season, which has not begun for this account yet. So the season begins
      // first, unless the player is in a battle, where the client can't show a new season.
      if (session.has_received_account && session.in_battle_until <= schedule.now)
        BeginSeasonOnline(*this, session, account);
      DeliverPurchase(session, account, product, Now());
    });
  } else if (command == "mail") {
    const Item attached = read_item(/*allows_no_item=*/true);
    std::string title;
    std::getline(words >> std::ws, title);
    const List<Item> items = attached.count > 0 ? List<Item>{attached} : List<Item>();
    change_accounts([&](Session& session, Account& account) {
      AddMail(account, title, "", items, Now());
      SendMails(session, account);
    });
  } else if (command == "coupon") {
    std::string code;
    words >> code;
    if (!std::ranges::all_of(code, [](unsigned char letter) { return std::isalnum(letter); }))
      throw std::runtime_error("a coupon's code is letters and digits, as players can type no others");
    settings.coupons[engine::ToLower(code)] = read_item();
  } else if (command == "poster") {
    settings.has_poster = true;
    for (Session& session : sessions_)
      if (session.account) SendNews(session, settings.has_poster, Now());
  } else if (command == "finish") {
    change_accounts(CompleteQuests);
  } else if (command == "step") {
    change_accounts(CompleteMissionStep);
  } else if (command == "advance") {
    clock_offset_ += read_number();
  } else if (command == "stand") {
    if (double time = 0; words >> time) {
      clock_offset_ = 0;
      clock_stopped_at_ = schedule.now = time;
    } else {
      clock_stopped_at_ = Time() - clock_offset_;  // Time() includes the offset, but clock_stopped_at_ must not
    }
  } else if (command == "received") {
    std::string packets;
    for (const std::uint16_t id : std::exchange(received_packets_, {}))
      packets += fmt::format("{}/{} ", id & 0xFF, id >> 8);
    return packets;
  } else {
    throw std::runtime_error("there is no such order: " + order);
  }
  return "";
}

}  // namespace backend
