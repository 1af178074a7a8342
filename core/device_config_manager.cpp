#include "core/device_config_manager.h"

#include "engine/preferences.h"

using engine::Preferences;

static constexpr const char* FirstRunKey = "DEVICE_CONFIG_FIRST_RUN_APP";

int DeviceConfigManager::GetInt(const std::string& key, int default_value) const {
  return Preferences::GetInt(key, default_value);
}
float DeviceConfigManager::GetFloat(const std::string& key, float default_value) const {
  return Preferences::GetFloat(key, default_value);
}
std::string DeviceConfigManager::GetString(const std::string& key, const std::string& default_value) const {
  return Preferences::GetString(key, default_value);
}
void DeviceConfigManager::SetInt(const std::string& key, int value) { Preferences::SetInt(key, value); }
void DeviceConfigManager::SetFloat(const std::string& key, float value) { Preferences::SetFloat(key, value); }
void DeviceConfigManager::SetString(const std::string& key, const std::string& value) {
  Preferences::SetString(key, value);
}
bool DeviceConfigManager::HasKey(const std::string& key) const { return Preferences::Has(key); }
void DeviceConfigManager::DeleteKey(const std::string& key) { Preferences::Delete(key); }
void DeviceConfigManager::DeleteAll() { Preferences::DeleteAll(); }
void DeviceConfigManager::Save() { Preferences::Save(); }

// Despite its name, returns true if SaveFirstRunApp was called in this or an earlier run.
bool DeviceConfigManager::IsFirstRunApp() const { return GetInt(FirstRunKey, 0) > 0; }
void DeviceConfigManager::SaveFirstRunApp() {
  SetInt(FirstRunKey, 1);
  Save();
}
