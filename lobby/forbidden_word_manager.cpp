#include "lobby/forbidden_word_manager.h"

#include <clocale>
#include <cwctype>

#include "core/veltrane_app.h"
#include "tables/text_tables.h"

namespace {

// Of all letters that have a small form, not only those of English.
std::string ToLower(const std::string& text) {
  static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  const locale_t before = uselocale(letters);
  std::wstring wide(text.size() + 1, L'\0');
  const size_t length = std::mbstowcs(wide.data(), text.c_str(), wide.size());
  std::string lower = text;
  if (length != static_cast<size_t>(-1)) {
    for (wchar_t& letter : wide) letter = static_cast<wchar_t>(std::towlower(static_cast<wint_t>(letter)));
    lower.resize(length * 4 + 1);
    lower.resize(std::wcstombs(lower.data(), wide.c_str(), lower.size()));
  }
  uselocale(before);
  return lower;
}

}  // namespace

void ForbiddenWordManager::ReRoad_ForbiddenWordTable() {
  NickNameList.clear();
  for (const auto& row : engine::FromJson<List<TBL::FILTERLINGWORDDATA>>(VeltraneApp::LoadTable("FILTERLINGWORDDATA")))
    NickNameList.push_back(row.Words);
}

bool ForbiddenWordManager::IsUse_NickName(const std::string& nick_name) const {
  const std::string lower = ToLower(nick_name);
  return !lower.empty() &&
         std::ranges::none_of(NickNameList, [&](const std::string& word) { return lower.find(word) != lower.npos; });
}
