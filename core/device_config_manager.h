#pragma once
#include "core/singleton.h"

// The one way to the values that the device keeps between runs. Flags are kept as 0 and 1.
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
  void Save();  // now, and not only in a moment

  bool IsFirstRunApp() const;  // the first run was recorded
  void SaveFirstRunApp();
};
