#include "backend/game/news.h"

#include "backend/game/game_data.h"
#include "protocol/enums.h"
#include "protocol/packet.h"
#include "protocol/profile_generated.h"

using namespace NetworkVeltrane;

namespace backend {

void SendNews(Session& session, bool with_poster, std::int64_t now) {
  const auto news = [](int id, GMNewsTypeImg image, std::int64_t date, const std::string& key,
                        GMNewsType type = GMNewsType::Normal) {
    return Record<NewsInfo>({.No = id,
        .EType = type,
        .ETypeImg = image,
        .TUpdateDate = date,
        .SLinkTitle = "",
        .SLinkURL = "",
        .SNewsTitle = key + "_Title",
        .SNewsBody = key + "_Text"});
  };
  const std::int64_t created = session.account->created_at;
  std::vector all{news(3, GMNewsTypeImg::Event, created, "News_Attendance"),
      news(1, GMNewsTypeImg::Normal, created, "News_Welcome")};
  if (const auto season = CurrentSeason(now)) {
    // Clients store the ids of the news that the player has read. So the news about a season needs another id than the
    // news about the season before. Ids above 63 would make clients forget which news were read.
    constexpr int FirstId = 5, IdCount = 64 - FirstId;
    const int id = FirstId + season->SeasonID % IdCount;
    all.push_back(news(id, GMNewsTypeImg::Notice, StartOfDay(season->StartDay), "News_Season"));
  }
  if (with_poster) all.push_back(news(4, GMNewsTypeImg::Event, now, "News_Poster", GMNewsType::Image));
  session.Send<S2C_User_GM_News>(all);
}

}  // namespace backend
