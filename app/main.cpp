// The game's program. Runs the game in a window and in real time, or without a window and in steps of a fixed length.
#include <charconv>
#include <chrono>
#include <filesystem>
#include <optional>

#include <fmt/format.h>

#include "core/address_config.h"
#include "core/packed_content.h"
#include "core/system_language.h"
#include "engine/crash.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "engine/main_thread.h"
#include "engine/random.h"
#include "engine/scenes.h"
#include "engine/sound_recording.h"
#include "engine/window.h"

namespace {

constexpr std::string_view Help = R"(game [OPTIONS]
  --scene NAME     the scene to begin with. One that players don't get to, as the Simulator, needs no servers
  --servers URL    of the version file that tells where everything else is
  --data FOLDER    where settings and downloaded content are kept; "data" unless given
  --platform NAME  "android", "ios" or "", which the content is for; "android" unless given
  --development    reads on where a file of the game is faulty, and says so; the Tab key opens a console
  --headless       without a window: time goes in steps, as fast as the machine can
  --size WxH       of the window or picture, in pixels; 1080x1920 unless given. A window fits the display
  --safe-area T,B  leaves free what a phone's notch and bar cover: of that height, pixels at the top and the bottom
  --frames N       how many to run without a window; 120 unless given
  --step SECONDS   how long each of them is; 1/60 unless given
  --picture FILE   saves what the last of them shows as PNG
  --sound FILE     saves what is heard in all of them as WAV, and a list of it as FILE.txt
)";

struct Options {
  std::string scene = "AppInit", picture, sound;
  bool headless = false;
  int width = 1080, height = 1920;
  int notch = 0, bottom_bar = 0;  // heights in pixels of the covered areas at the top and the bottom of the screen
  int frames = 120;
  float step = 1 / 60.f;
};

template <class T>
T ParseNumber(std::string_view text, T min, T max) {
  T value{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size() || !(value >= min && value <= max))
    throw std::runtime_error(fmt::format("\"{}\" is no number from {} to {}", text, min, max));
  return value;
}

Options ParseOptions(const std::vector<std::string>& arguments) {
  Options options;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& name = arguments[i];
    const auto value = [&]() -> const std::string& {
      return i + 1 < arguments.size() ? arguments[++i] : throw std::runtime_error(name + " needs a value");
    };
    if (name == "--headless")
      options.headless = true;
    else if (name == "--scene")
      options.scene = value();
    else if (name == "--picture")
      options.picture = value();
    else if (name == "--sound")
      options.sound = value();
    else if (name == "--servers")
      AddressConfig::patch_url_override = value();
    else if (name == "--platform")
      engine::Device::platform = value();
    else if (name == "--development")
      engine::Device::development = true;
    else if (name == "--data")
      engine::Device::data_folder = value();
    else if (name == "--frames")
      options.frames = ParseNumber(value(), 1, 1'000'000'000);
    else if (name == "--step")
      options.step = ParseNumber(value(), 0.0001f, 10.f);
    else if (name == "--size") {
      const std::string& size = value();
      const size_t separator = std::min(size.find('x'), size.size());
      options.width = ParseNumber(std::string_view(size).substr(0, separator), 16, 8192);
      options.height = ParseNumber(std::string_view(size).substr(std::min(separator + 1, size.size())), 16, 8192);
    } else if (name == "--safe-area") {
      const std::string& insets = value();
      const size_t comma = std::min(insets.find(','), insets.size());
      options.notch = ParseNumber(std::string_view(insets).substr(0, comma), 0, 1000);
      options.bottom_bar = ParseNumber(std::string_view(insets).substr(std::min(comma + 1, insets.size())), 0, 1000);
    } else {
      throw std::runtime_error("there is no option " + name);
    }
  }
  if (options.notch + options.bottom_bar >= options.height)
    throw std::runtime_error("nothing of the screen would be safe");
  return options;
}

// Each frame advances the clock by the same time, and random numbers have a fixed seed, so that a run can be repeated.
bool RunHeadless(const Options& options) {
  engine::Device::SetUnixTime(engine::Device::UnixTime(), engine::Device::ZoneOffset());
  engine::Random::Seed(1);
  if (!options.picture.empty()) engine::Window::OpenInMemory(options.width, options.height);
  std::optional<engine::SoundRecording> recording;
  if (!options.sound.empty()) recording.emplace(options.sound);
  for (int frame = 0; frame < options.frames && !engine::Device::quit_requested; ++frame)
    engine::RunFrame(options.step);
  return options.picture.empty() || engine::Window::Save(options.picture);
}

