// Orders to the server, from the control channel and the command line.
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
#include "tables/quest_tables.h"

using namespace NetworkVeltrane;

namespace backend {

void GameServer::Receive(Controller& controller) {
  std::array<char, 4096> bytes;
  const ssize_t count = recv(controller.socket, bytes.data(), bytes.size(), 0);
  if (count <= 0) {
    if (count < 0 && (errno == EAGAIN || errno == EINTR)) return;
    close(std::exchange(controller.socket, -1));
    return;
  }
  controller.unread.append(bytes.data(), static_cast<size_t>(count));
  for (size_t end; (end = controller.unread.find('\n')) != std::string::npos;) {
    try {
      const std::string answer = Obey(controller.unread.substr(0, end));
      FollowChanges();
      Settle(true);
      controller.answers += "ok " + answer + "\n";
    } catch (const std::exception& fault) {
      controller.answers += std::string("error ") + fault.what() + "\n";
      Settle(false);
    }
    controller.unread.erase(0, end + 1);
  }
}

// Sends as much as the socket takes now.
void GameServer::Answer(Controller& controller) {
  std::string& answers = controller.answers;
  const ssize_t sent = send(controller.socket, answers.data(), answers.size(), MSG_NOSIGNAL);
  if (sent < 0 && errno != EAGAIN && errno != EINTR) answers.clear();
  if (sent > 0) answers.erase(0, static_cast<size_t>(sent));
}

std::string GameServer::Obey(const std::string& order) {
  std::istringstream words(order);
  std::string what;
  words >> what;
  const auto number = [&] {
    int value = 0;
    if (!(words >> value)) throw std::runtime_error(what + " needs a number");
    return value;
  };
  const auto item = [&] {
    const int id = number(), count = number();
    if (count != 0 && !TBL::ITEMDATA_TABLE::FindById(id)) throw std::runtime_error("there is no such item");
    return Item{id, count};
  };
  const auto address = [&] {
    std::string text;
    words >> text;
    const size_t colon = text.find(':');
    if (colon == text.npos) throw std::runtime_error(what + " needs HOST:PORT");
    int port = 0;
    Into(port, 1, LastPort)(text.substr(colon + 1));
    return std::pair{text.substr(0, colon), port};
  };

  if (what == "refuse") {
    orders.refusal = number();
  } else if (what == "redirect") {
    std::tie(orders.address, orders.port) = address();
  } else if (what == "stay") {
    orders.address.clear();
  } else if (what == "chance") {
    engine::Random::Seed(static_cast<std::uint64_t>(number()));
  } else if (what == "begin") {
    orders.begin = number();
  } else if (what == "listen") {
    return std::to_string(listeners_.emplace_back(0).port());
  } else if (what == "move") {
    const auto [host, port] = address();
    for (Session& session : sessions_) {
      if (!session.account) continue;
      const int key = RandomNumber();
      keys[key] = session.account->uaid;
      session.Send<S2C_ReLogin>(key, host, port);
      Leave(session);  // further requests for the account are ignored on this connection
    }
  } else if (what == "kick") {
    const int reason = number();
    for (Session& session : sessions_)
      if (session.account) {
        session.Send<S2C_User_Kick_Out>(reason);
        Leave(session);
      }
  } else if (what == "notice") {
    std::string text;
    std::getline(words >> std::ws, text);
    for (Session& session : sessions_)
      if (session.account) session.Send<S2C_User_GM_Notice>(GMNoticeType::Normal, 0, text, "");
  } else if (what == "cut") {
    for (Session& session : sessions_) session.disconnected = true;
  } else if (what == "silence") {
    const std::chrono::seconds time(number());
    for (Session& session : sessions_) session.last_packet_at -= time;
  } else if (what == "stall") {
    for (Session& session : sessions_) session.stalled = true;
  } else if (what == "lose") {
    const int main = number();
    char slash = 0;
    words >> slash;
    orders.lost = main | number() << 8;
  } else if (what == "resume") {
    for (Session& session : sessions_) session.stalled = false;
  } else if (what == "match") {
    matchmaker->MatchWithComputers();
  } else if (what == "bonus") {
    BonusEvent& bonus = matchmaker->events.bonus;
    const auto [id, most] = item();
    bonus = {id, most, Now(), Now() + number()};
    for (Session& session : sessions_)
      if (session.account) session.Send<S2C_User_GMEvent_Update>(ToRecords(*session.account, bonus));
  } else if (what == "event") {
    const int mode = number();
    const std::int64_t from = Now() + number();
    matchmaker->events.ordered[mode] = {from, from + number()};
  } else if (what == "give") {
    const Item present = item();
    for (Session& session : sessions_)
      if (session.account) {
        accounts.Change(*session.account);
        Present(session, *session.account, present, Now());
      }
  } else if (what == "crowd") {
    AddCrowd(accounts, number(), matchmaker->events, Now());
  } else if (what == "sold") {
    const int product = number();
    for (Session& session : sessions_) {
      if (!session.account) continue;
      accounts.Change(*session.account);
      // Otherwise, a pass that is sold in the first moment of a season would end with the previous one.
      if (session.loaded && session.in_battle_until <= schedule.now) BeginSeason(*this, session, *session.account);
      Sell(session, *session.account, product, Now());
    }
  } else if (what == "mail") {
    const Item goods = item();
    std::string title;
    std::getline(words >> std::ws, title);
    for (Session& session : sessions_) {
      if (!session.account) continue;
      accounts.Change(*session.account);
      AddMail(*session.account, title, "", goods.count > 0 ? List<Item>{goods} : List<Item>(), Now());
      TellMails(session, *session.account);
    }
  } else if (what == "coupon") {
    std::string code;
    words >> code;
    if (!std::ranges::all_of(code, [](unsigned char letter) { return std::isalnum(letter); }))
      throw std::runtime_error("a coupon's code is letters and digits, as players can type no others");
    orders.coupons[engine::ToLower(code)] = item();
  } else if (what == "poster") {
    orders.poster = true;
    for (Session& session : sessions_)
      if (session.account) SendNews(session, orders.poster, Now());
  } else if (what == "finish" || what == "step") {
    for (Session& session : sessions_) {
      if (!session.account) continue;
      accounts.Change(*session.account);
      Deeds deeds(*session.account);
      const auto step = TBL::SUBMISSIONDATA_TABLE::FindById(session.account->missions.subs.back().id);
      if (what == "step")
        deeds.Count({Deed{step->MissionType}, step->MissionCount, DeedMode{step->MissionMode}, step->MissionTarget});
      else
        for (const Quest& quest : session.account->quests.slots)
          if (const auto row = TBL::QUESTDATA_TABLE::FindById(quest.id))
            deeds.Count({Deed{row->QuestType}, row->QuestCount, DeedMode{row->QuestMode}, row->QuestTarget});
      for (const Packet& news : deeds.News()) session.connection.Send(news);
    }
  } else if (what == "advance") {
    clock_offset_ += number();
  } else if (what == "stand") {
    if (double time = 0; words >> time) {
      clock_offset_ = 0;
      clock_stopped_at_ = schedule.now = time;
    }
    clock_stopped_at_ = Time() - clock_offset_;
  } else if (what == "received") {
    std::string all;
    for (const std::uint16_t id : std::exchange(received_, {})) all += fmt::format("{}/{} ", id & 0xFF, id >> 8);
    return all;
  } else {
    throw std::runtime_error("there is no such order: " + order);
  }
  return "";
}

}  // namespace backend
