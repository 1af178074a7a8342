#include "engine/window.h"

#include <SDL2/SDL.h>
#include <unistd.h>

#include "engine/audio.h"
#include "engine/device.h"
#include "engine/files.h"
#include "engine/text_input.h"
#include "tests/content.h"
#include "tests/silence.h"
#include "tests/support.h"
#include "tests/wait_until.h"

using engine::Device, engine::Input, engine::Window;
using tests::RunFrames, tests::Scene;

// An invisible window with two text fields. Compose and Type send the events that an input method for Korean or
// Japanese would send.
struct WindowTest : testing::Test {
  WindowTest() {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    if (!Window::Open("test")) throw std::runtime_error("no window");
    RunFrames(1);
  }
  ~WindowTest() override {
    Window::Close();
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    unsetenv("SDL_VIDEODRIVER");
    Device::SetScreen({1080, 1920});
  }
  static void Compose(const char* text) {
    SDL_Event event{.type = SDL_TEXTEDITING};
    SDL_strlcpy(event.edit.text, text, sizeof event.edit.text);
    Send(event);
  }
  static void Type(const char* text) {
    SDL_Event event{.type = SDL_TEXTINPUT};
    SDL_strlcpy(event.text.text, text, sizeof event.text.text);
    Send(event);
  }
  static void Send(SDL_Event event) {
    SDL_PushEvent(&event);
    Window::ReadInput();
    RunFrames(1);
  }
  static void Tap(const TextInput& field) {
    Input::Tap(field.object());
    RunFrames(1, Input::DoublePress);  // so that the next tap doesn't count as the second one of a double press
  }

  Scene page{R"({"name": "page", "components": {"Canvas": {}}, "children": [
    {"name": "a", "components": {"Rectangle": {}, "Picture": {}, "TextInput": {}}},
    {"name": "b", "position": {"x": 400}, "components": {"Rectangle": {}, "Picture": {}, "TextInput": {}}}]})"};
  TextInput &a = *page.At("a").Get<TextInput>(), &b = *page.At("b").Get<TextInput>();
};

// If the player presses another field during a composition, the game puts the unfinished text into the old field. The
// input method may then send this text once more, and the game must ignore it.
TEST_F(WindowTest, ASyllableThatTheInputMethodSendsAgainDoesNotReachTheNextField) {
  Tap(a);
  Compose("한");
  Tap(b);
  EXPECT_EQ(a.text(), "한");
  Compose("");
  Type("한");
  EXPECT_EQ(b.text(), "");
  Type("한");
  EXPECT_EQ(b.text(), "한") << "the input method repeats a syllable only once, so the player has typed this one";

  // If a key press or a new composition comes first, the player has typed the text again. So it must reach the field.
  Compose("k");
  Tap(a);
  Send({.type = SDL_KEYDOWN});
  Type("k");
  EXPECT_EQ(a.text(), "한k");
  Compose("글");
  Tap(b);
  Compose("ㄱ");
  Type("글");
  EXPECT_EQ(b.text(), "한k글");
}

// When a key ends a composition, SDL reports the key before the finished text. The game must still insert the text
// before the key moves the caret.
TEST_F(WindowTest, AKeyThatEndsACompositionMovesTheCaretAfterTheTextIsInserted) {
  Tap(a);
  Type("가나");
  Compose("다");
  SDL_Event home{.type = SDL_KEYDOWN};
  home.key.keysym.sym = SDLK_HOME;
  SDL_PushEvent(&home);
  Type("다");
  EXPECT_EQ(a.text(), "가나다");
  Type("-");
  EXPECT_EQ(a.text(), "-가나다");
}

TEST_F(WindowTest, ALongCompositionIsShownAsAWhole) {
  const std::string text = "とうきょうとちよだくかすみがせき";
  ASSERT_TRUE(SDL_GetHintBoolean(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, SDL_FALSE))
      << "without this hint, SDL would split the text";
  Tap(a);
  SDL_Event event{.type = SDL_TEXTEDITING_EXT};
  event.editExt.text = SDL_strdup(text.c_str());
  Send(event);
  EXPECT_EQ(*a.label->text, text);
}

TEST_F(WindowTest, TheMusicGoesOnOnceThereIsASoundDeviceAgain) {
  std::string wav = tests::Silence(1);
  std::fill(wav.end() - 8000, wav.end(), '\xff');  // replaces the silent samples, so that the test can find the music
  const tests::BuiltInAssets content({{"music.wav", wav}});
  Scene speaker(R"({"name": "any", "components": {"AudioSource": {"clip": "music", "loop": true}}})");
  speaker->Get<engine::AudioSource>()->Play();

  // The game only opens a sound device if its clock isn't simulated. SDL's driver "disk" is used as this device: it
  // writes the sound to a file, which this test can read.
  engine::Clock::simulated = false;
  const tests::TemporaryFolder folder;
  const std::string file = folder.At("device/heard");
  setenv("SDL_AUDIODRIVER", "disk", 1);
  setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
  SDL_Event device_lost{.type = SDL_AUDIODEVICEREMOVED};
  device_lost.adevice.which = 2;  // not 0, since the game ignores the loss of device 0
  Send(device_lost);              // the game can't open a new device yet, because the folder of `file` is missing
  std::filesystem::create_directory(folder.At("device"));
  RunFrames(60);  // 6 seconds; while there is no device, the game tries again every 5 seconds
  const auto is_heard = [&] {
    const std::string samples = engine::ReadFile(file).value_or("");
    return samples.find_first_not_of('\0') != samples.npos;
  };
  EXPECT_TRUE(tests::WaitUntil(is_heard, [] { usleep(1000); }));

  engine::Clock::simulated = true;
  unsetenv("SDL_AUDIODRIVER");
  unsetenv("SDL_DISKAUDIOFILE");
  Send(device_lost);
}
