#include "engine/preferences.h"

#include <filesystem>
#include <map>
#include <optional>
#include <variant>

#include <fmt/format.h>

#include "engine/device.h"
#include "engine/engine.h"
#include "engine/files.h"
#include "engine/parse_number.h"
#include "engine/phases.h"
#include "engine/secrets.h"

namespace engine {
namespace {

// The settings file has a line for each setting: a checksum, the key and the value, separated by tabs. The value begins
// with a letter for its type: i for an int, f for a float, or t for a text. If the value is secret, it is encrypted
// together with this letter, and the letter s is put in front.
//
// The last line shows whether any lines are missing. It has no key, and its value is the letter e and the number of
// settings, such as e12.

using Value = std::variant<int, float, std::string>;

// Returns the FNV-1a hash.
std::uint32_t Checksum(std::string_view text) {
  std::uint32_t sum = 2166136261;
  for (const char c : text) sum = (sum ^ static_cast<unsigned char>(c)) * 16777619;
  return sum;
}

std::string Escape(std::string_view text) {
  std::string line;
  for (const char c : text) {
    if (c == '\\')
      line += "\\\\";
    else if (c == '\n')
      line += "\\n";
    else if (c == '\t')
      line += "\\t";
    else
      line += c;
  }
  return line;
}

// Returns the character for which an escape sequence stands. `code` is the letter after the backslash.
char EscapedCharacter(char code) {
  switch (code) {
    case 'n': return '\n';
    case 't': return '\t';
    default: return code;
  }
}

std::string Unescape(std::string_view line) {
  std::string text;
  for (size_t position = 0; position < line.size(); ++position) {
    const bool is_escaped = line[position] == '\\' && position + 1 < line.size();
    if (is_escaped) ++position;
    text += is_escaped ? EscapedCharacter(line[position]) : line[position];
  }
  return text;
}

std::string Encode(const Value& value) {
  if (const int* number = std::get_if<int>(&value)) return fmt::format("i{}", *number);
  if (const float* number = std::get_if<float>(&value)) return fmt::format("f{}", *number);
  return "t" + std::get<std::string>(value);
}

template <class T>
std::optional<Value> ReadNumber(std::string_view text) {
  const std::optional<T> number = ParseNumber<T>(text);
  return number ? std::optional<Value>(*number) : std::nullopt;
}

std::optional<Value> Decode(std::string_view text) {
  const char type = text.empty() ? ' ' : text[0];
  if (type == 'i') return ReadNumber<int>(text.substr(1));
  if (type == 'f') return ReadNumber<float>(text.substr(1));
  return type == 't' ? std::optional<Value>(std::string(text.substr(1))) : std::nullopt;
}

class Store {
 public:
  explicit Store(const std::string& folder) : folder_(folder), secrets_(folder + "/settings.key") {
    Guarded([&] { Load(); });
  }
  ~Store() { Save(); }

  const std::string& folder() const { return folder_; }
  template <class T>
  T Get(const std::string& key, const T& fallback) const {
    const auto found = values_.find(key);
    const T* value = found == values_.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : fallback;
  }
  bool Has(const std::string& key) const { return values_.contains(key); }
  void Set(const std::string& key, Value value) {
    const auto found = values_.find(key);
    if (found != values_.end() && found->second == value) return;
    values_.insert_or_assign(key, std::move(value));
    MarkChanged();
  }
  void Delete(const std::string& key) {
    if (values_.erase(key)) MarkChanged();
  }
  void DeleteAll() {
    values_.clear();
    MarkChanged();
  }

  bool save_failed() const { return save_failed_; }
  void SaveWhenDue() {
    if (save_delay_start_ && Clock::real >= *save_delay_start_ + 1) Save();
  }
  void Save() {
    if (!save_delay_start_) return;
    save_delay_start_ = Clock::real;  // if saving fails, it is tried again in a second
    save_failed_ = true;              // until all settings are saved
    Guarded([&] {
      std::string content;
      for (const auto& [key, value] : values_) {
        const std::string plain = Encode(value);
        content += MakeLine(key, Preferences::IsSecret(key) ? "s" + secrets_.Encrypt(key, plain) : plain);
      }
      ReplaceFile(FilePath(), content + MakeLine("", LastLineValue()));
      save_delay_start_ = std::nullopt;
      save_failed_ = false;
    });
  }

 private:
  std::string FilePath() const { return folder_ + "/settings"; }
  std::string LastLineValue() const { return "e" + std::to_string(values_.size()); }
  void MarkChanged() {
    if (!save_delay_start_) save_delay_start_ = Clock::real;
  }
  static std::string MakeLine(std::string_view key, std::string_view value) {
    const std::string line = Escape(key) + "\t" + Escape(value);
    return fmt::format("{:08x}\t{}\n", Checksum(line), line);
  }

