#include "lobby/reward_ui.h"

#include "account/user_item_info.h"
#include "core/sound_manager.h"
#include "engine/clamped_int.h"
#include "ui/display_car_pack_card.h"
#include "ui/ui_manager.h"

COMPONENT(RewardUI, PageUI) {
  FIELDS(DisplayCard, rewardUI_obj, CloseBtn, NextBtn)
  OPTIONAL(BackBG)
  CALLS(NextItem)
}

static constexpr int RewardSound = 100058;

void RewardUI::SetRewardItem(const engine::List<UserItemInfo>& list, Vector3 effect_start_position, Action<> callback) {
  SetRewardItem(list, engine::List<Vector3>(list.size(), effect_start_position), std::move(callback));
}

void RewardUI::SetRewardItem(
    const engine::List<UserItemInfo>& list, const engine::List<Vector3>& effect_start_position, Action<> callback) {
  CurIndex = 0;
  is_open_ = true;
  List.clear();
  UI().rewardActionList.clear();
  CloseAction = std::move(callback);
  CloseBtn->SetObjectActive(false);
  const bool items_can_fly = UI().IsShowLobbyRewardActionUI();
  const auto fly_after_closing = [&](const UserItemInfo& item, size_t index) {
    if (items_can_fly) UI().rewardActionList.push_back({item, effect_start_position[index]});
  };
  UserItemInfo jewels;  // the sum of purchased and free jewels, which is shown last
  size_t jewels_index = 0;
  for (size_t i = 0; i < list.size(); ++i) {
    const UserItemInfo& item = list[i];
    // If the player can't use an item, such as an avatar that is already owned, the CountOver members of the item say
    // what the player gets instead.
    const bool has_replacement = item.CountOverRewardItemType != UserItemType::None;
    if (item.ItemCount <= 0 && !has_replacement) continue;
    switch (item.ItemType) {
      case UserItemType::Gold:
        fly_after_closing(item, i);
        List.push_back(item);
        break;
      case UserItemType::Card:
      case UserItemType::Emoticon:
      case UserItemType::Avatar:
        if (has_replacement) fly_after_closing({item.CountOverRewardItemID, item.CountOverRewardItemCount}, i);
        List.push_back(item);
        break;
      case UserItemType::Cash:
      case UserItemType::ChargedCash:
        if (jewels.ItemID == 0) {
          jewels = {item.ItemID, 0};
          jewels_index = i;
        }
        jewels.ItemCount = ClampedSum(jewels.ItemCount, item.ItemCount);
        break;
      case UserItemType::QuestPoint: fly_after_closing(item, i); break;
      default: continue;
    }
    Sounds().PlaySound(RewardSound);
  }
  if (jewels.ItemID != 0) {
    fly_after_closing(jewels, jewels_index);
    List.push_back(jewels);
  }
  if (!List.empty()) {
    DisplayUI();
    return;
  }
  // There is nothing to show, so the page closes. It is hidden first, because OnClickClose would fade it out, and the
  // player would see the previous reward again.
  SetObjectActive(false);
  OnClickClose();
}

void RewardUI::DisplayUI() {
  rewardUI_obj->SetActive(true);
  const UserItemInfo& item = List[CurIndex++];
  DisplayCard->SetCard(item.ItemID, item.ItemCount, item.CountOverRewardItemID, item.CountOverRewardItemCount);
  const bool is_last = CurIndex >= static_cast<int>(List.size());
  NextBtn->SetObjectActive(!is_last);
  CloseBtn->SetObjectActive(is_last);
}

void RewardUI::NextItem() {
  if (CurIndex >= static_cast<int>(List.size())) return;
  rewardUI_obj->SetActive(false);
  DisplayUI();
}

// Does nothing while further items wait to be shown.
void RewardUI::OnClickClose(Action<>) {
  if (!is_open_ || CurIndex < static_cast<int>(List.size())) return;
  is_open_ = false;
  PageUI::OnClickClose();
  CloseOverlay();
  List.clear();
  std::exchange(CloseAction, nullptr)();
}
