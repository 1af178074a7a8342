#pragma once
// What the program can learn of the machine it runs on, and ask of it.
#include <string>
#include <string_view>

#include "engine/values.h"

namespace engine {

class Device {
 public:
  // What a run sets when it starts; the defaults are those of a player's phone.
  static inline std::string platform = "android";   // "android", "ios", or empty for any other
  static inline std::string version = "1.0.0";      // of the application
  static inline std::string data_folder = "data";   // where everything that is kept lies
  static inline bool development = false;           // a development build
  static inline int language = 23;                  // the system's, as its code
  static inline std::string group_separator = ",";  // between thousands
  static inline std::string model = "PC", system = "Linux";
  static inline std::string opener = "xdg-open";  // the program that opens addresses
  static inline Vector2 screen{1080, 1920};       // in pixels
  static inline Rect safe_area{0, 0, 1080, 1920};
  static inline float notch = 0, bar = 0;  // what they cover at the top and the bottom, as shares of the height
  static inline int frame_rate = 60, vertical_sync = 0;
  static inline bool never_dims = false, runs_in_background = false, multi_touch = true;

  static void SetScreen(Vector2 size);  // and what is safe of it

  // A stepped run sets its date once; from there it goes on with the engine's clock.
  static void SetUnixTime(double seconds, int zone_offset = 9 * 3600);
  static double UnixTime();
  static int ZoneOffset();  // of the local time, in seconds

  static std::string_view CurrencySymbol(std::string_view code);  // of ISO 4217; empty when it is unknown

  static std::string UniqueId();  // stays the same as long as the data folder does

  static void Vibrate();
  static inline int vibrations = 0;
  static void Copy(const std::string& text);  // to the clipboard
  static std::string Copied();
  // In the system's browser. Only http and https are opened, since addresses come from outside.
  static bool Open(const std::string& address);
  static bool OpenMail(const std::string& address);  // a "mailto:" address, in the system's program for mail
  static void Quit() { quits = true; }
  static inline bool quits = false;  // at the end of the frame
};

}  // namespace engine
