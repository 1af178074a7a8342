// The stand-in game server, for playing and testing on one machine. It runs until the program is ended.
#include <fcntl.h>
#include <sys/file.h>

#include <cerrno>
#include <system_error>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/program.h"

namespace {

constexpr std::string_view Help = R"(game_server [OPTIONS]
  --port NUMBER          10000 unless given, 0 for a free one
  --control-port NUMBER  where it takes orders; a free one unless given
  --accounts FOLDER      "accounts" unless given
  --content FOLDER       of the patch server, for the data tables; "content/patch" beside this program unless given
  --password TEXT        of players who sign in by their account's id; any will do unless given
  --silence SECONDS      after which a connection ends that says nothing, or does not sign in; 300 unless given
  --order "ORDER"        may be given several times

Orders, which it also takes while it runs, a line each. ./play leaves their port in play-data/game_server.started:
echo give 1 5000 >/dev/tcp/127.0.0.1/PORT
  refuse CODE         answers logins with it: 1000 for maintenance, 10000 for "already connected"; 0 ends it
  redirect HOST:PORT  sends those who sign in there; "stay" ends it
  begin STEPS         gives new accounts these steps of the tutorial: 65 for a name and the free lobby; 0 at first
  chance SEED         what happens by chance follows from it from now on
  listen              opens another port, where neither of these two counts, and answers with its number
  move HOST:PORT      sends all players there, each with a key
  kick CODE           tells all players to leave; 0: another device has signed in
  notice TEXT         scrolls it over the screens of all players
  cut                 ends all connections
  silence SECONDS     counts as so much more time in which no client said anything
  stall               goes on with them, but neither reads nor answers; "resume" ends it
  lose MAIN/SUB       ends the connection of who sends that packet next, when it is done and before it is answered
  give ITEM COUNT     gives all players something
  bonus ITEM MOST SECONDS  gives one for each duel, up to so many for a player
  event MODE IN SECONDS    runs the event mode in so many seconds, for so long, as those hear who sign in from now on
  sold PRODUCT        the device's store sold it to all players
  match               gives all who wait for a match a computer to play with
  crowd NUMBER        makes accounts that fill the rankings
  mail ITEM COUNT TITLE  sends it to all players; nothing with a COUNT of 0
  coupon CODE ITEM COUNT  is good for that from now on, once for each player
  poster              puts one among the news
  finish              does all that the players' quests ask
  step                does what the guide asks of them next
  advance SECONDS     puts the server's clock forward; the answer comes when what falls due was done
  stand [SECONDS]     stops that clock, at this time since 1970 if given: from then on, only "advance" moves it
  received            the packets since the last time: main and sub command of each, as in "3/7 2/8"
)";

// Locks the accounts, so that no second server overwrites them. The file stays open, and thus locked, until the end.
void LockAccounts(const std::string& folder) {
  std::filesystem::create_directories(folder);
  const std::string path = folder + "/open";
  const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0) throw std::system_error(errno, std::generic_category(), path);
  if (flock(file, LOCK_EX | LOCK_NB)) throw std::runtime_error("another server has these accounts open: " + folder);
}

}  // namespace

int main(int argc, char** argv) {
  using backend::StoreIn, backend::MaxPort;
  std::string content = backend::BesideProgram("content/patch");
  backend::GameServer::Options options;
  std::vector<std::string> orders;
  const backend::OptionSetters setters = {{"--port", StoreIn(options.port, 0, MaxPort)},
      {"--control-port", StoreIn(options.control_port, 0, MaxPort)}, {"--accounts", StoreIn(options.accounts)},
      {"--content", StoreIn(content)}, {"--password", StoreIn(options.password)},
      {"--silence", StoreIn(options.silence, 1, 1'000'000)}, {"--order", StoreIn(orders)}};
  return backend::RunProgram(argc, argv, Help, setters, [&] {
    backend::LoadTables(content);
    LockAccounts(options.accounts);
    backend::GameServer server(options);
    for (const std::string& order : orders) server.ExecuteOrder(order);
    fmt::print("game server: 127.0.0.1:{}, orders: 127.0.0.1:{}\n", server.port(), server.control_port());
    std::fflush(stdout);  // the program that started this one waits for the line
    server.Run();
  });
}
