#pragma once
#include "lobby/battle_entry_page.h"
#include "ui/daily_content.h"

class EventModeCard;
class EventModeItem;
class EventModeRewardItem;
class ItemIcon;
struct EventModeGameInfo;

// The page of an event in which the player fights a series of computer opponents, each with its own deck.
class EventModeUI : public BattleEntryPage, public ShowsDailyContent {
 public:
  Ref<ItemIcon> InfoObject;
  Ref<Label> TitleText, CountText, LevelTitleText, LevelEffectDescText;
  Ref<SceneObject> DeckCardGroupTransform;
  List<Ref<EventModeCard>> DeckCardList;
  Ref<ScrollView> RewardScrollRect;
  List<Ref<EventModeRewardItem>> RewardItemList;
  Ref<SceneObject> ClearObject, EnterBattleOff;
  Ref<EventModeItem> CurrentEventModeItem;  // the event's entry in the lobby's list of events
  Shared<EventModeGameInfo> CurrentEventModeInfo;
  int CurrentLevelID = -1;

  void SetEventModeInfo(int EventModeID);
  void RefreshUI();
  void RefreshTicketInfo();
  void RefreshEnemyDeckCard(int LevelID);
  void AddEnemyDeckCard(int Index, int CardID, int CardLevel);
  void RefreshClearReward();
  void RefreshBattleEnterButtonState();
  void SetCurrentRewardItemToCenter(int Index);
  Vector3 GetRewardStartPosition() const;

  void OnClickEnterBattle();
  void OnClickBack() { OnClickClose(); }
  void OnClickClose(Action<> CallBack = nullptr) override;
  void OnClickDeckChange();

  void RefreshDailyContent() override { RefreshTicketInfo(); }
  void OnShown() override;
  void OnFrame() override;
};
