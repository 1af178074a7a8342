#include "lobby/forbidden_word_manager.h"

#include "app/veltrane_app.h"
#include "core/json_wrapper.h"
#include "engine/letters.h"
#include "tables/text_tables.h"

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
