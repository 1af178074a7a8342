#include "account/game_news_info.h"

#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "protocol/profile_generated.h"
#include "tables/text_tables.h"

GameNewsInfo::GameNewsInfo(const NetworkVeltrane::NewsInfo& record) {
  if (record.No() > 0) SetData(record);
}

GameNewsInfo::GameNewsInfo(int Number, GMNewsType Type, GMNewsTypeImg ImageType, const DateTime& TempUpdateDate,
    const std::string& TempLinkTitle, const std::string& TempLinkURL, const std::string& TempNewsTitle,
    const std::string& TempNewsDesc, bool Read)
    : NewsNo(Number),
      NewsType(Type),
      NewsImageType(ImageType),
      UpdateDate(static_cast<std::int64_t>(SystemDef::ConvertToUnixTimestamp(TempUpdateDate))),
      LinkTitle(TempLinkTitle),
      LinkURL(TempLinkURL),
      NewsTitle(TempNewsTitle),
      NewsDesc(TempNewsDesc) {
  SetDerivedFields(Read);
}

void GameNewsInfo::SetData(const NetworkVeltrane::NewsInfo& record) {
  NewsNo = record.No();
  NewsType = record.EType();
  NewsImageType = record.ETypeImg();
  UpdateDate = record.TUpdateDate();
  LinkTitle = record.SLinkTitle();
  LinkURL = record.SLinkURL();
  NewsTitle = record.SNewsTitle();
  NewsDesc = record.SNewsBody();
  SetDerivedFields(record.NNew() == 0);
}

// For pictures, the server tells whether the player has read them; for texts, the device remembers it.
void GameNewsInfo::SetDerivedFields(bool read) {
  constexpr int PictureNews = 100000;  // NOTICEDATA id of all news with pictures
  for (std::string* text : {&LinkTitle, &NewsTitle, &NewsDesc})
    *text = ParseHtmlString(TBL::Text(*text, *text));  // the text may be a key of the text table
  IsRead = NewsType == GMNewsType::Image ? read : User().IsAlreadyReadGameNews(NewsNo);
  const int notice_id = NewsType == GMNewsType::Normal ? static_cast<int>(NewsImageType) : PictureNews;
  if (const auto row = TBL::NOTICEDATA_TABLE::FindById(notice_id)) ShowOrder = row->Priority;
}

std::string GameNewsInfo::ParseHtmlString(std::string text) {
  static constexpr std::pair<std::string_view, std::string_view> Tags[] = {
      {"<c:", "<color=#"}, {"</c>", "</color>"}, {"<bc:", "<b><color=#"}, {"</bc>", "</color></b>"}};
  for (const auto& [news_tag, label_tag] : Tags)
    for (size_t begin = 0; (begin = text.find(news_tag, begin)) != text.npos; begin += label_tag.size())
      text.replace(begin, news_tag.size(), label_tag);
  return text;
}
