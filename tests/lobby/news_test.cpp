#include "account/game_news_info.h"
#include "core/device_config_manager.h"
#include "lobby/image_news_ui.h"
#include "lobby/normal_news_info.h"
#include "lobby/normal_news_ui.h"
#include "protocol/profile_generated.h"
#include "tests/lobby/screens.h"

using NetworkVeltrane::NewsInfo, NetworkVeltrane::RecordList, NetworkVeltrane::S2C_User_GM_News;

namespace {

struct NewsTest : tests::Screens {
  static void AddNews(int number, int order, const std::string& title, GMNewsTypeImg kind = GMNewsTypeImg::Normal) {
    User().AddGameNewsInfo(number, GMNewsType::Normal, kind, DateTime(2026, 3, 5), "", "", title, "text", false);
    User().GameNewsList.back()->ShowOrder = order;
  }
  // Returns the titles of all rows, with "-" for a hidden row.
  static std::string RowTitles(const NormalNewsUI& news) {
    std::string titles;
    for (const auto& row : news.NormalNewsList) titles += row->object().active() ? *row->NewsTitleText->text : "-";
    return titles;
  }
};

TEST_F(NewsTest, NewsAreSortedAndNewsOfAnUnknownKindAreHidden) {
  AddNews(1, 5, "A");
  AddNews(2, 1, "B");
  AddNews(3, 5, "C");
  AddNews(4, 6, "D", GMNewsTypeImg{99});  // a kind that the client doesn't know
  AddNews(5, 7, "E");
  const auto news = NormalNewsUI::ShowNormalNewsUI();
  EXPECT_EQ(RowTitles(*news), "BAC-E");
  for (const auto& [utc_offset, date] : {std::pair{9, "UPDATE - 2026/03/05"}, std::pair{-8, "UPDATE - 2026/03/04"}}) {
    engine::Device::SetUnixTime(Now, utc_offset * 3600);
    news->Refresh();
    EXPECT_EQ(*news->NormalNewsList[0]->UpdateDateText->text, date) << "the date in the player's time zone";
  }
  User().GameNewsList.resize(2);
  news->Refresh();
  EXPECT_EQ(RowTitles(*news), "BA---");
}

TEST_F(NewsTest, OpeningANewsMarksItAsRead) {
  AddNews(1, 1, "A");
  const auto news = NormalNewsUI::ShowNormalNewsUI();
  const auto row = news->NormalNewsList[0];
  EXPECT_TRUE(row->NewMarkImage->object().active());
  row->OnClickNewsInfo();
  EXPECT_FALSE(row->NewMarkImage->object().active());
  EXPECT_TRUE(User().IsAlreadyReadGameNews(1));
  EXPECT_EQ(*news->NewsInfo_TitleText->text, "A");
  EXPECT_FALSE(news->NewsInfo_GotoLinkBtn->object().active());
  news->OnClickNewsInfoClose();
  EXPECT_FALSE(news->NewsInfoObject->active());
}

TEST_F(NewsTest, EscapeClosesTheTextBeforeTheWindow) {
  AddNews(1, 1, "A");
  const auto news = NormalNewsUI::ShowNormalNewsUI();
  news->NormalNewsList[0]->OnClickNewsInfo();
  Run(0.3f);
  Popups().CloseLastPopup();
  EXPECT_FALSE(news->NewsInfoObject->active());
  EXPECT_TRUE(UI().PreviousScreen->shown())
      << "a picture of the open text must fade out over the window, so that the text does not vanish at once";
  EXPECT_FALSE(news->IsClosing());
  Popups().CloseLastPopup();
  EXPECT_TRUE(news->IsClosing());
}

TEST_F(NewsTest, TheListShowsNewsThatArriveWhileATextIsOpen) {
  AddNews(1, 1, "A");
  UI().ShowGameNormalNewsUI();
  const NormalNewsUI& news = *UI().GameNormalNewsUI;
  news.NormalNewsList[0]->OnClickNewsInfo();
  RecordList<NewsInfo> all;
  for (const int number : {1, 2})
    all.push_back({.No = number,
        .EType = GMNewsType::Normal,
        .ETypeImg = GMNewsTypeImg::Event,
        .TUpdateDate = Now,
        .SNewsTitle = std::to_string(number)});
  Receive<S2C_User_GM_News>(all);
  EXPECT_EQ(RowTitles(news), "12");
  EXPECT_TRUE(news.NewsInfoObject->active()) << "the text stays open";
}

TEST_F(NewsTest, NewsOpenAutomaticallyOnceADay) {
  DeviceConfigManager::Instance().DeleteKey("PrevShowGMNews");
  const auto show_state_after_receiving = [](const std::string& title) {
    Receive<S2C_User_GM_News>(RecordList<NewsInfo>{{.No = 3,
        .EType = GMNewsType::Normal,
        .ETypeImg = GMNewsTypeImg::Event,
        .TUpdateDate = Now,
        .SNewsTitle = title}});
    return User().CurrentGameNewsShowState;
  };
  EXPECT_EQ(show_state_after_receiving("<c:ff0000>red</c>"), GameNewsShowState::NeedAutoShow);
  EXPECT_EQ(User().GameNewsList.at(0)->NewsTitle, "<color=#ff0000>red</color>")
      << "the client converts the server's colour tags";
  User().CurrentGameNewsShowState = GameNewsShowState::None;  // a restart of the game resets this state
  EXPECT_EQ(show_state_after_receiving("again"), GameNewsShowState::AutoShowComplete);
  EXPECT_EQ(User().GameNewsList.size(), 1) << "the second message replaces the first one";
}

}  // namespace
