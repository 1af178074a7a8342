// Runs a patch server for playing and testing on one machine, until the process is killed.
#include <unistd.h>

#include <fstream>

#include "backend/patch/patch_server.h"
#include "backend/program.h"

namespace {

constexpr std::string_view Help = R"(patch_server [OPTIONS]
  --content FOLDER     the packed content; "content/patch" beside this program unless given
  --port NUMBER        8080 unless given, 0 for any free port
  --version-file FILE  the file that tells clients which versions may run. In its text, {patch_url} and {server} are
                       replaced by the addresses of this server and of the game server
  --game-server ADDR   the game server that clients connect to, as HOST:PORT; 127.0.0.1:10000 unless given
  --trouble "KIND [FILE [TIMES]]"
                       disturbs downloads. KIND is "fail" to answer with an error, "stall" to stop in the middle of a
                       file, "cut" to close the connection there, "corrupt" to change a byte, or "none" to end all
                       trouble. With FILE, only paths that contain this text are disturbed. With TIMES, only the
                       first TIMES downloads are disturbed. The option may be given several times. While the server
                       runs, this command does the same:
                       curl -d "stall table/_ab 1" 127.0.0.1:PORT/control/trouble
)";

}  // namespace

int main(int argc, char** argv) {
  using backend::StoreIn;
  std::filesystem::path content = backend::BesideProgram("content/patch");
  std::string game_server, version_file;
  std::vector<std::string> troubles;
  int port = 8080;
  const backend::OptionSetters setters = {{"--content", StoreIn(content)},
      {"--port", StoreIn(port, 0, backend::MaxPort)}, {"--version-file", StoreIn(version_file)},
      {"--game-server", StoreIn(game_server)}, {"--trouble", StoreIn(troubles)}};
  return backend::RunProgram(argc, argv, Help, setters, [&] {
    if (!exists(content / "patch_header.json")) throw std::runtime_error("no content is packed in " + content.string());
    backend::PatchServer patch_server(content, port);
    if (!game_server.empty()) patch_server.SetGameServer(game_server);
    if (!version_file.empty()) {
      std::ifstream file(version_file);
      if (!file) throw std::runtime_error(version_file + " can't be read");
      patch_server.SetVersionFile(std::string(std::istreambuf_iterator<char>(file), {}));
    }
    for (const std::string& trouble : troubles) patch_server.SimulateTrouble(trouble);
    backend::PrintReadyLine("patch server: " + patch_server.VersionFileAddress());
    for (;;) pause();
  });
}