  void Load() {
    bool complete = false;
    try {
      const std::optional<std::string> content = ReadFile(FilePath());
      complete = !content || ReadLines(*content);
    } catch (const std::exception& fault) {
      LogError(fault.what());
    }
    if (complete) return;
    BackUpDamagedFile();
    MarkChanged();
    LogError(fmt::format("{} was damaged: {} settings were saved from it", FilePath(), values_.size()));
  }

  // Keeps the damaged file under a second name, so that it still exists when the next save replaces the original.
  void BackUpDamagedFile() const {
    const std::string backup = FilePath() + ".damaged";
    std::error_code error;
    std::filesystem::remove(backup, error);
    std::filesystem::create_hard_link(FilePath(), backup, error);
    // Some disks don't support hard links. There, the original is renamed, and is missing until the next save.
    if (error) std::filesystem::rename(FilePath(), backup);
  }

  // Returns the key and the value, or nothing if the line is damaged.
  static std::optional<std::pair<std::string, std::string>> ReadLine(std::string_view line) {
    const size_t key_start = line.find('\t') + 1;
    const size_t value_start = line.find('\t', key_start) + 1;
    if (key_start == 0 || value_start == 0) return std::nullopt;
    const std::string key = Unescape(line.substr(key_start, value_start - 1 - key_start));
    const std::string value = Unescape(line.substr(value_start));
    // Makes the line again from its key and value, with a new checksum. If the line is damaged, the new line differs.
    const bool is_intact = MakeLine(key, value) == std::string(line) + "\n";
    return is_intact ? std::optional(std::pair(key, value)) : std::nullopt;
  }
  // Returns false if a line is damaged or missing.
  bool ReadLines(std::string_view content) {
    bool complete = true, has_valid_last_line = false;
    while (!content.empty()) {
      const size_t end = std::min(content.find('\n'), content.size());
      const auto line = ReadLine(content.substr(0, end));
      content.remove_prefix(std::min(end + 1, content.size()));
      if (!line) {
        complete = false;
        continue;
      }
      const auto& [key, stored] = *line;
      if (stored.starts_with('e')) {
        has_valid_last_line = stored == LastLineValue();
      } else if (const std::optional<Value> value = DecryptAndDecode(key, stored)) {
        values_.emplace(key, *value);
      } else {
        complete = false;
      }
    }
    return complete && has_valid_last_line;
  }
  std::optional<Value> DecryptAndDecode(const std::string& key, const std::string& stored) {
    if (!Preferences::IsSecret(key)) return Decode(stored);
    std::optional<std::string> plain;
    if (stored.starts_with('s')) Guarded([&] { plain = secrets_.Decrypt(key, stored.substr(1)); });
    return plain ? Decode(*plain) : std::nullopt;
  }

  const std::string folder_;
  Secrets secrets_;
  std::map<std::string, Value> values_;
  // SaveWhenDue saves the settings one second after this time. This is the time of the first unsaved change or, after a
  // failure, of the last attempt to save. Empty if everything is saved.
  std::optional<double> save_delay_start_;
  bool save_failed_ = false;
};

Store& Settings() {
  // The store is not destroyed when the program exits, since ~Store may need OpenSSL to encrypt settings, and OpenSSL
  // no longer works at that time. Instead, the program calls Preferences::Save before it exits.
  static auto& store = *new std::unique_ptr<Store>;
  if (!store || store->folder() != Device::data_folder) {
    store = nullptr;  // saves the settings of the previous folder
    store = std::make_unique<Store>(Device::data_folder);
  }
  return *store;
}

}  // namespace

int Preferences::GetInt(const std::string& key, int fallback) { return Settings().Get(key, fallback); }
float Preferences::GetFloat(const std::string& key, float fallback) { return Settings().Get(key, fallback); }
std::string Preferences::GetString(const std::string& key, const std::string& fallback) {
  return Settings().Get(key, fallback);
}
void Preferences::SetInt(const std::string& key, int value) { Settings().Set(key, value); }
void Preferences::SetFloat(const std::string& key, float value) { Settings().Set(key, value); }
void Preferences::SetString(const std::string& key, const std::string& value) { Settings().Set(key, value); }
bool Preferences::Has(const std::string& key) { return Settings().Has(key); }
void Preferences::Delete(const std::string& key) { Settings().Delete(key); }
void Preferences::DeleteAll() { Settings().DeleteAll(); }
void Preferences::Save() { Settings().Save(); }
bool Preferences::SaveFailed() { return Settings().save_failed(); }
bool Preferences::IsSecret(const std::string& key) { return key == "GuestToken" || key == "SubToken"; }

void SaveSettingsWhenDue() { Settings().SaveWhenDue(); }

}  // namespace engine
