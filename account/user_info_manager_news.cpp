// The functions of UserInfoManager for news. The device stores which news items the player has read, as a text with one
// character for each item. The text covers a group of 64 items with consecutive numbers. When the first item of the
// next group arrives, a new text begins.
#include "account/game_news_info.h"
#include "account/user_info_manager.h"
#include "core/device_config_manager.h"
#include "protocol/profile_generated.h"

static constexpr int HistoryLength = 64;
static constexpr const char *HistoryKey = "GameNewsReadHistory", *GroupKey = "GameNewsReadHistoryVer";

void UserInfoManager::ResetGameNewsReadHistoryInfo() { GameNewsReadHistory = std::string(HistoryLength, '0'); }

void UserInfoManager::InitializeGameNewsReadHistoryInfo(int group) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  GameNewsReadHistory = device.GetString(HistoryKey, "");
  GameNewsReadHistoryVer = device.GetInt(GroupKey, -1);
  if (GameNewsReadHistoryVer >= group && GameNewsReadHistory.size() == HistoryLength) return;
  ResetGameNewsReadHistoryInfo();
  device.SetString(HistoryKey, GameNewsReadHistory);
  GameNewsReadHistoryVer = group;
  device.SetInt(GroupKey, group);
}

bool UserInfoManager::IsAlreadyReadGameNews(int news_no) const {
  return news_no < 0 || GameNewsReadHistory.empty() || GameNewsReadHistory[news_no % HistoryLength] == '1';
}

void UserInfoManager::SaveGameNewsReadHistory(int news_no) {
  if (news_no < 0 || GameNewsReadHistory.empty()) return;
  GameNewsReadHistory[news_no % HistoryLength] = '1';
  DeviceConfigManager::Instance().SetString(HistoryKey, GameNewsReadHistory);
}

void UserInfoManager::AddGameNewsInfo(const NetworkVeltrane::NewsInfo& info) {
  if (const int group = info.No() / HistoryLength; GameNewsReadHistory.empty() || GameNewsReadHistoryVer < group)
    InitializeGameNewsReadHistoryInfo(group);
  if (const auto existing = First(GameNewsList, &GameNewsInfo::NewsNo, info.No()))
    existing->SetData(info);
  else
    GameNewsList.push_back(std::make_shared<GameNewsInfo>(info));
}

void UserInfoManager::AddGameNewsInfo(int number, GMNewsType type, GMNewsTypeImg image_type,
    const DateTime& update_date, const std::string& link_title, const std::string& link_url,
    const std::string& news_title, const std::string& news_desc, bool is_read) {
  if (First(GameNewsList, &GameNewsInfo::NewsNo, number)) return;
  const auto news = std::make_shared<GameNewsInfo>(
      number, type, image_type, update_date, link_title, link_url, news_title, news_desc, is_read);
  news->IsRead = is_read;  // the constructor ignores `is_read` if the news item is a text
  GameNewsList.push_back(news);
}

List<Shared<GameNewsInfo>> UserInfoManager::GetSortedByShowOrder(GMNewsType type) const {
  List<Shared<GameNewsInfo>> sorted;
  std::ranges::copy_if(
      GameNewsList, std::back_inserter(sorted), [&](const auto& news) { return news->NewsType == type; });
  std::ranges::stable_sort(sorted, {}, [](const auto& news) { return news->ShowOrder; });
  return sorted;
}

Shared<GameNewsInfo> UserInfoManager::GetImageNewsInfo() const {
  return First(GameNewsList, &GameNewsInfo::NewsType, GMNewsType::Image);
}

int UserInfoManager::GetGameNewsInfoCount(GMNewsType type) const {
  return static_cast<int>(std::ranges::count(GameNewsList, type, [](const auto& news) { return news->NewsType; }));
}

int UserInfoManager::GetGameNewsRedDotCount(GMNewsType type) const {
  if (type == GMNewsType::None) return 0;
  return static_cast<int>(
      std::ranges::count_if(GameNewsList, [&](const auto& news) { return news->NewsType == type && !news->IsRead; }));
}
