#include "progression/event_mode_panel.h"

#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "net/network_manager.h"
#include "tables/item_tables.h"
#include "tables/text_tables.h"
#include "tutorial/tutorial_agent.h"
#include "ui/item_icon.h"
#include "ui/ui_manager.h"

COMPONENT(EventModePanel, Component) { FIELDS(CommingSoonImage, ContentGroupTransform) }
COMPONENT(EventModeItem, Component) {
  FIELDS(EnterBtn, BG, TitleText, InfoText, CountText, RemainTimeText, HelpIconObject, RewardInfoObject, RewardItemIcon,
      RewardItemCountText)
  CALLS(OnClickEventMode)
}

using TBL::Text;

// ---- the page ----

void EventModePanel::OnCreated() { UI().LobbyEventModePanel = this; }

void EventModePanel::RefreshUI() {
  for (const Shared<EventModeGameInfo>& mode : EventModeManager::Instance().EventModeInfos) {
    if (!mode->IsShow || !mode->EventModeDataTB) continue;
    Ref<EventModeItem> item = GetEventModeItem(mode->EventMode_ID);
    if (!item) {
      const Ref<SceneObject> item_object = PrefabConstData::Make("EventModeItem", *ContentGroupTransform);
      if (!item_object) break;
      item = AIEventModeItemList.emplace_back(item_object->Get<EventModeItem>());
    }
    item->SetEventModeInfo(mode);
  }
  CommingSoonImage->SetActive(AIEventModeItemList.empty());
}

void EventModePanel::RefreshEventModeUI() {
  static constexpr float TutorialDelay = 1;  // seconds
  RefreshEventModeTicketInfo();
  if (!delayed_tutorial_ && !User().CheckTutorial(TutorialID::EventModeUIComplete))
    delayed_tutorial_ = CoroutineEx::StartWaitThenCallback(*this, TutorialDelay, {this, [this] { StartTutorial(); }});
}

// Starts the tutorial if the player still looks at the page. Otherwise, it starts at a later visit.
void EventModePanel::StartTutorial() {
  const PanelHolder& lobby = *UI().LobbyUIPanelHolder;
  if (lobby.IsUncovered() && lobby.curIndex == PanelHolder::Events && !lobby.RandomDeckModeUI->active())
    TutorialAgent::Instance().StartEventModeUI();
}

void EventModePanel::RefreshEventModeTicketInfo() {
  for (const Ref<EventModeItem>& item : AIEventModeItemList) item->RefreshTicketInfo();
}

Ref<EventModeItem> EventModePanel::GetEventModeItem(int event_mode_id) const {
  return First(AIEventModeItemList, &EventModeItem::EventModeID, event_mode_id);
}

Vector3 EventModePanel::GetEventModeItemPosition(EventModeType mode_type) const {
  const Ref<EventModeItem> item = First(AIEventModeItemList, &EventModeItem::GetEventModeType, mode_type);
  return item ? engine::WorldPosition(item->object()) : Vector3();
}

// ---- one event ----

static const char* HelpTextKey(EventModeType type) {
  switch (type) {
    case EventModeType::DeathMatchMode: return "EventMode_Deathmatch_Plus";
    case EventModeType::RandomDeckMode: return "EventMode_RandomMode_Text01";
    default: return "EventMode_MirrorMode_Text01";
  }
}

void EventModeItem::SetEventModeInfo(Shared<EventModeGameInfo> info) {
  if (!info || !info->EventModeDataTB) return;
  CurEventModeInfo = info;
  const TBL::EVENTMODEDATA& row = *info->EventModeDataTB;
  const EventModeType type = info->EventMode_Type;
  const bool has_random_decks = type == EventModeType::RandomDeckMode || type == EventModeType::MirrorMode;
  BG->sprite = row.ImagePath;
  TitleText->text = Text(row.TitleText);
  InfoText->text = Text(row.PlusText);
  InfoText->SetObjectActive(!has_random_decks);
  HelpIconObject->string_ID = HelpTextKey(type);
  HelpIconObject->SetObjectActive(has_random_decks || type == EventModeType::DeathMatchMode);
  RewardInfoObject->SetActive(has_random_decks);
  if (has_random_decks) ShowReward();
  RefreshTicketInfo();
  if (shown()) OnShown();  // starts UpdateTexts for the new event; for a hidden item, the engine calls OnShown later
}

void EventModeItem::ShowReward() {
  const auto reward = TBL::RANDOMDECKREWARDDATA_TABLE::FindById(CurEventModeInfo->RandomDeckEventModeRewardID);
  const auto item = reward ? TBL::ITEMDATA_TABLE::FindById(reward->RewardID) : nullptr;
  if (!item) return;
  RewardItemIcon->sprite = item->ImagePath;
  RewardItemCountText->text = reward->RewardAmount > 1 ? engine::ToText(reward->RewardAmount) : "";
}

void EventModeItem::RefreshTicketInfo() {
  CountText->text = CurEventModeInfo ? CurEventModeInfo->GetEventModeTicketString() : "";
  EnterBtn->interactable = CanBeOpened();
}

bool EventModeItem::EnablePlayEventMode() const {
  return CurEventModeInfo && CurEventModeInfo->EventMode_State() == EventModeState::Play;
}

// AI and death match events open a page, which can be viewed at any time. The other events only open a popup for
// starting a battle, so they can only be opened while the player can start one.
bool EventModeItem::CanBeOpened() const {
  switch (GetEventModeType()) {
    case EventModeType::None: return false;
    case EventModeType::RandomDeckMode:
    case EventModeType::MirrorMode: return CurEventModeInfo->CanBePlayed();
    default: return true;
  }
}

void EventModeItem::OnShown() {
  StopRoutines();
  if (CurEventModeInfo) StartRoutine(UpdateTexts());
}

// Updates the texts in every frame until the server's time is known, and then every second until the event has ended.
Routine EventModeItem::UpdateTexts() {
  for (;;) {
    const EventModeState state = CurEventModeInfo->EventMode_State();
    RefreshTicketInfo();
    RemainTimeText->text = CurEventModeInfo->GetEventModeStateString();
    if (state == EventModeState::End) break;
    co_await Seconds{state == EventModeState::None ? 0.f : 1.f};
  }
}

void EventModeItem::OnClickEventMode() {
  if (!CanBeOpened()) return;
  const auto remember_event = [this] { Network().EnteredEventModeID = EventModeID(); };
  switch (GetEventModeType()) {
    case EventModeType::AIEventMode:
      remember_event();
      UI().UIChangeEffect({&UI(), [mode = EventModeID()] { UI().SetAIEventModeUI(mode, /*hides_lobby=*/true); }},
          nullptr, /*play_transition_effect=*/true);
      return;
    case EventModeType::DeathMatchMode:
      remember_event();
      UI().UIChangeEffect(
          {&UI(), [mode = EventModeID()] { UI().SetDeathMatchEventModeUI(mode, /*hides_lobby=*/true); }}, nullptr,
          /*play_transition_effect=*/true);
      return;
    case EventModeType::RandomDeckMode:
    case EventModeType::MirrorMode:
      remember_event();
      UI().LobbyUIPanelHolder->ShowRandomDeckModePopup(/*is_shown=*/true, CurEventModeInfo);
      return;
    case EventModeType::None: return;
  }
}
