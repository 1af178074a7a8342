#pragma once
// The machine that the program runs on: its properties, date, clipboard, browser.
#include <string>
#include <string_view>

#include "engine/values.h"

namespace engine {

class Device {
 public:
  // Set when the program starts. The defaults are those of a player's phone.
  static inline std::string platform = "android";   // "android", "ios", or empty for any other
  static inline std::string version = "1.0.0";      // of the application
  static inline std::string data_folder = "data";   // holds all files that are kept between runs
  static inline bool development = false;           // true in development builds
  static inline int language = 23;                  // the system's language, as a SystemLanguage
  static inline std::string group_separator = ",";  // between thousands
  static inline std::string model = "PC", system = "Linux";
  static inline std::string opener = "xdg-open";  // the program that opens addresses
  static inline Vector2 screen{1080, 1920};       // in pixels
  static inline Rect safe_area{0, 0, 1080, 1920};
  static inline float notch = 0, bottom_bar = 0;  // fractions of the height that they cover
  static inline int frame_rate = 60, vertical_sync = 0;
  static inline bool never_dims = false, runs_in_background = false, multi_touch = true;

  static void SetScreen(Vector2 size);  // also sets safe_area

  // Sets the date for a test or headless run. From then on it follows the engine's clock.
  static void SetUnixTime(double seconds, int zone_offset = 9 * 3600);
  static double UnixTime();
  static int ZoneOffset();  // seconds by which local time is ahead of UTC

  static std::string_view CurrencySymbol(std::string_view code);  // for an ISO 4217 code; empty when unknown

  static std::string UniqueId();  // kept in the data folder

  static void Vibrate();
  static inline int vibrations = 0;
  static void SetClipboard(const std::string& text);
  static std::string Clipboard();
  // Refuses all but http and https, since addresses come from outside.
  static bool OpenInBrowser(const std::string& address);
  static bool OpenMail(const std::string& address);  // opens a "mailto:" address in the system's mail program
  static void Quit() { quit_requested = true; }
  static inline bool quit_requested = false;  // the program ends after this frame
};

}  // namespace engine
