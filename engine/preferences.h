#pragma once
// Settings that are kept on the device between runs.
#include <string>

namespace engine {

// The Get functions return `fallback` when the key is missing or holds another type. Changes are written to the disk
// by Save, or by themselves after a second. However the process ends, the file is intact: either the old or the new.
//
// Login credentials are kept here, too, and are encrypted in the file. They must never be logged or shown.
class Preferences {
 public:
  static int GetInt(const std::string& key, int fallback = 0);
  static float GetFloat(const std::string& key, float fallback = 0);
  static std::string GetString(const std::string& key, const std::string& fallback = "");
  static void SetInt(const std::string& key, int value);
  static void SetFloat(const std::string& key, float value);
  static void SetString(const std::string& key, const std::string& value);
  static bool Has(const std::string& key);
  static void Delete(const std::string& key);
  static void DeleteAll();
  static void Save();
  static bool SaveFailed();  // the last attempt to save failed; it is repeated

  static bool IsSecret(const std::string& key);  // whether it is a login credential
};

}  // namespace engine
