#pragma once
#include "core/date_time.h"
#include "protocol/enums.h"

namespace NetworkVeltrane {
struct NewsInfo;
}

// A news item from the game's operators, either a text or a picture.
struct GameNewsInfo {
  int NewsNo = 0;
  GMNewsType NewsType{};
  GMNewsTypeImg NewsImageType{};  // the kind of news, for texts only
  std::int64_t UpdateDate = 0;    // Unix seconds
  std::string LinkTitle, LinkURL, NewsTitle, NewsDesc;
  bool IsRead = true;
  int ShowOrder = -1;

  GameNewsInfo() = default;
  explicit GameNewsInfo(const NetworkVeltrane::NewsInfo& record);
  GameNewsInfo(int Number, GMNewsType Type, GMNewsTypeImg ImageType, const DateTime& TempUpdateDate,
      const std::string& TempLinkTitle, const std::string& TempLinkURL, const std::string& TempNewsTitle,
      const std::string& TempNewsDesc, bool Read);
  void ResetData() { *this = {}; }
  void SetData(const NetworkVeltrane::NewsInfo& record);
  static std::string ParseHtmlString(std::string text);  // replaces the tags of news texts by those of Label

 private:
  void SetDerivedFields(bool read);  // translates the texts, and sets IsRead and ShowOrder
};
