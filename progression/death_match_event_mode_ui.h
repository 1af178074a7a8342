#pragma once
#include "lobby/battle_entry_page.h"
#include "progression/event_mode_manager.h"
#include "protocol/enums.h"
#include "ui/daily_content.h"

class EventModeItem;
class EventModeRankingItem;

// The page of the death match event. Shows the player's winning streak, the reward for the next win, and the players
// with the longest streaks.
class DeathMatchEventModeUI : public BattleEntryPage, public ShowsDailyContent {
 public:
  Ref<Label> TitleText, DescText, BestRankingTitleText;
  Ref<SceneObject> MyWinCountInfoObject;
  Ref<Label> MyWinCountInfoText;
  Ref<SceneObject> RankingListContents;
  Ref<SceneObject> EnterBattleOn, EnterBattleOff;
  Ref<Label> DeathMatchTicketOnText, DeathMatchTicketOffText;
  Ref<Label> NoExistRankingListText;
  Ref<SceneObject> RewardItemObject_1, RewardItemObject_2;
  Ref<Picture> RewardItem_1, RewardItem_2;
  Ref<Label> RewardItemCount_1, RewardItemCount_2;
  // After a battle, icons of the rewards fly from here to the displays of the player's gold, jewels and so on.
  Ref<SceneObject> RewardEffectObject;
  Ref<EventModeItem> CurrentEventModeItem;
  Shared<EventModeGameInfo> CurrentEventModeInfo;
  List<Ref<EventModeRankingItem>> DeathMatchRankingItemList;

  void SetEventModeInfo(int event_mode_id);
  void RefreshUI();
  void RefreshDeathMatchRankingInfo();
  void RefreshRewardItemInfo();
  void RefreshRewardItemUI(SceneObject& object, Picture& icon, Label& count_text, int item_id, int item_count);
  void RefreshTicketInfo() { RefreshBattleEnterButtonState(); }
  void RefreshBattleEnterButtonState();
  void ShowDeathMatchMatchingUI(BattleZoneType type);
  Vector3 GetRewardEffectPosition() const;
  void OnClickEnterBattle();
  void OnClickBack() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;

  void RefreshDailyContent() override { RefreshTicketInfo(); }
  void OnShown() override;
  void OnFrame() override;
};
