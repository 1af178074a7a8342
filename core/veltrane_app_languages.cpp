#include "core/useable_language_manager.h"
#include "core/veltrane_app.h"
#include "engine/device.h"
#include "engine/format.h"
#include "engine/preferences.h"

std::string VeltraneApp::GetStringTableFileName() const {
  if (UseLanguageType == SystemLanguage::Korean) return "STRINGTABLEDATA";
  std::string name(engine::NameOf(UseLanguageType));
  std::ranges::transform(name, name.begin(), [](char c) { return static_cast<char>(std::toupper(c)); });
  return "STRINGTABLEDATA_" + name;
}
