// Messages about the season pass, new seasons and class rewards. A class is a rank. Players get its rewards for certain
// numbers of trophies.
#include "progression/season_packets.h"

#include "account/analytics_event_manager.h"
#include "account/apps_flyer_manager.h"
#include "account/season_pass_reward_info.h"
#include "account/user_info_manager.h"
#include "core/system_def.h"
#include "lobby/panel_holder.h"
#include "net/request.h"
#include "progression/class_progress_ui.h"
#include "progression/death_match_event_mode_ui.h"
#include "progression/event_mode_ui.h"
#include "progression/ranking_packets.h"
#include "progression/season_open_popup.h"
#include "progression/season_pass_ui.h"
#include "progression/season_pass_unlock_popups.h"
#include "protocol/or_empty.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "shop/send_shop_buy_game_money_popup.h"
#include "tables/progress_tables.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/reward_show.h"
#include "ui/system_popup.h"
#include "ui/ui_manager.h"

namespace NetworkVeltrane {

// ---- requests ----

void SendCollrectRewardGet(int id) { SendUnlessPending<C2S_User_CollectReward_Get>(CollectType::Trophy, id); }
void SendSeasonPassUnlock() { SendUnlessPending<C2S_User_SeasonPass_Unlock>(0); }
void SendSeasonPassGet(int tier, bool free, bool paid) {
  // SendUnlessPendingFor sends nothing while a request with the same key is unanswered. Each reward has its own key, so
  // that the player can request several rewards at once.
  const int key = 2 * tier + paid;
  SendUnlessPendingFor<C2S_User_SeasonPass_Get>(key, tier, std::uint8_t{paid}, std::uint8_t{free});
}
void SendSeasonPassGetGold() { SendUnlessPending<C2S_User_SeasonPass_GetGold>(0); }

// ---- answers ----

namespace {

// Adds the reward to the account and shows it. If the reward is a card pack, the pack is opened. Any other reward flies
// from the position `from` to the counter of gold, jewels and so on. `item` is the reward's id in the table ITEMDATA.
template <class Answer>
void TakeAndShowReward(const Answer& answer, int item, Vector3 from) {
  if (PacketHandler::GetItemType(item) == UserItemType::CardPack)
    OpenPack(item, ContentsOf(answer));
  else
    ShowReward(AddRewardToAccount(answer), from);
}

// ---- class rewards ----

void OnRecvCollectRewardData(const S2C_User_CollectReward_Data& notice) {
  User().ClearClassProgressReceivedRewardInfo();
  for (const CollectRewardInfo* reward : OrEmpty(notice.StUserCollectRewardPack()).StCollectRewardInfoList())
    User().AddClassProgressReceivedRewardInfo(reward->NID());
  RefreshDot(RedDotContentsType::ClassProgress);
}

void OnRecvCollectRewardGet(const S2C_User_CollectReward_Get& answer) {
  Network().EndRequest<C2S_User_CollectReward_Get>();
  const Ref<ClassProgressUI> page = UI().classProgressUI;
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Reward", "OnCollectRewardGet error result Num : {0}", answer.NResult()));
  } else {
    const int id = answer.StChangedCollectRewardInfo()->NID();
    User().AddClassProgressReceivedRewardInfo(id);
    AnalyticsEventManager::Instance().SendAE_TrophyReward(id);
    AppsFlyerManager::Instance().SendAFEventOnce(
        "AF_FirstRecvClassProgressReward", AFEvent::FIRST_RECV_CLASSPROGRESS_REWARD);
    if (const auto row = TBL::TROPHYCOLLECTREWARD_TABLE::FindById(id))
      TakeAndShowReward(answer, row->RewardID, page ? page->GetRewardEffectPos(id) : Vector3());
  }
  if (page) page->Refresh();
  RefreshDot(RedDotContentsType::ClassProgress);
}

// ---- the season pass ----

void OnRecvSeasonPassData(const S2C_User_SeasonPass_Data& notice) {
  User().ClearSeasonPassRewardInfo();
  for (const SeasonPassInfo* tier : notice.StSeasonPassInfoList()) User().UpdateSeasonPassRewardInfo(*tier);
  RefreshDot(RedDotContentsType::SeasonPass);
}

void OnRecvSeasonPassUnlock(const S2C_User_SeasonPass_Unlock& answer) {
  constexpr int NotEnoughJewels = 3;
  Network().EndRequest<C2S_User_SeasonPass_Unlock>();
  if (answer.NResult() == NotEnoughJewels) {
    SendShopBuyGameMoneyPopup::ShowSendShopBuyGameMoneyPopup(UserItemType::Cash, /*mentions_shortage=*/false, nullptr);
    return;
  }
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Request", "OnRecvSeasonPassUnlock error result Num : {0}", answer.NResult()));
    return;
  }
  AppsFlyerManager::Instance().SendAFEventOnce("AF_FirstSeasonPassTierClear", AFEvent::FIRST_SEASONPASSTIER_CLEAR);
  User().AddReward(ItemsOf(answer.StChangedItemInfoList()));
  User().AmountsChanged();
  // Announces the unlocked tier, unless this would cover another popup.
  if (!Popups().IsAnyOpen()) SeasonPassLockedOpen::SeasonPassLockedOpenPopup();
  RefreshDot(RedDotContentsType::SeasonPass);
}

