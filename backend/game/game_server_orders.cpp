// Executes orders, which come from control connections and from the command line. The help text in main.cpp describes
// all orders.
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cctype>
#include <sstream>

#include <fmt/format.h>

#include "backend/game/deeds.h"
#include "backend/game/fake_accounts.h"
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
      CommitOrRollBack(/*commit=*/true);
      control.answers += "ok " + answer + "\n";
    } catch (const std::exception& fault) {
      control.answers += std::string("error ") + fault.what() + "\n";
      CommitOrRollBack(/*commit=*/false);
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

namespace {

// Reads an order word by word.
class OrderReader {
 public:
  explicit OrderReader(const std::string& order) : words_(order), command_(ReadWord()) {}

  const std::string& command() const { return command_; }  // the first word

  std::string ReadWord() {
    std::string word;
    words_ >> word;
    return word;
  }
  std::string ReadRest() {
    std::string text;
    std::getline(words_ >> std::ws, text);
    return text;
  }
  int ReadNumber() {
    int value = 0;
    if (!(words_ >> value)) throw std::runtime_error(command_ + " needs a number");
    return value;
  }
  std::optional<double> ReadOptionalTime() {
    double time = 0;
    return words_ >> time ? std::optional(time) : std::nullopt;
  }
  Item ReadItem(bool allows_no_item = false) {
    const int id = ReadNumber(), count = ReadNumber();
    const bool is_no_item = allows_no_item && count == 0;
    if (!is_no_item && !TBL::ITEMDATA_TABLE::FindById(id)) throw std::runtime_error("there is no such item");
    return {id, count};
  }
  std::pair<std::string, int> ReadAddress() {
    const std::string text = ReadWord();
    const size_t colon = text.find(':');
    if (colon == text.npos) throw std::runtime_error(command_ + " needs HOST:PORT");
    int port = 0;
    StoreIn(port, 1, MaxPort)(text.substr(colon + 1));
    return {text.substr(0, colon), port};
  }
  int ReadPacketId() {  // written as main command and subcommand, such as 3/7
    const int main_command = ReadNumber();
    char slash = 0;
    words_ >> slash;
    return main_command | ReadNumber() << 8;
  }

 private:
  std::istringstream words_;
  std::string command_;
};

void MoveClientToAddress(GameServer& server, Session& session, const std::string& host, int port) {
  const int key = RandomNumber();
  server.moved_players_by_key[key] = {session.account->uaid, session.has_received_account};
  session.Send<S2C_ReLogin>(key, host, port);
  server.SignOut(session);  // so that further requests on this connection don't change the account
}

void SellProduct(GameServer& server, Session& session, Account& account, int product) {
  // The product may be the pass of a new season that has not begun for this account yet. So the season begins first.
  // This is not possible while the client is in a battle or still loading the account. In that case, the player gets
  // the pass later, when the season begins.
  if (session.has_received_account && session.in_battle_until <= server.schedule.now)
    BeginSeasonForOnlinePlayer(server, session, account);
  DeliverPurchase(session, account, product, server.Now());
}

void CompleteQuests(Session& session, Account& account) {
  DeedCounter deeds(account);
  for (const Quest& quest : account.quests.slots)
    if (const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id))
      deeds.Count({Deed{row->QuestType}, row->QuestCount, DeedMode{row->QuestMode}, row->QuestTarget});
  for (const Packet& message : deeds.Messages()) session.connection.Send(message);
}

void CompleteMissionStep(Session& session, Account& account) {
  const auto row = TBL::SUBMISSIONDATA_TABLE::FindById(account.guide_mission.subs.back().id);
  DeedCounter deeds(account);
  deeds.Count({Deed{row->MissionType}, row->MissionCount, DeedMode{row->MissionMode}, row->MissionTarget});
  for (const Packet& message : deeds.Messages()) session.connection.Send(message);
}

}  // namespace

