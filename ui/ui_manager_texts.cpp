// The functions of UIManager that build and check texts. The last function does something else: it shortens the opening
// time of card packs for owners of the season pass.
#include <algorithm>

#include "app/veltrane_app.h"
#include "engine/format.h"
#include "engine/unicode.h"
#include "tables/card_pack_tables.h"
#include "tables/card_tables.h"
#include "tables/text_tables.h"
#include "ui/ui_manager.h"

std::string UIManager::GetCardSkillDescription(int card_id, int card_stats_id) {
  static constexpr size_t MaxBonuses = 4;
  const auto card = TBL::CARDDATA_TABLE::FindById(card_id);
  if (!card) return "";
  List<std::string> bonuses;
  if (const auto stats = TBL::STATSDATA_TABLE::FindById(card_stats_id)) {
    for (const int id : stats->List) {
      const auto bonus = TBL::PLUSSTATSDATA_TABLE::FindById(id);
      if (!bonus || bonus->ApplyText.empty()) continue;
      if (const auto name = TBL::STRINGTABLEDATA_TABLE::FindById(bonus->CardSkillName))
        bonuses.push_back(engine::Format(
            "<color=#00b17b>{0}</color> <color=#cd853f>({1})</color>", name->Description, bonus->ApplyText));
    }
  }
  const std::string text = TBL::Text(card->CardSkillInfo);
  // The texts have placeholders for at most MaxBonuses bonuses.
  if (bonuses.empty() || bonuses.size() > MaxBonuses) return text;
  bonuses.resize(MaxBonuses);  // adds empty strings, since `text` may have more placeholders than there are bonuses
  return engine::Format(text, bonuses[0], bonuses[1], bonuses[2], bonuses[3]);
}

bool UIManager::IsContainGlobalizationText(std::string_view text) {
  return std::ranges::any_of(engine::ToUtf32(text), engine::IsCaselessLetter);
}

std::string UIManager::TrimStringWithLengthOfByte(const std::string& text, int start, int byte_length) {
  if (static_cast<int>(text.size()) <= byte_length) return text;
  const size_t begin = std::min(static_cast<size_t>(std::max(start, 0)), text.size());
  // If the cut splits a letter, the conversion to UTF-32 and back puts U+FFFD in place of the incomplete letter.
  return engine::FromUtf32(engine::ToUtf32(text.substr(begin, static_cast<size_t>(std::max(byte_length, 0)))));
}

int UIManager::GetSeasonPassBonusCardPackOpenTime(int original_open_time) {
  return TBL::ShortenedTime(
      original_open_time, VeltraneApp::Instance().GetGameConstantDataFloatValue("SeasonPassBonusOpenTime"));
}
