#pragma once
// Values that the device keeps between runs, by key.
#include <string>

namespace engine {

// A key holds one type; asked for another one it gives the default, as when there is none. Changes reach the disk on
// Save, and by themselves within a second. However the process ends, the file is whole: the old one or the new one.
//
// Login credentials are kept like all else, and encrypted on the disk. Nothing may log or show them.
class Preferences {
 public:
  static int GetInt(const std::string& key, int otherwise = 0);
  static float GetFloat(const std::string& key, float otherwise = 0);
  static std::string GetString(const std::string& key, const std::string& otherwise = "");
  static void SetInt(const std::string& key, int value);
  static void SetFloat(const std::string& key, float value);
  static void SetString(const std::string& key, const std::string& value);
  static bool Has(const std::string& key);
  static void Delete(const std::string& key);
  static void DeleteAll();
  static void Save();
  static bool CantSave();  // the disk refused the last change; it is tried again

  static bool IsSecret(const std::string& key);  // a login credential
};

}  // namespace engine
