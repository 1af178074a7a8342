#include "account/game_news_info.h"

#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "protocol/profile_generated.h"
#include "tables/text_tables.h"

GameNewsInfo::GameNewsInfo(const NetworkVeltrane::NewsInfo& record) {
  if (record.No() > 0) SetData(record);
}

GameNewsInfo::GameNewsInfo(int number, GMNewsType type, GMNewsTypeImg image_type, const DateTime& update_date,
    const std::string& link_title, const std::string& link_url, const std::string& title, const std::string& text,
    bool is_picture_read)
    : NewsNo(number),
      NewsType(type),
      NewsImageType(image_type),
      UpdateDate(static_cast<std::int64_t>(SystemDef::ConvertToUnixTimestamp(update_date))),
      LinkTitle(link_title),
      LinkURL(link_url),
      NewsTitle(title),
      NewsDesc(text) {
  SetDerivedFields(is_picture_read);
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

void GameNewsInfo::SetDerivedFields(bool is_picture_read) {
  for (std::string* text : {&LinkTitle, &NewsTitle, &NewsDesc})
    *text = ParseHtmlString(TBL::Text(*text, *text));  // the text may be a key of the text table
  // The server stores which news of the type Image were read. The device stores which other news were read.
  IsRead = NewsType == GMNewsType::Image ? is_picture_read : User().IsAlreadyReadGameNews(NewsNo);
  const int notice_id =
      NewsType == GMNewsType::Normal ? static_cast<int>(NewsImageType) : TBL::NOTICEDATA::PictureNewsID;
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
