// Handles messages that the server sends without a request, such as news and notices.
#include "account/user_info_manager.h"
#include "app/dev_console.h"
#include "core/device_config_manager.h"
#include "engine/format.h"
#include "lobby/attendance_check_ui.h"
#include "lobby/normal_news_ui.h"
#include "lobby/panel_holder.h"
#include "net/packet_handler.h"
#include "protocol/profile_generated.h"
#include "protocol/quest_generated.h"
#include "ui/daily_content.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {
namespace {

// Records on this device that the news opened today. Returns false if this was already recorded.
bool TryMarkNewsOpenedToday() {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const DateTime now = DateTime::Now();
  const std::string today = engine::Format("{0}/{1:D2}/{2:D2}", now.Year(), now.Month(), now.Day());
  if (device.GetString("PrevShowGMNews", "") == today) return false;
  device.SetString("PrevShowGMNews", today);
  return true;
}

void OnRecvGMNewsInfo(const S2C_User_GM_News& notice) {
  User().ClearGameNewsInfo();
  for (const NewsInfo* news : notice.StNewsInfoList()) User().AddGameNewsInfo(*news);
  // The first news after the sign-in open by themselves, but at most once a day.
  if (User().CurrentGameNewsShowState == GameNewsShowState::None)
    User().CurrentGameNewsShowState =
        TryMarkNewsOpenedToday() ? GameNewsShowState::NeedAutoShow : GameNewsShowState::AutoShowComplete;
  RefreshDot(RedDotContentsType::GameNews);
  if (const Ref<NormalNewsUI> window = UI().GameNormalNewsUI; window && window->shown()) {
    const auto open_news = window->CurShowNewsInfo;
    window->Refresh();
    window->ShowNormalNewsInfo(open_news);
  }
}

void OnRecvUserAttendanceCheckUpdate(const S2C_User_AttenInfo_Data& notice) {
  // Removes the old attendance boards, and adds their uncollected rewards to the account. If the attendance page is
  // showing one of these rewards, the page itself adds it.
  User().CollectAndClearAttendanceBoards(UI().AttendanceUI ? UI().AttendanceUI->BoardBeingRewarded() : nullptr);
  for (const AttenInfo* event : notice.StAttenInfoList()) User().AddUserAttendanceCheckInfo(*event);
  User().NeedAttendanceCheckReward = true;
  RefreshDailyContent();
}

constexpr float NoticeScrollTime = 8;      // seconds in which the text scrolls by 1080 canvas units (a phone's width)
constexpr int NoticePlayCountPlusOne = 3;  // shown twice: SetServerMSG expects one more than the number of times

void OnRecvGMNoticeMessage(const S2C_User_GM_Notice& notice) {
  if (!notice.SMessage1().empty())
    UI().SetServerMSG(std::string(notice.SMessage1()), NoticeScrollTime, NoticePlayCountPlusOne);
}

void OnUserTextShow(const S2C_User_Text_Show& notice) {
  if (!notice.SSender().empty() && !notice.SText().empty())
    Console::DevConsole::AddStaticMessageToConsole(
        engine::Format("<color=white>[UserTextShow]{0} : {1}</color>", notice.SSender(), notice.SText()));
}

}  // namespace

void PacketHandler::AddNoticeHandlers() {
  AddAction(OnRecvGMNewsInfo, OnRecvUserAttendanceCheckUpdate, OnRecvGMNoticeMessage, OnUserTextShow);
}

}  // namespace NetworkVeltrane
