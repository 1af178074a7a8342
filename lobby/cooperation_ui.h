#pragma once
#include "engine/motion.h"
#include "lobby/battle_entry_page.h"
#include "protocol/enums.h"
#include "ui/daily_content.h"

class FriendlyMatchingPopup;
class ItemIcon;

// The page for co-op battles, in which two players fight the computer. The page counts the rounds that the player has
// cleared, and gives a card pack for a certain number of them.
class CooperationUI : public BattleEntryPage, public ShowsDailyContent {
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
  Ref<SceneObject> RewardEffectObject;  // where the animation of the last battle's rewards starts
  int COOPTicketCount = 0;
  int EnableRecvCoopRewardClearRound = 0;  // number of cleared rounds for one card pack
  int MaxCoopTotalClearRound = 0;          // the count of rounds can't exceed this; taking a card pack lowers the count
  int CoopClearRoundRewardID = 0;          // item ID of the card pack
  bool IsShowChangeEffect = false;         // whether the rounds of the last battle must still be added to the gauge
  Ref<Motion> TotalClearRoundUpdateSequence;

  void RefreshUI(bool process_update_effect);
  void UpdateTotalClearRoundUI(int old_rounds, int round_change, int max_packs);
  void ShowCooperationMatchingUI(BattleZoneType type);  // returns to the lobby, and shows the matchmaking there
  void SetCreateFriendlyMatchingRoomID(int room_id);
  void SetFriendlyMatchingExit();
  void SetFriendlyMatchingComplete();
  Vector3 GetRewardEffectPosition() const;

  void OnClickQuickMatching();
  void OnClickJoinPlay();
  void OnClickRecvClearReward();
  void OnClickLobby() { OnClickClose(); }
  void OnClickNolloPass();  // called by SeasonPassBuy
  void OnClickClose(Action<> callback = nullptr) override;

  void RefreshDailyContent() override;
  void OnStart() override;
  void OnShown() override;
  void OnFrame() override;

 private:
  struct Progress {
    int rounds = 0;   // cleared rounds that count towards the next card pack
    float gauge = 0;  // from 0 to 1
    int packs = 0;    // card packs that the player can take now
  };
  Progress ProgressOf(int cleared_rounds) const;
  void ShowPacks(int packs, int max_packs);
  void UpdateTotalClearRoundInfo(int old_rounds, int total_rounds);  // counts up the number in the gauge
  void StopCounting();
  void RefreshTries();
  bool HasTicketOrShowsRefusal() const;

  Ref<Motion> number_motion_;  // counts up the number in the gauge
};

// Shows the reward for a number of cleared rounds. Not used at present: no JSON template contains this component.
class CoopRewardItem : public Component {
 public:
  Ref<Picture> Block, RecvRewardCheck;
  Ref<Label> RoundText;
  Ref<ItemIcon> RewardItemIcon;
};
