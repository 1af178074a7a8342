// The game's program. Runs the game in a window and in real time, or without a window and in steps of a fixed length.
#include <chrono>
#include <filesystem>
#include <optional>
#include <tuple>

#include <fmt/format.h>

#include "core/address_config.h"
#include "core/packed_content.h"
#include "core/system_language.h"
#include "engine/crash.h"
#include "engine/device.h"
#include "engine/engine.h"
#include "engine/main_thread.h"
#include "engine/parse_number.h"
#include "engine/preferences.h"
#include "engine/random.h"
#include "engine/scenes.h"
#include "engine/sound_recording.h"
#include "engine/window.h"

namespace {

constexpr std::string_view Help = R"(Usage: game [OPTIONS]
  --scene NAME     the first scene; default: "AppInit". Scenes for developers, such as "Simulator", need no servers
  --servers URL    address of the version file, which contains the addresses of the servers
  --data FOLDER    folder for settings and downloaded content; default: "data"
  --platform NAME  platform for which content is downloaded: "android", "ios" or ""; default: "android"
  --development    logs errors in the game's data files and ignores them; the Tab key opens a console for developers
  --headless       runs without a window, as fast as possible
  --size WxH       size of the window or picture in pixels; default: 1080x1920. A window is never larger than the display
  --safe-area T,B  simulates a phone that covers T pixels at the top and B pixels at the bottom of the screen

Only with --headless:
  --frames N       number of frames to run; default: 120
  --step SECONDS   time that passes in each frame; default: 1/60
  --picture FILE   saves the last frame as a PNG file
  --sound FILE     saves the sound of all frames as a WAV file, and a list of the sounds as FILE.txt
)";

struct Options {
  std::string scene = "AppInit", picture, sound;
  bool headless = false;
  int width = 1080, height = 1920;
  int notch = 0;       // height of the covered area at the top of the screen, in pixels
  int bottom_bar = 0;  // height of the covered area at the bottom of the screen, in pixels
  int frames = 120;
  float step = 1 / 60.f;
};

template <class T>
T ParseNumber(std::string_view text, T min, T max) {
  const std::optional<T> value = engine::ParseNumber<T>(text);
  if (!value || !(*value >= min && *value <= max))
    throw std::runtime_error(fmt::format("\"{}\" is not a number from {} to {}", text, min, max));
  return *value;
}

// Parses two numbers with a separator between them, such as "1080x1920".
std::pair<int, int> ParseTwoNumbers(std::string_view text, char separator, int min, int max) {
  const size_t first_end = text.find(separator);
  // Without a separator, the second text is empty, and ParseNumber throws.
  const std::string_view second = first_end == text.npos ? "" : text.substr(first_end + 1);
  return {ParseNumber(text.substr(0, first_end), min, max), ParseNumber(second, min, max)};
}

Options ParseOptions(const std::vector<std::string>& arguments) {
  Options options;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& name = arguments[i];
    const auto value = [&]() -> const std::string& {
      if (i + 1 == arguments.size()) throw std::runtime_error(name + " needs a value");
      return arguments[++i];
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
      AddressConfig::version_file_url_override = value();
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
    else if (name == "--size")
      std::tie(options.width, options.height) = ParseTwoNumbers(value(), 'x', 16, 8192);
    else if (name == "--safe-area")
      std::tie(options.notch, options.bottom_bar) = ParseTwoNumbers(value(), ',', 0, 1000);
    else
      throw std::runtime_error("unknown option: " + name);
  }
  if (options.notch + options.bottom_bar >= options.height)
    throw std::runtime_error("--safe-area covers the whole screen");
  return options;
}

// Runs the game without a window. All frames have the same length, and random numbers have a fixed seed. So the result
// is always the same, unless the date or the servers change it.
bool RunHeadless(const Options& options) {
  // From now on, the date and the time of day advance with the frames, and not with the system's clock.
  engine::Device::SetUnixTime(engine::Device::UnixTime(), engine::Device::ZoneOffset());
  engine::Random::Seed(1);
  if (!options.picture.empty()) engine::Window::OpenInMemory(options.width, options.height);
  std::optional<engine::SoundRecording> recording;
  if (!options.sound.empty()) recording.emplace(options.sound);
  for (int frame = 0; frame < options.frames && !engine::Device::quit_requested; ++frame)
    engine::RunFrame(options.step);
  return options.picture.empty() || engine::Window::Save(options.picture);
}

// Seconds since the machine was started. Unlike the steady clock, they include the time in which the machine slept.
double SecondsSinceBoot() {
  timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

void RunWindow() {
  // One frame advances the game by at most this number of seconds. Otherwise, the game would jump ahead after the
  // machine has slept.
  constexpr double MaxFrameTime = 1;
  double previous = SecondsSinceBoot();
  int opened_scenes = engine::Scenes::opened_count;
  while (!engine::Device::quit_requested) {
    const auto frame_start = std::chrono::steady_clock::now();
    const double now = SecondsSinceBoot();
    const double passed = now - previous;
    const double step = std::min(passed, MaxFrameTime);
    previous = now;
    engine::Clock::real += passed - step;  // this clock must advance by `passed`, but RunFrame only adds `step`
    engine::Window::ReadInput();
    engine::RunFrame(static_cast<float>(step));
    engine::Window::Present();
    // The time that was needed to open a scene is not added to the next frame. Otherwise, the game would jump ahead.
    if (opened_scenes != engine::Scenes::opened_count) {
      opened_scenes = engine::Scenes::opened_count;
      const double frame_end = SecondsSinceBoot();
      engine::Clock::real += frame_end - previous;
      previous = frame_end;
    }
    engine::MainThread::WaitForFrame(
        frame_start + std::chrono::nanoseconds(1'000'000'000 / std::clamp(engine::Device::frame_rate, 1, 1000)));
  }
}

// Sets Device::language, the language of the game at its first start. If the environment names no language, the game is
// in English. If the environment names a language that the game doesn't have, the game is in Korean, the default.
void SetLanguageFromEnvironment() {
  std::string_view language = "C";
  for (const char* variable : {"LANG", "LC_MESSAGES", "LC_ALL"})  // the last one that is set counts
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
  engine::Clock::simulated = options.headless;
  // Without this setting, SDL would turn Ctrl+C into an event. Without a window, nothing reads this event, so the
  // program would not end.
  if (options.headless) setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1);
  const Vector2 size{static_cast<float>(options.width), static_cast<float>(options.height)};
  engine::Device::notch = static_cast<float>(options.notch) / size.y;
  engine::Device::bottom_bar = static_cast<float>(options.bottom_bar) / size.y;
  engine::Device::SetScreen(size);
  if (!options.headless && !engine::Window::Open("Quillmarch", engine::Device::screen)) {
    fmt::print(stderr,
        "No window can be opened, since there is no display. Use --headless to run the game without a window.\n");
    return 1;
  }
  std::optional<PackedContent> packed_content;  // only needed for scenes that are not built into the program
  if (!engine::Scenes::CanLoad(options.scene) && exists(PackedContent::Folder())) {
    packed_content.emplace();
    PackedContent::OpenBundlesOfScene(options.scene);
  }
  if (!engine::Scenes::Load(options.scene)) {
    fmt::print(stderr, "There is no scene {}. The built-in scenes are: {}\n", options.scene,
        fmt::join(engine::Scenes::BuiltIn(), ", "));
    return 1;
  }
  bool succeeded = true;
  if (options.headless)
    succeeded = RunHeadless(options);
  else
    RunWindow();
  engine::Steps::Run(engine::Steps::Quit, &Component::OnQuit);
  engine::Preferences::Save();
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
