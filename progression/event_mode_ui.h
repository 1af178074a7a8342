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

  void SetEventModeInfo(int event_mode_id);
  void RefreshUI();
  void RefreshTicketInfo();
  void RefreshEnemyDeckCard(int level_id);
  void AddEnemyDeckCard(int index, int card_id, int card_level);
  void RefreshClearReward();
  void RefreshBattleEnterButtonState();
  void SetCurrentRewardItemToCenter(int index);
  Vector3 GetRewardStartPosition() const;

  void OnClickEnterBattle();
  void OnClickBack() { OnClickClose(); }
  void OnClickClose(Action<> callback = nullptr) override;
  void OnClickDeckChange();

  void RefreshDailyContent() override { RefreshTicketInfo(); }
  void OnShown() override;
  void OnFrame() override;
};
