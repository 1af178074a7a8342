#include "engine/device.h"

#include <SDL2/SDL.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>

#include <chrono>
#include <ctime>
#include <random>
#include <vector>

#include <fmt/format.h>

#include "engine/files.h"
#include "engine/routine.h"
#include "engine/unicode.h"

namespace engine {

static double given_unix_time = 0;   // from SetUnixTime; if 0, the system's clock is used
static double clock_when_given = 0;  // Clock::real when SetUnixTime was called
static int given_zone_offset = 0;    // from SetUnixTime; seconds by which local time is ahead of UTC
static std::string clipboard;        // replaces the system's clipboard while the program has no window

void Device::SetScreen(Vector2 size) {
  screen = size;
  safe_area = {0, size.y * bottom_bar, size.x, size.y * (1 - notch - bottom_bar)};
}

void Device::SetUnixTime(double seconds, int offset) {
  given_unix_time = seconds;
  clock_when_given = Clock::real;
  given_zone_offset = offset;
}

double Device::UnixTime() {
  if (given_unix_time > 0) return given_unix_time + Clock::real - clock_when_given;
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int Device::ZoneOffset() {
  if (given_unix_time > 0) return given_zone_offset;
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  return static_cast<int>(localtime_r(&now, &local)->tm_gmtoff);
}

std::string Device::UniqueId() {
  const std::string file = data_folder + "/device_id";
  if (const auto stored = ReadFile(file); stored && !stored->empty()) return *stored;
  std::random_device random;
  const std::string id = fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
  ReplaceFile(file, id);
  return id;
}

std::string_view Device::CurrencySymbol(std::string_view code) {
  static constexpr std::string_view Symbols =
      " AED:د.إ. AFN:؋ ALL:L AMD:֏ ANG:ƒ ARS:$ AUD:$ AWG:Afl. AZN:₼ BAM:KM BBD:$ BDT:৳ BGN:лв. BHD:د.ب. "
      "BND:$ BOB:Bs BRL:R$ BSD:$ BTN:Nu. BWP:P BYN:Br CAD:$ CDF:FC CHF:CHF CLP:$ CNY:¥ COP:$ CRC:₡ CUP:$ "
      "CZK:Kč DJF:Fdj DKK:kr. DOP:RD$ DZD:د.ج. EGP:ج.م. ERN:Nfk ETB:Br EUR:€ FJD:FJ$ GBP:£ GEL:₾ GHS:GH₵ "
      "GTQ:Q HKD:HK$ HNL:L HTG:g HUF:Ft IDR:Rp ILS:₪ INR:₹ IQD:د.ع. IRR:ریال ISK:kr JMD:$ JOD:د.أ. JPY:¥ "
      "KES:Ksh KGS:сом KHR:៛ KRW:₩ KWD:د.ك. KZT:₸ LAK:₭ LBP:ل.ل. LKR:රු LYD:د.ل. MAD:د.م. MGA:Ar MKD:ден "
      "MMK:K MNT:₮ MOP:MOP$ MUR:₨ MVR:ރ. MXN:$ MYR:RM NGN:₦ NIO:C$ NOK:kr NPR:रू NZD:$ OMR:ر.ع. PAB:B/. "
      "PEN:S/ PGK:K PHP:₱ PKR:Rs PLN:zł PYG:Gs. QAR:ر.ق. RON:Lei RSD:дин RUB:₽ RWF:FRw SAR:ر.س SCR:SR "
      "SDG:ج.س. SEK:kr SGD:$ SOS:S SSP:£ SYP:ل.س. THB:฿ TJS:сом. TMT:m TND:د.ت. TOP:T$ TRY:₺ TTD:$ TWD:NT$ "
      "TZS:TSh UAH:₴ UGX:USh USD:$ UYU:$ UZS:soʻm VES:Bs. VND:₫ VUV:VT WST:WS$ XAF:FCFA XCD:$ XOF:CFA "
      "XPF:FCFP YER:ر.ي. ZAR:R ZMW:K ";
  const std::string entry = fmt::format(" {}:", code);
  const size_t found = code.size() == 3 ? Symbols.find(entry) : Symbols.npos;
  if (found == Symbols.npos) return "";
  const size_t start = found + entry.size();
  return Symbols.substr(start, Symbols.find(' ', start) - start);
}

void Device::Vibrate() { ++vibration_count; }

void Device::SetClipboard(const std::string& text) {
  clipboard = text;
  if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

std::string Device::Clipboard() {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return clipboard;
  char* text = SDL_GetClipboardText();
  const std::string copied = text ? text : "";
  SDL_free(text);
  return copied;
}

// Runs Device::opener with the address as its only argument, without a shell. Characters that addresses can't contain
// are escaped, as browsers do.
static bool RunOpener(const std::string& address) {
  // Calls waitpid for the openers that have ended, so that they don't remain as zombie processes.
  static std::vector<pid_t> running_openers;
  std::erase_if(running_openers, [](pid_t process) { return waitpid(process, nullptr, WNOHANG) != 0; });

  std::string opener = Device::opener, argument = EscapeUri(address, ":/?#[]@!$&'()*+,;=%");
  char* arguments[] = {opener.data(), argument.data(), nullptr};
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  // The opener gets only the standard streams, none of the game's files and connections.
  posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
  pid_t process = 0;
  const bool succeeded = posix_spawnp(&process, opener.c_str(), &actions, nullptr, arguments, environ) == 0;
  posix_spawn_file_actions_destroy(&actions);
  if (succeeded) running_openers.push_back(process);
  return succeeded;
}

static bool HasScheme(const std::string& address, std::string_view scheme) {
  return address.size() > scheme.size() && strncasecmp(address.data(), scheme.data(), scheme.size()) == 0;
}

bool Device::OpenInBrowser(const std::string& address) {
  return (HasScheme(address, "http://") || HasScheme(address, "https://")) && RunOpener(address);
}
bool Device::OpenMail(const std::string& address) { return HasScheme(address, "mailto:") && RunOpener(address); }

}  // namespace engine
