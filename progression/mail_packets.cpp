#include "progression/mail_packets.h"

#include "account/apps_flyer_manager.h"
#include "account/user_info_manager.h"
#include "account/user_post_info.h"
#include "core/coroutine_ex.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "progression/mail_ui.h"
#include "protocol/mail_generated.h"
#include "tables/text_tables.h"
#include "ui/reward_show.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendMailRead(int mail_id) { SendUnlessPendingFor<C2S_User_Post_Read>(/*key=*/mail_id, mail_id); }
void GetMailItem(int mail_id) { SendUnlessPending<C2S_User_Post_Get>(mail_id); }

// ---- messages from the server ----

namespace {

constexpr float PauseAfterAnswer = 0.5f;  // seconds from the answer until the player can take the items of another mail

// Updates the mailbox, and closes the popup of a mail that no longer exists.
void RefreshMailScreens() {
  if (const auto mailbox = UI().mailUI) mailbox->Refresh();
  const auto popup = UI().mailPopup.As<MailPopup>();
  if (popup && popup->object().active() && !User().GetPostInfo(popup->PostID)) popup->OnClick_Close();
  RefreshDot(RedDotContentsType::Mail);
}

void OnUserPostData(const S2C_User_Post_Data& notice) {
  User().UserPostInfoList.clear();
  if (notice.Result() == 0)
    for (const PostInfo* mail : notice.PostInfoList()) User().AddPostInfo(*mail);
  RefreshMailScreens();
  if (notice.Result() != 0)
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Request", "OnUserPostData error result Num : {0}", notice.Result()));
}

void OnUserPostRead(const S2C_User_Post_Read& answer) {
  Network().EndRequest<C2S_User_Post_Read>();
  if (answer.Result() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Request", "OnUserPostRead error result Num : {0}", answer.Result()));
    return;
  }
  if (const auto mail = User().GetPostInfo(answer.PostID())) {
    mail->Read = true;
    if (const auto mailbox = UI().mailUI) mailbox->OnRead(mail);
  }
  RefreshDot(RedDotContentsType::Mail);
}

void OnUserPostGet(const S2C_User_Post_Get& answer) {
  const engine::Finally allow_next_request{[] {
    CoroutineEx::StartWaitThenCallback(
        PauseAfterAnswer, {&Network(), [] { Network().EndRequest<C2S_User_Post_Get>(); }});
  }};
  if (answer.Result() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Reward", "OnUserPostGet error result Num : {0}", answer.Result()));
    return;
  }
  AppsFlyerManager::Instance().SendAFEventOnce("AF_FirstPostGet", AFEvent::FIRST_POST_GET);
  const Reward reward = AddRewardToAccount(answer);
  std::erase_if(User().UserPostInfoList, [&](const auto& mail) { return mail->PostID == answer.PostID(); });
  RefreshMailScreens();
  ShowReward(reward, UI().mailUI ? engine::WorldPosition(UI().mailUI->object()) : Vector3());
}

}  // namespace

void PacketHandler::AddMailHandlers() { AddAction(OnUserPostData, OnUserPostRead, OnUserPostGet); }

}  // namespace NetworkVeltrane
