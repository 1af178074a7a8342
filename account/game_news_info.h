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
  GMNewsTypeImg NewsImageType{};  // the topic of a text, such as Event; each topic has its own icon
  std::int64_t UpdateDate = 0;    // Unix seconds
  std::string LinkTitle, LinkURL, NewsTitle, NewsDesc;
  bool IsRead = true;
  int ShowOrder = -1;

  GameNewsInfo() = default;
  explicit GameNewsInfo(const NetworkVeltrane::NewsInfo& record);
  GameNewsInfo(int number, GMNewsType type, GMNewsTypeImg image_type, const DateTime& update_date,
      const std::string& link_title, const std::string& link_url, const std::string& title, const std::string& text,
      bool is_picture_read);
  void ResetData() { *this = {}; }
  void SetData(const NetworkVeltrane::NewsInfo& record);
  // Replaces tags such as <c:FF0000> by tags that Label can show, such as <color=#FF0000>.
  static std::string ParseHtmlString(std::string text);

 private:
  // Prepares the texts for display, and sets IsRead and ShowOrder. For a picture, IsRead becomes `is_picture_read`. For
  // a text, the device stores whether the player has read it.
  void SetDerivedFields(bool is_picture_read);
};
