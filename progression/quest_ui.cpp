#include "progression/quest_ui.h"

#include <algorithm>

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "engine/clamped_int.h"
#include "engine/format.h"
#include "lobby/panel_holder.h"
#include "progression/quest_packets.h"
#include "progression/quest_slot.h"
#include "progression/quest_widgets.h"
#include "tables/progress_tables.h"
#include "ui/filled_fraction.h"
#include "ui/ui_manager.h"
#include "ui/window_opener.h"

COMPONENT(QuestUI, UIPopupBase) {
  FIELDS(DailyRewardIcon, cardPackIcon, QuestCardPackName, QuestCardPackClass, cardPackGageText, QuestSlotContent,
      BtnObj, QuestPoint_ParticleEnd, cardPackImage, cardPackButtonBG_ON, cardPackButtonBG_OFF, SuccessGauge,
      cardPackGageImage, questPointAction)
  CALLS(OnClickCardPack)
}

static constexpr size_t SlotCount = 4;

Ref<QuestUI> QuestUI::ShowQuestUIPopup() { return OpenWindow<QuestUI>("QuestUI"); }

void QuestUI::SetPopup() {
  while (QuestSlotList.size() < SlotCount) {
    const Ref<SceneObject> slot = PrefabConstData::GetInstancePrefab("QuesetSlot");
    slot->SetParent(*QuestSlotContent);
    QuestSlotList.push_back(slot->Get<QuestSlot>());
  }
}

void QuestUI::OnCreated() {
  UIPopupBase::OnCreated();
  User().AmountsChanged.Add({this, [this] { needs_refresh_ = true; }});
}

// Doesn't refresh this window while another page covers it. New points fly to the gauge only after that page has
// closed, and until then the gauge must show the old number.
void QuestUI::OnFrame() {
  if (UI().NowUICanvas != UI().LobbyUICanvas || !std::exchange(needs_refresh_, false)) return;
  RefreshQuestCardPackRewardUI();
  RefreshQuestSlotUI();
}

void QuestUI::OnShown() {
  UIPopupBase::OnShown();
  StopCounting();
  needs_refresh_ = true;  // OnFrame doesn't refresh this window while a page covers it, so the gauge may be outdated
}

void QuestUI::OnClick_Close() {
  StopCounting();
  UIPopupBase::OnClick_Close();
}

// ---- showing the account's quests ----

void QuestUI::RefreshQuestUI() {
  RefreshQuestCardPackRewardUI();
  RefreshDailyQuestUI();
  RefreshQuestSlotUI();
}

void QuestUI::RefreshQuestCardPackRewardUI() {
  const auto info = User().GetUserQuestInfo();
  if (!info) return;
  cardPackIcon->ID = info->QuestCardPackID;
  // While new points fly to the gauge or are counted up, the gauge must not show the new total yet.
  if (!QuestPointAction) {
    questPointAction->ResetTo();
    questPointAction->SetEnabled(false);
    UpdateQuestCardPackEnableState();
    ShowPoints(User().m_iQuestPoint);
  }
  if (const auto pack = TBL::ITEMDATA_TABLE::FindById(info->QuestCardPackID)) {
    cardPackImage->sprite = pack->ImagePath;
    QuestCardPackName->text = TBL::Text(pack->Name);
  }
  QuestCardPackClass->text = TBL::ClassTitle(User().m_iClass);
}

void QuestUI::UpdateQuestCardPackEnableState() {
  const bool has_enough_points = User().IsEnableQuestCardPackReward();
  cardPackButtonBG_ON->SetObjectActive(has_enough_points);
  cardPackButtonBG_OFF->SetObjectActive(!has_enough_points);
  BtnObj->SetActive(has_enough_points);
  SuccessGauge->SetObjectActive(has_enough_points);
}

void QuestUI::RefreshDailyQuestUI() {
  if (!User().GetUserQuestInfo()) return;
  for (int slot = 0; const auto& icon : DailyRewardIcon) {
    icon->SetObjectActive(false);
    if (const auto reward = User().GetDailyQuestInfo(slot))
      icon->SetDailyRewardIcon(slot, reward->ItemID, reward->WaitTime, reward->complete);
    ++slot;
  }
}

