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

bool ForbiddenWordManager::IsUse_NickName(const std::string& nick_name) const {
  const std::string lower = engine::ToLower(nick_name);
  return !lower.empty() &&
         std::ranges::none_of(NickNameList, [&](const std::string& word) { return lower.find(word) != lower.npos; });
}

bool ForbiddenWordManager::IsUse_NickName_Ticker(const std::string& nick_name) const {
  const bool usable = IsUse_NickName(nick_name);
  if (!usable) Popups().Refuse(TBL::Text("Popup_Rename_Alert_Word", "사용할수 없는 문자 포함되어 있다"));
  return usable;
}

bool ForbiddenWordManager::CheckingSpecialText(const std::string& txt) {
  return txt.find_first_of(" ~!@#$%^&*()<>=+|/\\:;?\"'{}`_.,-[]") != txt.npos;
}

bool ForbiddenWordManager::CheckingSpaceText(const std::string& NickName) {
  return NickName.empty() || std::ranges::any_of(engine::ToUtf32(NickName), engine::IsBlank);
}