// The answer lists all rewards that the player has taken from the tier, not only the new one. To find the new one, this
// function compares the answer with the account before updating the account.
void OnRecvSeasonPassGet(const S2C_User_SeasonPass_Get& answer) {
  Network().EndRequest<C2S_User_SeasonPass_Get>();
  const Ref<SeasonPassUI> page = UI().seasonPassUI;
  if (answer.NResult() != 0) {
    SystemPopup::ShowPopup(
        TBL::MessageWithResult("Fault_Reward", "OnRecvSeasonPassGet error result Num : {0}", answer.NResult()));
  } else {
    const SeasonPassInfo& taken = *answer.StChangedSeasonPassInfo();
    const auto known = User().GetSeasonPassRewardInfo(taken.NTier());
    const bool was_paid_reward_taken = known && known->m_bReceivedChargeReward;
    const bool is_paid_reward = taken.NGetCharge() != 0 && !was_paid_reward_taken;
    User().UpdateSeasonPassRewardInfo(taken);
    int reward = 0;
    if (const auto row = TBL::SEASONPASSDATA_TABLE::FindById(taken.NTier()))
      reward = is_paid_reward ? row->BuyRewardID : row->FreeRewardID;
    const Vector3 from = page ? page->GetRewardEffectPos(taken.NTier(), is_paid_reward) : Vector3();
    TakeAndShowReward(answer, reward, from);
  }
  if (page) page->Refresh();
  RefreshDot(RedDotContentsType::SeasonPass);
}

void OnRecvSeasonPassGetGold(const S2C_User_SeasonPass_GetGold& answer) {
  Network().EndRequest<C2S_User_SeasonPass_GetGold>();
  const Ref<SeasonPassUI> page = UI().seasonPassUI;
  if (answer.NResult() == 0) ShowReward(AddRewardToAccount(answer), page ? page->GetGoldRewardEffectPos() : Vector3());
  if (page) page->Refresh();
}

// ---- a new season ----

// Stores the new season, so that the lobby can announce it. Updates the open page if it depends on the season.
void OnRecvSeasonNotice(const S2C_User_Season_Notice& notice) {
  UI().SeasonOpenRecvData = std::make_shared<SeasonOpenData>(SeasonOpenData{.join = notice.NJoined() != 0,
      .PrevClassID = notice.NPrevClass(),
      .PrevTrophy = notice.NPrevTrophy(),
      .NowClassID = notice.NClass(),
      .NowTroph = notice.NTrophy(),
      .SeasonID = notice.NSeasonID(),
      .time = SystemDef::ConvertFromUnixTimestamp(notice.TSeasonEndTime())});
  if (UI().currentUI == CurrentUIType::SeasonPass) UI().seasonPassUI->SetSesonPass();
  if (UI().currentUI == CurrentUIType::ClassProgress) UI().classProgressUI->InitializeUI();
  if (UI().currentUI == CurrentUIType::Ranking) SendLoadRanking();
  const int event_mode_id = Network().EnteredEventModeID;
  if (UI().currentUI == CurrentUIType::AIEventMode) UI().LobbyAIEventModeUI->SetEventModeInfo(event_mode_id);
  if (UI().currentUI == CurrentUIType::DeathMatchMode) UI().LobbyDeathMatchEventModeUI->SetEventModeInfo(event_mode_id);
}

}  // namespace

void PacketHandler::AddSeasonHandlers() {
  AddAction(OnRecvCollectRewardData, OnRecvCollectRewardGet, OnRecvSeasonPassData, OnRecvSeasonPassUnlock,
      OnRecvSeasonPassGet, OnRecvSeasonPassGetGold, OnRecvSeasonNotice);
}

}  // namespace NetworkVeltrane
