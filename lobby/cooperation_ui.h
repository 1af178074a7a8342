#pragma once
#include "engine/motion.h"
#include "lobby/battle_entry_page.h"
#include "protocol/enums.h"
#include "ui/today.h"

class FriendlyMatchingPopup;
class ItemIcon;

// The page for co-op battles, in which two players fight the computer. Cleared rounds add up, and a number of them
// fills a bag.
class CooperationUI : public BattleEntryPage, public ShowsToday {
 public:
  Ref<Picture> CooperationBannerImage;
  Ref<Label> ChallengeCountText;
  Ref<ItemIcon> CooperationInfo;
  Ref<Label> RecordRoundText;
  Ref<Label> TotalClearRoundText;
  Ref<Picture> TotalClearRoundGauge;
  Ref<Label> TotalClearRoundGaugeText, TotalClearRoundInfoText;
  Ref<ItemIcon> ClearRoundRewardItem;
  Ref<Label> ClearRoundRewardInfoText;
  Ref<FriendlyMatchingPopup> CooperationFriendlyMatchingPopup;
  Ref<Button> QuickMatchingBtn, FriendlyMatchingBtn, ClearRoundRewardBtn;
  Ref<Button> SeasonPassBuy;  // shown while the season pass can be bought
  Ref<Picture> QuickMatchingLockImage, FriendlyMatchingLockImage;
  Ref<SceneObject> RewardEffectObject;  // where the rewards of the last battle start to fly
  int COOPTicketCount = 0;
  int EnableRecvCoopRewardClearRound = 0;  // rounds that fill one bag
  int MaxCoopTotalClearRound = 0;          // further rounds don't count
  int CoopClearRoundRewardID = 0;          // item ID of the bag
  bool IsShowChangeEffect = false;         // the gauge must still count up the rounds of the last battle
  Ref<Motion> TotalClearRoundUpdateSequence;

  void RefreshUI(bool ProcessUpdateEffect);
  void UpdateTotalClearRoundUI(int StartClearCount, int ChangeClearCount, int MaxRewardCount);
  void ShowCooperationMatchingUI(BattleZoneType type);
  void SetCreateFriendlyMatchingRoomID(int RoomID);
  void SetFriendlyMatchingExit();
  void SetFriendlyMatchingComplete();
  Vector3 GetRewardEffectPosition() const;

  void OnClickQuickMatching();
  void OnClickJoinPlay();
  void OnClickRecvClearReward();
  void OnClickLobby() { OnClickClose(); }
  void OnClickNolloPass();
  void OnClickClose(Action<> CallBack = nullptr) override;

  void RefreshToday() override;
  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  struct Progress {
    int rounds = 0;  // cleared rounds that count towards the next bag
    float part = 0;
    int bags = 0;
  };
  Progress ProgressOf(int cleared) const;
  void ShowBags(int bags, int most);
  void UpdateTotalClearRoundInfo(int from, int to);
  void StopCounting();
  void RefreshTries();
  bool HasTicket() const;

  Ref<Motion> counting_;
};

class CoopRewardItem : public Component {
 public:
  Ref<Picture> Block, RecvRewardCheck;
  Ref<Label> RoundText;
  Ref<ItemIcon> RewardItemIcon;
};