// Seconds on a clock that, unlike the steady clock, goes on while the machine sleeps.
double SecondsSinceBoot() {
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void RunWindow() {
  // The greatest number of seconds by which one frame advances the game. If more time has passed, for example because
  // the machine slept, the rest is only added to Clock::real.
  constexpr double MaxFrameTime = 1;
  double previous = SecondsSinceBoot();
  int opened_scenes = engine::Scenes::open_count;
  while (!engine::Device::quit_requested) {
    const auto frame_start = std::chrono::steady_clock::now();
    const double now = SecondsSinceBoot();
    const double passed = now - previous;
    const double elapsed = std::min(passed, MaxFrameTime);
    previous = now;
    engine::Clock::real += passed - elapsed;
    engine::Window::ReadInput();
    engine::RunFrame(static_cast<float>(elapsed));
    engine::Window::Present();
    // The time for opening a scene is also added only to Clock::real.
    if (std::exchange(opened_scenes, engine::Scenes::open_count) != opened_scenes) {
      const double frame_end = SecondsSinceBoot();
      engine::Clock::real += frame_end - previous;
      previous = frame_end;
    }
    engine::MainThread::WaitForFrame(
        frame_start + std::chrono::nanoseconds(1'000'000'000 / std::clamp(engine::Device::frame_rate, 1, 1000)));
  }
}

// Sets the device's language, which the game uses until the player chooses another. It is English if the environment
// names none, and stays Korean if it names one that is not in the list below.
void SetLanguageFromEnvironment() {
  std::string_view language = "C";
  for (const char* variable : {"LANG", "LC_MESSAGES", "LC_ALL"})  // later ones override earlier ones
    if (const char* value = std::getenv(variable); value && *value) language = value;
  constexpr std::pair<std::string_view, SystemLanguage> Known[] = {{"ko", SystemLanguage::Korean},
      {"en", SystemLanguage::English}, {"ja", SystemLanguage::Japanese}, {"C", SystemLanguage::English},
      {"POSIX", SystemLanguage::English}};
  for (const auto& [name, code] : Known)
    if (language.starts_with(name)) engine::Device::language = static_cast<int>(code);
}

int Run(const Options& options) {
  SetLanguageFromEnvironment();
  std::filesystem::create_directories(engine::Device::data_folder);
  engine::Clock::stepped = options.headless;
  // Otherwise SDL would turn Ctrl+C into an event, and events are only read if there is a window.
  if (options.headless) setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
  const Vector2 size{static_cast<float>(options.width), static_cast<float>(options.height)};
  engine::Device::notch = static_cast<float>(options.notch) / size.y;
  engine::Device::bottom_bar = static_cast<float>(options.bottom_bar) / size.y;
  engine::Device::SetScreen(size);
  if (!options.headless && !engine::Window::Open("Quillmarch", engine::Device::screen)) {
    fmt::print(stderr,
        "There is no display to play on. To run without one: --headless, with --picture FILE to see what it shows.\n");
    return 1;
  }
  std::optional<PackedContent> packed;
  if (!engine::Scenes::CanLoad(options.scene) && exists(PackedContent::Folder())) packed.emplace().Open(options.scene);
  if (!engine::Scenes::Load(options.scene)) {
    fmt::print(stderr, "There is no scene {}. Those built in: {}\n", options.scene,
        fmt::join(engine::Scenes::BuiltIn(), ", "));
    return 1;
  }
  bool succeeded = true;
  if (options.headless)
    succeeded = RunHeadless(options);
  else
    RunWindow();
  engine::Steps::Run(engine::Steps::Quit, &Component::OnQuit);
  engine::Window::Close();
  return succeeded ? 0 : 1;
}

}  // namespace

int main(int argc, char** argv) {
  engine::InstallCrashHandler();
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  if (std::ranges::count(arguments, "--help")) {
    fmt::print("{}", Help);
    return 0;
  }
  try {
    return Run(ParseOptions(arguments));
  } catch (const std::exception& fault) {
    fmt::print(stderr, "{}\n{}", fault.what(), Help);
    return 1;
  }
}
