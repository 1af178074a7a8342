#include "app/veltrane_app.h"
#include "core/device_config_manager.h"
#include "core/useable_language_manager.h"
#include "engine/device.h"
#include "engine/format.h"

namespace {
constexpr char LanguageKey[] = "USE_LANGUAGETYPE";
}

void VeltraneApp::InitializeLanguageInfo() {
  const int stored = DeviceConfigManager::Instance().GetInt(LanguageKey, -1);
  const auto wanted = static_cast<SystemLanguage>(stored < 0 ? engine::Device::language : stored);
  const bool is_useable = NetworkVeltrane::UseableLanguageManager::Instance().IsUseableLanguageType(wanted);
  UseLanguageType = is_useable ? wanted : SystemLanguage::Korean;
  if (stored < 0) DeviceConfigManager::Instance().SetInt(LanguageKey, static_cast<int>(UseLanguageType));
}

void VeltraneApp::SetUseLanguageType(SystemLanguage language) {
  if (language == UseLanguageType) return;
  UseLanguageType = language;
  DeviceConfigManager::Instance().SetInt(LanguageKey, static_cast<int>(language));
}

std::string VeltraneApp::GetStringTableFileName() const {
  if (UseLanguageType == SystemLanguage::Korean) return "STRINGTABLEDATA";
  std::string name(engine::NameOf(UseLanguageType));
  std::ranges::transform(name, name.begin(), [](char c) { return static_cast<char>(std::toupper(c)); });
  return "STRINGTABLEDATA_" + name;
}
