#pragma once
// The machine that the program runs on: its properties, date, clipboard, browser.
#include <string>
#include <string_view>

#include "engine/values.h"

namespace engine {

class Device {
 public:
  // main(), the window and tests can change these values.
  static inline std::string platform = "android";   // reported to the servers: "android", "ios", or empty for any other
  static inline std::string version = "1.0.0";      // of the application
  static inline std::string data_folder = "data";   // holds all files that are kept between runs
  static inline bool development = false;           // true: behaves as a development build, with a console
  static inline int language = 23;                  // the system's language, as a SystemLanguage; 23 is Korean
  static inline std::string group_separator = ",";  // as in 1,000
  static inline std::string model = "PC", system = "Linux";
  static inline std::string opener = "xdg-open";   // the program that opens web and mail addresses
  static inline Vector2 screen{1080, 1920};        // in pixels
  static inline Rect safe_area{0, 0, 1080, 1920};  // the part of the screen between the notch and the bottom bar
  static inline float notch = 0, bottom_bar = 0;   // heights, as fractions of the screen's height
  static inline int frame_rate = 60;               // frames per second, at most
  static inline int vertical_sync = 0;             // if above 0 when the window opens, each frame waits for the display
  // The game sets these, but they have no effect on a PC.
  static inline bool never_dims = false, runs_in_background = false, multi_touch = true;

  static void SetScreen(Vector2 size);  // also sets safe_area

  // Sets the date and time for a test or a headless run. From then on, the time advances with Clock::real, not with the
  // system's clock. The default time zone is that of Korea.
  static void SetUnixTime(double seconds, int zone_offset = 9 * 3600);
  static double UnixTime();
  static int ZoneOffset();  // seconds by which local time is ahead of UTC

  static std::string_view CurrencySymbol(std::string_view code);  // for an ISO 4217 code; empty when unknown

  static std::string UniqueId();  // random; chosen at the first call, and kept in the data folder

  static void Vibrate();
  static inline int vibration_count = 0;  // counts the calls of Vibrate, which has no other effect on a PC
  static void SetClipboard(const std::string& text);
  static std::string Clipboard();
  // Opens only http:// and https:// addresses, since other addresses from the server could do harm. Returns whether the
  // browser was started.
  static bool OpenInBrowser(const std::string& address);
  static bool OpenMail(const std::string& address);  // opens a "mailto:" address in the system's mail program
  static void Quit() { quit_requested = true; }
  static inline bool quit_requested = false;  // true: the program ends after this frame
};

}  // namespace engine
