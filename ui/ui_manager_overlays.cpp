// The functions of UIManager for overlays. An overlay is a page that opens on top of another page. When the overlay
// closes, the player returns to the page below.
#include <algorithm>

#include "account/user_info_manager.h"
#include "lobby/attendance_check_ui.h"
#include "lobby/card_level_up_ui.h"
#include "lobby/panel_holder.h"
#include "lobby/reward_ui.h"
#include "progression/season_open_popup.h"
#include "shop/card_pack_open_popup.h"
#include "ui/item_icon.h"
#include "ui/page_opener.h"

void UIManager::RemoveOverlay(Ref<Canvas> closed) {
  std::erase_if(CoveredCanvases, [&](const Ref<Canvas>& canvas) { return !canvas || canvas == closed; });
  if (NowUICanvas != closed || CoveredCanvases.empty()) return;
  NowUICanvas = CoveredCanvases.back();
  CoveredCanvases.pop_back();
  NowUICanvas->SetEnabled(true);
  NowUICanvas->SetObjectActive(true);
}

bool UIManager::IsPageCovered() const {
  return isUIChange || !CoveredCanvases.empty() || Popups().IsAnyOpen() ||
         (LobbyUIPanelHolder && LobbyUIPanelHolder->IsShowMatchingEffect);
}

void UIManager::SetCardPackOpenUI(int card_pack_id, const List<UserItemInfo>& list, Action<> close_callback) {
  FadeOutPreviousScreen();
  if (!OpenPage("CardPackOpenPopup", cardPackOpenPopup, CardPackOpenCanvas)) {
    // Usually, the popup adds the contents to the account.
    User().AddPackContents(list);
    UpdateUserData();
    close_callback();
    return;
  }
  cardPackOpenPopup->SetPopup(card_pack_id, list, close_callback);
  AddOverlay(CardPackOpenCanvas, /*hides_covered_canvas=*/true);
  HideLobby();
}

// Opens the page that shows received items, and calls `callback` when the player closes the page. `callback` can make
// the items fly to the counters of gold, jewels and so on. `from` is the position from which all items fly, or a list
// with one position for each item.
template <class From>
void UIManager::OpenRewardPage(const List<UserItemInfo>& list, const From& from, const Action<>& callback) {
  if (list.empty()) {
    UpdateUserData();
    return;
  }
  if (!OpenPage("RewardUI", rewardUI, rewardUICanvas)) {
    // `callback` makes the items of rewardActionList fly. The list is cleared first, since it may still contain items
    // that have already flown.
    rewardActionList.clear();
    callback();
    return;
  }
  AddOverlay(rewardUICanvas);
  rewardUI->SetRewardItem(list, from, callback);
}

void UIManager::SetRewardUI(const List<UserItemInfo>& list, Vector3 pos, Action<> callback) {
  OpenRewardPage(list, pos, callback);
}

void UIManager::SetRewardUI(const List<UserItemInfo>& list, const List<Ref<ItemIcon>>& icon_list, Action<> callback) {
  const auto start_position = [&](UserItemType type) {
    if (type != UserItemType::Gold && type != UserItemType::Cash) return Vector3();
    const IconType icon_type = type == UserItemType::Gold ? IconType::Gold : IconType::Cash;
    const auto found =
        std::ranges::find_if(icon_list, [&](const Ref<ItemIcon>& icon) { return icon && icon->iconType == icon_type; });
    return found == icon_list.end() ? Vector3() : engine::WorldPosition((*found)->object());
  };
  List<Vector3> from;
  for (const UserItemInfo& item : list) from.push_back(start_position(item.ItemType));
  OpenRewardPage(list, from, callback);
}

void UIManager::ShowAttendanceCheckUI(AttendanceOpenType open_type) {
  if (open_type == AttendanceOpenType::None) return;
  FadeOutPreviousScreen();
  if (!OpenPage("AttendanceCheckUI", AttendanceUI, AttendanceCheckUICanvas)) return;
  AddOverlay(AttendanceCheckUICanvas);
  AttendanceUI->ShowAttendanceCheckUI(open_type);
}

void UIManager::SetCardLevelUpUI(int card_id, int add_exp, int add_level, int add_mastery_point) {
  if (!OpenPage("CardLevelUpUI", cardLevelUpUI, cardLevelUpUICanvas)) return;
  cardLevelUpUICanvas->touchable = !IsTutorial;
  AddOverlay(cardLevelUpUICanvas);
  cardLevelUpUI->SetCard(card_id, add_exp, add_level, add_mastery_point);
}

void UIManager::ShowSeasonOpenData() {
  const Shared<SeasonOpenData> season = std::exchange(SeasonOpenRecvData, nullptr);
  Ref<SeasonOpenPopup> popup;
  Ref<Canvas> canvas;  // empty, so that OpenPage creates a new page each time
  if (!season || !OpenPage("SeasonOpenPopup", popup, canvas)) return;
  popup->SetSeasonOpenPopup(
      season->join, season->PrevClassID, season->PrevTrophy, season->NowClassID, season->NowTroph, season->SeasonID);
  AddOverlay(canvas, /*hides_covered_canvas=*/true);
  if (LobbyUIPanelHolder) LobbyUIPanelHolder->EnableLobbyProcess = false;
}
