#pragma once
#include "core/singleton.h"

// The settings that the device keeps between runs. Yes-or-no settings are stored as the integers 1 and 0.
class DeviceConfigManager : public Singleton<DeviceConfigManager> {
 public:
  int GetInt(const std::string& key, int default_value) const;
  float GetFloat(const std::string& key, float default_value) const;
  std::string GetString(const std::string& key, const std::string& default_value) const;
  void SetInt(const std::string& key, int value);
  void SetFloat(const std::string& key, float value);
  void SetString(const std::string& key, const std::string& value);
  bool HasKey(const std::string& key) const;
  void DeleteKey(const std::string& key);
  void DeleteAll();
  void Save();  // writes changes to the disk now; without this call, they are written a second later

  bool IsFirstRunApp() const;  // despite its name, true if SaveFirstRunApp was called in this or an earlier run
  void SaveFirstRunApp();
};
