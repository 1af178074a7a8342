#include "progression/event_mode_widgets.h"

#include "battle_view/card.h"
#include "engine/format.h"
#include "progression/event_mode_manager.h"
#include "progression/mode_packets.h"
#include "tables/card_tables.h"
#include "tables/item_tables.h"
#include "ui/item_icon.h"

COMPONENT(EventModeCard, Component) { FIELDS(card, CardLevelText, EventModeCardItemIcon) }
COMPONENT(EventModeRewardItem, Component) {
  FIELDS(InertItemIcon, ActiveItemIcon, ReceivedItemIcon, PrevGaugeObject, PrevGaugeFillImage, GaugeObject,
      GaugeFillImage, OnImage, OffImage, AllClearImage)
  CALLS(OnClickReceive)
}

void EventModeCard::SetCard(int index, int id, int level) {
  SlotIndex = index;
  CardID = id;
  CardLevel = level;
  Refresh();
}

void EventModeCard::Refresh() {
  const auto row = TBL::CARDDATA_TABLE::FindById(CardID);
  if (!row) return;
  card->SetCard(CardInfo(CardID, 1, CardLevel, row->CardType), /*is_on_field=*/false, /*is_shown=*/true);
  CardLevelText->text = engine::Format("Lv {0}", CardLevel);
  EventModeCardItemIcon->SetEventModeCardIcon(
      CardID, CardLevel, SpriteAlignment::TopLeft, SpriteAlignment::BottomRight, /*shows_placeholder=*/false);
}

void EventModeRewardItem::SetRewardItemInfo(int index, int level_id) {
  LevelIndex = index;
  EventModeLevelID = level_id;
  Refresh();
}

void EventModeRewardItem::Refresh() {
  EnableReceiveProcess = false;
  const auto level = TBL::EVENTMODEAIDATA_TABLE::FindById(EventModeLevelID);
  const auto mode = level ? EventModeManager::Instance().GetEventModeInfo(level->EventData_ID) : nullptr;
  if (!mode) return;
  const int current = mode->GetCurrentAIEventModeLevelIndex();
  const bool is_current = LevelIndex == current;
  const bool all_clear = mode->IsAllClearAIEventModeLevel();
  OnImage->SetActive(is_current && !all_clear);
  OffImage->SetActive(!is_current);
  AllClearImage->SetActive(is_current && all_clear);

  const int amount = level->EventAI_RewardAmount;
  const auto item = TBL::ITEMDATA_TABLE::FindById(level->EventAI_RewardID);
  const auto progress = mode->GetAIEventModeRewardInfo(EventModeLevelID);
  const bool has_reward = progress && item && amount > 0;
  const auto show_in_state = [&](const Ref<ItemIcon>& icon, AIEventModeRewardInfo::State state) {
    const bool is_shown = has_reward && progress->GetReward == state;
    icon->SetObjectActive(is_shown);
    if (is_shown) ShowEventReward(*icon, *item, amount);
  };
  show_in_state(InertItemIcon, AIEventModeRewardInfo::NotCleared);
  show_in_state(ActiveItemIcon, AIEventModeRewardInfo::Claimable);
  show_in_state(ReceivedItemIcon, AIEventModeRewardInfo::Received);
  EnableReceiveProcess = ActiveItemIcon->object().active();

  const bool has_previous = LevelIndex > 0, has_next = LevelIndex != mode->GetLastAIEventModeLevelIndex();
  PrevGaugeObject->SetActive(has_previous);
  PrevGaugeFillImage->SetActive(has_previous && LevelIndex <= current);
  GaugeObject->SetActive(has_next);
  GaugeFillImage->SetActive(has_next && LevelIndex < current);
}

void EventModeRewardItem::OnClickReceive() {
  if (EnableReceiveProcess) NetworkVeltrane::SendAIEventModeGetReward(EventModeLevelID);
}

// Returns the picture of a reward. For gold and jewels (Cash and ChargedCash), the picture depends on the amount.
std::string EventRewardPicture(const TBL::ITEMDATA& item, int count) {
  switch (item.ItemType) {
    case UserItemType::Gold:
    case UserItemType::Cash:
    case UserItemType::ChargedCash: return AmountPicture(item.ItemType, count, AmountPictureKind::EventIcon);
    default: return item.ImagePath;
  }
}

void ShowEventReward(ItemIcon& icon, const TBL::ITEMDATA& item, int amount) {
  icon.SetIcon(item.ItemID, amount, SpriteAlignment::TopLeft, SpriteAlignment::BottomLeft, /*shows_placeholder=*/false,
      /*is_battle_result_reward=*/false);
  icon.Image->sprite = EventRewardPicture(item, amount);
  icon.TooltipOn = item.ItemType == UserItemType::CardPack;
}