// The orders are in the same sequence as in the help text in main.cpp.
std::string GameServer::ExecuteOrder(const std::string& order) {
  OrderReader reader(order);
  const std::string& command = reader.command();
  const auto for_each_player = [this](auto action) {
    for (Session& session : sessions_)
      if (session.account) action(session, *session.account);
  };
  const auto change_accounts = [&](auto change) {
    for_each_player([&](Session& session, Account& account) {
      accounts.BeginChange(account);
      change(session, account);
    });
  };

  if (command == "refuse") {
    settings.refusal = reader.ReadNumber();
  } else if (command == "redirect") {
    std::tie(settings.redirect_host, settings.redirect_port) = reader.ReadAddress();
  } else if (command == "stay") {
    settings.redirect_host.clear();
  } else if (command == "listen") {
    return std::to_string(listeners_.emplace_back(0).port());
  } else if (command == "begin") {
    settings.initial_tutorial = reader.ReadNumber();
  } else if (command == "move") {
    const auto [host, port] = reader.ReadAddress();
    for_each_player([&](Session& session, Account&) { MoveClientToAddress(*this, session, host, port); });
  } else if (command == "kick") {
    const int reason = reader.ReadNumber();
    for_each_player([&](Session& session, Account&) {
      session.Send<S2C_User_Kick_Out>(reason);
      SignOut(session);
    });
  } else if (command == "cut") {
    for (Session& session : sessions_) session.is_disconnected = true;
  } else if (command == "silence") {
    const std::chrono::seconds time(reader.ReadNumber());
    for (Session& session : sessions_) session.last_packet_at -= time;
  } else if (command == "stall" || command == "resume") {
    for (Session& session : sessions_) session.is_stalled = command == "stall";
  } else if (command == "lose") {
    settings.unanswered_packet = reader.ReadPacketId();
  } else if (command == "received") {
    std::string packets;
    for (const std::uint16_t id : std::exchange(received_packets_, {}))
      packets += fmt::format("{}/{} ", id & 0xFF, id >> 8);
    return packets;
  } else if (command == "give") {
    const Item present = reader.ReadItem();
    change_accounts([&](Session& session, Account& account) { GivePresent(session, account, present, Now()); });
  } else if (command == "mail") {
    const Item attached = reader.ReadItem(/*allows_no_item=*/true);
    const std::string title = reader.ReadRest();
    const List<Item> items = attached.count > 0 ? List<Item>{attached} : List<Item>();
    change_accounts([&](Session& session, Account& account) {
      AddMail(account, title, "", items, Now());
      SendMails(session, account);
    });
  } else if (command == "notice") {
    const std::string text = reader.ReadRest();
    for_each_player(
        [&](Session& session, Account&) { session.Send<S2C_User_GM_Notice>(GMNoticeType::Normal, 0, text, ""); });
  } else if (command == "poster") {
    settings.has_poster = true;
    for_each_player([&](Session& session, Account&) { SendNews(session, settings.has_poster, Now()); });
  } else if (command == "sold") {
    const int product = reader.ReadNumber();
    change_accounts([&](Session& session, Account& account) { SellProduct(*this, session, account, product); });
  } else if (command == "finish") {
    change_accounts(CompleteQuests);
  } else if (command == "step") {
    change_accounts(CompleteMissionStep);
  } else if (command == "match") {
    matchmaker->MatchWithComputers();
  } else if (command == "bonus") {
    const auto [id, max_per_player] = reader.ReadItem();
    BonusEvent& bonus = matchmaker->events.bonus;
    bonus = {id, max_per_player, Now(), Now() + reader.ReadNumber()};
    for_each_player(
        [&](Session& session, Account& account) { session.Send<S2C_User_GMEvent_Update>(ToRecords(account, bonus)); });
  } else if (command == "event") {
    const int mode = reader.ReadNumber();
    if (!TBL::EVENTMODEDATA_TABLE::FindById(mode)) throw std::runtime_error("there is no such event");
    const std::int64_t from = Now() + reader.ReadNumber();
    matchmaker->events.times_set_by_testers[mode] = {from, from + reader.ReadNumber()};
  } else if (command == "coupon") {
    const std::string code = reader.ReadWord();
    if (!std::ranges::all_of(code, [](unsigned char letter) { return std::isalnum(letter); }))
      throw std::runtime_error("a coupon's code is letters and digits, as players can type no others");
    settings.coupons[engine::ToLower(code)] = reader.ReadItem();
  } else if (command == "crowd") {
    AddFakeAccounts(accounts, reader.ReadNumber(), matchmaker->events, Now());
  } else if (command == "chance") {
    engine::Random::Seed(static_cast<std::uint64_t>(reader.ReadNumber()));
  } else if (command == "advance") {
    clock_offset_ += reader.ReadNumber();
  } else if (command == "stand") {
    if (const std::optional<double> time = reader.ReadOptionalTime()) {
      clock_offset_ = 0;
      clock_stopped_at_ = schedule.now = *time;
    } else {
      clock_stopped_at_ = Time() - clock_offset_;  // Time() adds the offset to this value
    }
  } else {
    throw std::runtime_error("there is no such order: " + order);
  }
  return "";
}

}  // namespace backend
