#pragma once
// Settings that are kept on the device between runs.
#include <string>

namespace engine {

// Never log or show the values for which IsSecret returns true: they are login credentials.
class Preferences {
 public:
  // The Get functions return `fallback` if the key is missing or its value has another type.
  static int GetInt(const std::string& key, int fallback = 0);
  static float GetFloat(const std::string& key, float fallback = 0);
  static std::string GetString(const std::string& key, const std::string& fallback = "");
  static void SetInt(const std::string& key, int value);
  static void SetFloat(const std::string& key, float value);
  static void SetString(const std::string& key, const std::string& value);
  static bool Has(const std::string& key);
  static void Delete(const std::string& key);
  static void DeleteAll();
  static void Save();        // writes changes to the disk now, instead of a second after the change
  static bool SaveFailed();  // whether the last attempt to save failed; saving is tried again every second

  static bool IsSecret(const std::string& key);
};

}  // namespace engine
