#include "lobby/reward_ui.h"

#include "account/user_item_info.h"
#include "core/sound_manager.h"
#include "engine/amount.h"
#include "ui/display_car_pack_card.h"
#include "ui/ui_manager.h"

COMPONENT(RewardUI, PageUI) {
  FIELDS(DisplayCard, rewardUI_obj, CloseBtn, NextBtn)
  OPTIONAL(BackBG)
  CALLS(NextItem)
}

static constexpr int RewardSound = 100058;

void RewardUI::SetRewardItem(const engine::List<UserItemInfo>& list, Vector3 effectStartPos, Action<> callback) {
  SetRewardItem(list, engine::List<Vector3>(list.size(), effectStartPos), std::move(callback));
}

void RewardUI::SetRewardItem(
    const engine::List<UserItemInfo>& list, const engine::List<Vector3>& effectStartPos, Action<> callback) {
  CurIndex = 0;
  open_ = true;
  List.clear();
  UI().rewardActionList.clear();
  CloseAction = std::move(callback);
  CloseBtn->SetObjectActive(false);
  const bool flies = UI().IsShowLobbyRewardActionUI();
  const auto fly = [&](const UserItemInfo& item, size_t from) {
    if (flies) UI().rewardActionList.push_back({item, effectStartPos[from]});
  };
  UserItemInfo jewels;  // purchased and free jewels together, shown last
  size_t jewels_from = 0;
  for (size_t i = 0; i < list.size(); ++i) {
    const UserItemInfo& item = list[i];
    const bool over = item.CountOverRewardItemType != UserItemType::None;
    if (item.ItemCount <= 0 && !over) continue;
    switch (item.ItemType) {
      case UserItemType::Gold:
        fly(item, i);
        List.push_back(item);
        break;
      case UserItemType::Card:
      case UserItemType::Emoticon:
      case UserItemType::Avatar:
        if (over) fly({item.CountOverRewardItemID, item.CountOverRewardItemCount}, i);
        List.push_back(item);
        break;
      case UserItemType::Cash:
      case UserItemType::ChargedCash:
        if (jewels.ItemID == 0) {
          jewels = {item.ItemID, 0};
          jewels_from = i;
        }
        jewels.ItemCount = ClampedSum(jewels.ItemCount, item.ItemCount);
        break;
      case UserItemType::QuestPoint: fly(item, i); break;
      default: continue;
    }
    Sounds().PlaySound(RewardSound);
  }
  if (jewels.ItemID != 0) {
    fly(jewels, jewels_from);
    List.push_back(jewels);
  }
  if (!List.empty()) return DisplayUI();
  SetObjectActive(false);  // at once, since it still shows the last reward of the previous list
  OnClickClose();
}

void RewardUI::DisplayUI() {
  rewardUI_obj->SetActive(true);
  const UserItemInfo& item = List[CurIndex++];
  DisplayCard->SetCard(item.ItemID, item.ItemCount, item.CountOverRewardItemID, item.CountOverRewardItemCount);
  const bool last = CurIndex >= static_cast<int>(List.size());
  NextBtn->SetObjectActive(!last);
  CloseBtn->SetObjectActive(last);
}

void RewardUI::NextItem() {
  if (CurIndex >= static_cast<int>(List.size())) return;
  rewardUI_obj->SetActive(false);
  DisplayUI();
}

// Does nothing until the last item is shown.
void RewardUI::OnClickClose(Action<>) {
  if (!open_ || CurIndex < static_cast<int>(List.size())) return;
  open_ = false;
  PageUI::OnClickClose();
  Uncover();
  List.clear();
  std::exchange(CloseAction, nullptr)();
}