void QuestUI::RefreshQuestSlotUI() {
  if (!User().GetUserQuestInfo()) return;
  std::ranges::sort(QuestSlotList, {}, &QuestSlot::slotID);  // the previous call has sorted the list by state
  for (int i = 0; const auto& slot : QuestSlotList) {
    slot->Show(i, User().GetQuestInfoData(i));
    ++i;
  }
  // Finished quests come first.
  std::ranges::stable_sort(QuestSlotList, {}, [](const auto& slot) {
    constexpr QuestState order[] = {QuestState::Done, QuestState::Doing, QuestState::Waiting, QuestState::Lock};
    return std::ranges::find(order, slot->questInfoData ? slot->questInfoData->QuestState : QuestState::Lock) - order;
  });
  for (int i = 0; const auto& slot : QuestSlotList) slot->object().SetSiblingIndex(i++);
}

void QuestUI::OnClickCardPack() {
  if (User().IsEnableQuestCardPackReward())
    NetworkVeltrane::SendGetCardPack();
  else
    cardPackIcon->OnClick();
}

// ---- rewards ----

void QuestUI::SetRewardQuestItem(const List<UserItemInfo>& items, int slot, bool is_daily) {
  reward_items = items;
  Slot = slot;
  Daily = is_daily;
}

Vector3 QuestUI::RewardPosition() const {
  if (Daily) return engine::WorldPosition(DailyRewardIcon[Slot]->object());
  const auto slot = std::ranges::find(QuestSlotList, Slot, [](const auto& quest_slot) { return quest_slot->slotID; });
  return slot == QuestSlotList.end() ? Vector3() : engine::WorldPosition((*slot)->Icon->object());
}

void QuestUI::QuestItemUpdate() {
  const Vector3 from = RewardPosition();
  for (const UserItemInfo& item : std::exchange(reward_items, {})) UI().PlayItemRewardActionEffect(item, from, nullptr);
  UI().UpdateUserData();
}

void QuestUI::QuestPointUpAction(int added, const SceneObject& from) {
  const UserItemInfo points(static_cast<int>(UserItemType::QuestPoint), added);
  UI().PlayItemRewardActionEffect(points, engine::WorldPosition(from), nullptr);
}

// ---- counting up the points in the gauge ----

void QuestUI::StopCounting() {
  if (counting_) counting_->Stop();
  counting_ = nullptr;
  QuestPointAction = false;
  TotalQuestAddPoint = NowViewCount = 0;
}

void QuestUI::ShowPoints(int points) {
  ShowFraction(*cardPackGageImage, *cardPackGageText, points, User().UserQuestInfoData->QuestCardPackNeedPoint);
}

void QuestUI::QuestPointUpdate(int added) {
  if (!shown()) return;
  if (counting_) counting_->Stop();
  questPointAction->SetEnabled(false);  // disabling and enabling the animation restarts it
  questPointAction->SetEnabled(true);
  counting_ = StartRoutine(UpdateQuestPointAction(/*duration=*/1, added, /*ended=*/nullptr));
}

Routine QuestUI::UpdateQuestPointAction(float duration, int added, Action<> ended) {
  constexpr float Step = 0.1f;  // seconds
  TotalQuestAddPoint = User().m_iQuestPoint;
  // If the gauge is still counting up earlier points, it continues from the number that it shows now.
  const bool is_counting = NowViewCount != 0;
  if (!is_counting) NowViewCount = ClampedDifference(TotalQuestAddPoint, added);
  const int missing_points = ClampedDifference(TotalQuestAddPoint, NowViewCount);
  const int points_per_step = std::max(1, static_cast<int>(Step / duration * static_cast<float>(missing_points)));
  if (User().GetUserQuestInfo()) {
    for (float elapsed = 0; elapsed < duration && NowViewCount < TotalQuestAddPoint; elapsed += Step) {
      NowViewCount = ClampedSum(NowViewCount, points_per_step);
      cardPackGageImage->fill = FilledFraction(NowViewCount, User().UserQuestInfoData->QuestCardPackNeedPoint);
      co_await Seconds{Step};
    }
    if (UI().currentUI == CurrentUIType::Lobby && UI().LobbyUIPanelHolder)
      UI().LobbyUIPanelHolder->UpdateLobbyQuestIconUI();
    UpdateQuestCardPackEnableState();
    TotalQuestAddPoint = NowViewCount = 0;
    QuestPointAction = false;
  }
  ShowPoints(User().m_iQuestPoint);
  ended();
}
