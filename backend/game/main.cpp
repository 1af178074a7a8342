// Runs a game server for playing and testing on one machine, until the process is killed.
#include <fcntl.h>
#include <sys/file.h>

#include <cerrno>
#include <system_error>

#include "backend/game/game_data.h"
#include "backend/game/game_server.h"
#include "backend/program.h"

namespace {

constexpr std::string_view Help = R"(game_server [OPTIONS]
  --port NUMBER          the port for game clients; 10000 unless given, 0 for any free port
  --control-port NUMBER  the port for orders; any free port unless given
  --accounts FOLDER      where accounts are stored; "accounts" unless given
  --content FOLDER       content with the data tables; "content/patch" beside this program unless given
  --password TEXT        the password for signing in with an account's id; any password is accepted unless given
  --silence SECONDS      closes connections that send nothing, or don't sign in, for so long; 300 unless given
  --order "ORDER"        executes an order at the start; may be given several times

The server also takes orders while it runs, one in each line, and answers each with "ok" or "error". ./play writes the
port for orders to play-data/game_server.started. This command of bash sends an order and shows the answer:
{ echo give 1 5000 >&0; head -n 1; } <>/dev/tcp/127.0.0.1/PORT

Signing in:
  refuse CODE         refuses all sign-ins: 1000 for maintenance, 10000 for "already connected"; 0 ends it
  redirect HOST:PORT  redirects all sign-ins to another server, until the order "stay"
  listen              opens another port, to which "refuse" and "redirect" don't apply, and answers with its number
  begin STEPS         sets the tutorial steps that new accounts have already done: 0 for none, 65 for all
Connections:
  move HOST:PORT      makes all clients connect to this address and sign in there with a key. Only this server knows the
                      keys, so the address must lead back to it, for example through a port from "listen"
  kick CODE           signs all players out, and sends them CODE as the reason; 0 means that another
                      device has signed in
  cut                 closes all connections
  silence SECONDS     acts as if no client had sent anything for so many seconds, to test the option --silence
  stall               keeps all connections open, but neither reads nor answers, until the order "resume"
  lose MAIN/SUB       handles the next packet of this type, but closes the connection instead of answering
  received            answers with the packets since the last such order, each as MAIN/SUB: "3/7 2/8"
All players who are signed in:
  give ITEM COUNT     gives them an item
  mail ITEM COUNT TITLE  sends them a mail with an item, or without one if COUNT is 0
  notice TEXT         shows them a text that scrolls over the screen
  poster              adds a poster to the news
  sold PRODUCT        delivers a product as if they had bought it in the app store
  finish              completes their quests
  step                completes the current step of their guide mission
The game:
  match               gives a computer opponent or partner to every player who is waiting for a match
  bonus ITEM MAX SECONDS  for so many seconds, each duel gives this item, up to MAX for each player
  event ID DELAY SECONDS  starts an event after DELAY seconds, and ends it SECONDS later. ID is its id in the table
                      EVENTMODEDATA. Clients see the event at the next sign-in
  coupon CODE ITEM COUNT  adds a coupon, which each player can redeem once for this item
  crowd COUNT         creates accounts that fill the rankings
  chance SEED         seeds the random numbers, so that the same numbers come again
  advance SECONDS     puts the server's clock forward, and answers when everything that became due is done
  stand [SECONDS]     stops the clock, at this Unix time if given; from then on, only "advance" moves it
)";

// Locks the accounts, so that no second server overwrites them. Closing the file would end the lock, so the file stays
// open until the process ends.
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
      {"--silence", StoreIn(options.idle_timeout, 1, 1'000'000)}, {"--order", StoreIn(orders)}};
  return backend::RunProgram(argc, argv, Help, setters, [&] {
    backend::LoadTables(content);
    LockAccounts(options.accounts);
    backend::GameServer server(options);
    for (const std::string& order : orders) server.ExecuteOrder(order);
    backend::PrintReadyLine(
        fmt::format("game server: 127.0.0.1:{}, orders: 127.0.0.1:{}", server.port(), server.control_port()));
    server.Run();
  });
}
