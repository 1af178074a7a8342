#pragma once
#include "core/singleton.h"

// The settings that the device keeps between runs. Flags are stored as 0 and 1.
class DeviceConfigManager : public Singleton<DeviceConfigManager> {
 public:
  int GetInt(const std::string& key, int defaultValue) const;
  float GetFloat(const std::string& key, float defaultValue) const;
  std::string GetString(const std::string& key, const std::string& defaultValue) const;
  void SetInt(const std::string& key, int value);
  void SetFloat(const std::string& key, float value);
  void SetString(const std::string& key, const std::string& value);
  bool HasKey(const std::string& key) const;
  void DeleteKey(const std::string& key);
  void DeleteAll();
  void Save();  // writes changes to the disk at once, and not only after a second

  bool IsFirstRunApp() const;  // despite its name, true if SaveFirstRunApp was called in this or an earlier run
  void SaveFirstRunApp();
};
