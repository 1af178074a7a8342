#include "lobby/forbidden_word_manager.h"

#include "app/veltrane_app.h"
#include "core/json_wrapper.h"
#include "engine/unicode.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"

void ForbiddenWordManager::ReRoad_ForbiddenWordTable() {
  NickNameList.clear();
  for (const auto& row :
      JsonWrapper::FromJson<List<TBL::FILTERLINGWORDDATA>>(VeltraneApp::LoadTable("FILTERLINGWORDDATA")))
    NickNameList.push_back(row.Words);
}

bool ForbiddenWordManager::IsUse_NickName(const std::string& name) const {
  const std::string lower_name = engine::ToLower(name);
  const auto is_in_name = [&](const std::string& word) { return lower_name.find(word) != lower_name.npos; };
  return !lower_name.empty() && std::ranges::none_of(NickNameList, is_in_name);
}

bool ForbiddenWordManager::IsUse_NickName_Ticker(const std::string& name) const {
  const bool is_allowed = IsUse_NickName(name);
  if (!is_allowed) Popups().ShowRefusal(TBL::Text("Popup_Rename_Alert_Word"));
  return is_allowed;
}

bool ForbiddenWordManager::CheckingSpecialText(const std::string& text) {
  return text.find_first_of(" ~!@#$%^&*()<>=+|/\\:;?\"'{}`_.,-[]") != text.npos;
}

bool ForbiddenWordManager::CheckingSpaceText(const std::string& name) {
  return name.empty() || std::ranges::any_of(engine::ToUtf32(name), engine::IsBlank);
}
