#include "account/user_post_info.h"
#include "progression/mail_packets.h"
#include "progression/mail_ui.h"
#include "protocol/mail_generated.h"
#include "tests/lobby/screens.h"
#include "ui/item_icon.h"
#include "ui/window_opener.h"

using namespace NetworkVeltrane;

struct MailTest : tests::Screens {
  static MailUI& mailbox() { return *UI().mailUI; }
  static bool IsMailOpen() { return UI().mailPopup && UI().mailPopup->object().active(); }
  static void ReceiveMails(const std::vector<int>& ids) {
    RecordList<PostInfo> mails;
    for (const int id : ids)
      mails.push_back({.PostID = id,
          .Sender = "Nollo",
          .Title = "mail " + std::to_string(id),
          .Body = "text",
          .CreateTime = Now,
          .EndTime = Now + 93'660,
          .ItemInfoList = std::vector{Record<ItemInfo>(1, 500)}});
    Receive<S2C_User_Post_Data>(0, mails);
  }
  void SetUp() override {
    Screens::SetUp();
    PacketHandler::Instance().InitHandler();
    Open();
    ReceiveMails({4, 5, 6});
    UI().SetMailUI();
  }
};

TEST_F(MailTest, AMailCanBeReadAndItsItemsTakenAfterTheListHasChanged) {
  EXPECT_EQ(*mailbox().MailCount->text, "3/100");
  EXPECT_EQ(*mailbox().slotList[0]->Time->text, "1일 2시간");
  mailbox().slotList[1]->OnClick();
  ReceiveMails({5, 6});  // mail 4 has expired
  EXPECT_EQ(*mailbox().MailCount->text, "2/100");
  Receive<S2C_User_Post_Read>(0, 5);
  EXPECT_FALSE(mailbox().slotList[0]->RedDot->active());
  EXPECT_TRUE(mailbox().slotList[1]->RedDot->active());
  ASSERT_TRUE(IsMailOpen());
  EXPECT_EQ(*UI().mailPopup.As<MailPopup>()->Title->text, "mail 5");
  const int gold = User().m_iGold;
  Network().TryBeginRequest<C2S_User_Post_Get>();
  Receive<S2C_User_Post_Get>({.PostID = 5, .ChangedItemInfoList = std::vector{Record<ItemInfo>(1, 500)}});
  EXPECT_EQ(User().m_iGold, gold + 500);
  EXPECT_EQ(*mailbox().MailCount->text, "1/100");
  EXPECT_FALSE(mailbox().slotList[1]->object().active());
  EXPECT_FALSE(Network().CanBeginRequest<C2S_User_Post_Get>());
  Run(0.6f);  // the next mail's items can be taken half a second after the answer
  EXPECT_TRUE(Network().CanBeginRequest<C2S_User_Post_Get>());
  Receive<S2C_User_Post_Data>({.Result = 1});
  EXPECT_EQ(*mailbox().MailCount->text, "0/100") << "the mailbox must be emptied if the server reports an error";
}

TEST_F(MailTest, AMailShowsAllItsItems) {
  UserPostInfo mail;
  for (const int count : {12, 3}) {
    mail.ItemInfoList = List<UserItemInfo>(static_cast<size_t>(count), {1, 500});
    const Ref<MailPopup> popup = OpenWindow<MailPopup>("MailBoxPopup", mail);
    Run(0.5f);
    EXPECT_EQ(std::ranges::count_if(popup->itemList, [](const auto& icon) { return icon->shown(); }), count);
    const engine::Rect view = engine::AreaOf(popup->itemScroll->object());
    const auto x_of = [&](int index) {
      return engine::LocalPoint(popup->itemScroll->object(), engine::WorldPosition(popup->itemList[index]->object())).x;
    };
    EXPECT_GT(x_of(0), view.x);
    popup->itemScroll->SetHorizontalPosition(1);
    EXPECT_LT(x_of(count - 1), view.x + view.width);
    popup->OnClick_Close();
    Run(0.5f);
  }
}

TEST_F(MailTest, ALateAnswerOpensAMailOnlyIfThePlayerStillWaitsForIt) {
  const auto press = [](size_t index) { mailbox().slotList[index]->OnClick(); };
  // The player has closed the mailbox.
  press(0);
  mailbox().OnClick_Close();
  Receive<S2C_User_Post_Read>(0, 4);
  EXPECT_FALSE(IsMailOpen());
  UI().SetMailUI();
  EXPECT_FALSE(mailbox().slotList[0]->RedDot->active());

  // The player has closed the mailbox and opened it again.
  press(1);
  mailbox().OnClick_Close();
  UI().SetMailUI();
  Receive<S2C_User_Post_Read>(0, 5);
  EXPECT_FALSE(IsMailOpen());

  // The player has opened another mail.
  press(2);
  press(0);  // this mail opens at once, since it was read before
  Receive<S2C_User_Post_Read>(0, 6);
  ASSERT_TRUE(IsMailOpen());
  EXPECT_EQ(*UI().mailPopup.As<MailPopup>()->Title->text, "mail 4");

  // The open mail stays open when the items of another mail are taken, but not when it expires itself.
  Receive<S2C_User_Post_Get>({.PostID = 5});
  EXPECT_TRUE(IsMailOpen());
  ReceiveMails({6});
  Run(1);
  EXPECT_FALSE(IsMailOpen()) << "the mail has expired";
}
