#include "backend/game/news.h"

#include "backend/game/game_data.h"
#include "protocol/enums.h"
#include "protocol/packet.h"
#include "protocol/profile_generated.h"

using namespace NetworkVeltrane;

namespace backend {

void SendNews(Session& session, bool poster, std::int64_t now) {
  const std::int64_t today = NextDay(now) - DaySeconds;
  const auto news = [&](int number, GMNewsTypeImg image, int days_ago, const std::string& key,
                        GMNewsType type = GMNewsType::Normal) {
    return Record<NewsInfo>(
        0, number, type, image, today - days_ago * DaySeconds, "", "", key + "_Title", key + "_Text");
  };
  std::vector all{news(3, GMNewsTypeImg::Event, 0, "News_Attendance"), news(2, GMNewsTypeImg::Notice, 2, "News_Season"),
      news(1, GMNewsTypeImg::Normal, 5, "News_Welcome")};
  if (poster) all.push_back(news(4, GMNewsTypeImg::Event, 0, "News_Poster", GMNewsType::Image));
  session.Send<S2C_User_GM_News>(all);
}

}  // namespace backend
