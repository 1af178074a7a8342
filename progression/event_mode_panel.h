#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "progression/event_mode_manager.h"
#include "ui/daily_content.h"

class ItemIcon;

// An entry of EventModePanel: an event mode, with the time until it begins or ends.
class EventModeItem : public Component {
 public:
  Ref<Button> EnterBtn;  // covers the whole entry
  Ref<Picture> BG;
  Ref<Label> TitleText, InfoText, CountText, RemainTimeText;
  Ref<ItemIcon> HelpIconObject;
  Ref<SceneObject> RewardInfoObject;  // the reward for the next victory
  Ref<Picture> RewardItemIcon;
  Ref<Label> RewardItemCountText;
  Shared<EventModeGameInfo> CurEventModeInfo;

  void SetEventModeInfo(Shared<EventModeGameInfo> info);
  void RefreshTicketInfo();
  void OnClickEventMode();
  int EventModeID() const { return CurEventModeInfo ? CurEventModeInfo->EventMode_ID : 0; }
  EventModeType GetEventModeType() const {
    return CurEventModeInfo ? CurEventModeInfo->EventMode_Type : EventModeType::None;
  }
  bool EnablePlayEventMode() const;  // true if the event is running

  void OnShown() override;

 private:
  bool CanBeOpened() const;
  void ShowReward();
  Routine UpdateTexts();
};

// The lobby's page of event modes.
class EventModePanel : public Component, public ShowsDailyContent {
 public:
  Ref<SceneObject> CommingSoonImage;  // shown instead of the list if there are no events
  Ref<SceneObject> ContentGroupTransform;
  List<Ref<EventModeItem>> AIEventModeItemList;  // the entries of all event modes, not only of AI events

  void RefreshUI();  // shows the list of events
  // Called each time the lobby shows this page. Updates the tickets, and starts the tutorial if the player has not done
  // it yet.
  void RefreshEventModeUI();
  void RefreshEventModeTicketInfo();
  Ref<EventModeItem> GetEventModeItem(int event_mode_id) const;
  Vector3 GetEventModeItemPosition(EventModeType mode_type) const;

  void RefreshDailyContent() override { RefreshEventModeTicketInfo(); }
  void OnCreated() override;
  void OnStart() override { RefreshUI(); }

 private:
  void StartTutorial();

  Ref<RunningRoutine> delayed_tutorial_;  // waits a moment, and then starts the tutorial
};
