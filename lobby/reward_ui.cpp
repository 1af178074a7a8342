#include "lobby/reward_ui.h"

#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "core/sound_manager.h"
#include "engine/amount.h"
#include "engine/format.h"
#include "tables/character_tables.h"
#include "ui/ui_manager.h"

COMPONENT(DisplayCarPackCard, Component) {
  FIELDS(CardImage, CardBG, Grade, GradeEffect_1, GradeEffect_2, CardCount, newCardObj, C, R, SR, SSR, CountOverReward,
      CountOverRewardIcon, CountOverRewardText)
  CALLS(OnClick)
}
COMPONENT(RewardUI, PageUI) {
  FIELDS(DisplayCard, rewardUI_obj, CloseBtn, NextBtn)
  OPTIONAL(BackBG)
  CALLS(NextItem)
}

static constexpr int RewardSound = 100058;

// ---- one item ----

// Larger amounts lie in larger things.
static std::string Amount(const char* of, int count, int handful, int more, const char* second, const char* third) {
  return engine::Format("ImageResource/Item/card_{0}_{1}", of,
      count < handful ? "handful"
      : count < more  ? second
                      : third);
}

void DisplayCarPackCard::SetCard(
    int ItemID, int itemCount, int CardCountOverRewardItemID, int CardCountOverRewardItemCount) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(ItemID);
  if (!item) return;
  const auto show = [this](const std::string& picture) {
    CardBG->SetShown(false);
    CardImage->sprite = picture;
    SetGrade(1);
  };
  const auto image = TBL::ITEMIMAGEDATA_TABLE::FindById(ItemID);
  const std::string picture = image ? image->ImagePath : "";
  bool is_new = false, turns_over = true;  // a surplus becomes something else
  switch (item->ItemType) {
    case UserItemType::Card: is_new = ShowCard(ItemID); break;
    case UserItemType::Emoticon: {
      const auto owned = User().GetEmoticonDataInfo(ItemID);
      is_new = owned && owned->IsNew;
      show(picture);
      break;
    }
    case UserItemType::Avatar: {
      const auto owned = User().GetAvatarDataInfo(ItemID);
      is_new = owned && owned->IsNew;
      show(picture);
      break;
    }
    case UserItemType::Gold:
      turns_over = false;
      show(Amount("coin", itemCount, 1000, 3000, "Box", "pocket"));
      break;
    case UserItemType::Cash:
    case UserItemType::ChargedCash:
      turns_over = false;
      show(Amount("crystal", itemCount, 400, 1000, "pocket", "Box"));
      break;
    default: turns_over = false, show(picture);
  }
  newCardObj->SetActive(is_new);
  SetEnableCountOverRewardInfo(turns_over, CardCountOverRewardItemID, CardCountOverRewardItemCount);
  CardCount->text = engine::Format("X{0}", itemCount);
}

bool DisplayCarPackCard::ShowCard(int card_id) {
  const auto card = TBL::CARDDATA_TABLE::FindById(card_id);
  if (!card) return false;
  CardBG->SetShown(true);
  if (const auto frame = TBL::RatingFrame(card->CardRating)) CardBG->sprite = frame->CardRatingBG;
  SetGrade(card->CardRating);
  CardImage->sprite = TBL::DeckPicture(card_id);
  const auto& cards = User().CardDataDic;
  const auto owned = cards.find(card_id);
  if (owned == cards.end()) return false;
  CardGradeImagePath = owned->second->RatingIcon_Path();
  return owned->second->CardCount == 0;
}

void DisplayCarPackCard::SetGrade(int grade) {
  const Color colors[] = {C, R, SR, SSR};
  if (grade < 1 || grade > static_cast<int>(std::size(colors))) return;
  Grade->SetActive(true);
  GradeEffect_1->color = GradeEffect_2->color = colors[grade - 1];
}

void DisplayCarPackCard::SetEnableCountOverRewardInfo(bool Enable, int ItemID, int ItemCount) {
  const auto item = Enable && ItemID > 0 && ItemCount > 0 ? TBL::ITEMDATA_TABLE::FindById(ItemID) : nullptr;
  ResetCountOverRewardInfo();
  if (!item) return;
  CountOverRewardItemID = ItemID, CountOverRewardItemCount = ItemCount, CountOverRewardItemDataTB = item;
  NeedShowCountOverRewardInfo = true;
}

void DisplayCarPackCard::ResetCountOverRewardInfo() {
  NeedShowCountOverRewardInfo = false;
  CountOverRewardText->text = "";
  CountOverReward->SetActive(false);
  CountOverRewardItemID = CountOverRewardItemCount = 0;
  CountOverRewardItemDataTB = nullptr;
}

void DisplayCarPackCard::OnFrame() {
  constexpr float Duration = 0.5f;
  if (!std::exchange(NeedShowCountOverRewardInfo, false)) return;
  CountOverReward->SetActive(true);
  CountOverRewardIcon->sprite = CountOverRewardItemDataTB->ImagePath;
  StartRoutine(CountUp(Duration, CountOverRewardItemCount));
}

// A few steps, and then all of it.
Routine DisplayCarPackCard::CountUp(float duration, int value) {
  constexpr float StepTime = 0.1f;
  const int step = std::max(static_cast<int>(duration * StepTime * static_cast<float>(value)), 1);
  const int steps = static_cast<int>(std::lround(duration / StepTime));
  for (int shown = step, i = 0; i < steps && shown < value; ++i, shown += step) {
    CountOverRewardText->text = engine::Format("+ {0}", shown);
    co_await Seconds{StepTime};
  }
  CountOverRewardText->text = engine::Format("+ {0}", value);
}

void DisplayCarPackCard::Clear() {
  isGoods = false, itemData = nullptr, cardCount = 0;
  CardImage->sprite = CardBG->sprite = "";
  CardCount->text = "";
  CardName = CardGradeImagePath = GoodsIconPath = "";
  Grade->SetActive(false);
  newCardObj->SetActive(false);
  ResetCountOverRewardInfo();
}

void DisplayCarPackCard::GetGoodsItemInfo(int& GoodsItemType, int& GoodsItemCount) const {
  GoodsItemType = GoodsItemCount = 0;
  if (isGoods && itemData)
    GoodsItemType = static_cast<int>(itemData->ItemType), GoodsItemCount = cardCount;
  else if (CountOverRewardItemDataTB)
    GoodsItemType = static_cast<int>(CountOverRewardItemDataTB->ItemType), GoodsItemCount = CountOverRewardItemCount;
}

// ---- all of them ----

void RewardUI::SetRewardItem(const engine::List<UserItemInfo>& list, Vector3 effectStartPos, Action<> callback) {
  SetRewardItem(list, engine::List<Vector3>(list.size(), effectStartPos), std::move(callback));
}

void RewardUI::SetRewardItem(
    const engine::List<UserItemInfo>& list, const engine::List<Vector3>& effectStartPos, Action<> callback) {
  CurIndex = 0, open_ = true;
  List.clear();
  UI().rewardActionList.clear();
  CloseAction = std::move(callback);
  CloseBtn->SetShown(false);
  const bool flies = UI().IsShowLobbyRewardActionUI();
  const auto fly = [&](const UserItemInfo& item, size_t from) {
    if (flies) UI().rewardActionList.push_back({item, effectStartPos[from]});
  };
  UserItemInfo jewels;  // all kinds together, at the end
  size_t jewels_from = 0;
  for (size_t i = 0; i < list.size(); ++i) {
    const UserItemInfo& item = list[i];
    const bool over = item.CountOverRewardItemType != UserItemType::None;
    if (item.ItemCount <= 0 && !over) continue;
    switch (item.ItemType) {
      case UserItemType::Gold: fly(item, i), List.push_back(item); break;
      case UserItemType::Card:
      case UserItemType::Emoticon:
      case UserItemType::Avatar:
        if (over) fly({item.CountOverRewardItemID, item.CountOverRewardItemCount}, i);
        List.push_back(item);
        break;
      case UserItemType::Cash:
      case UserItemType::ChargedCash:
        if (jewels.ItemID == 0) jewels = {item.ItemID, 0}, jewels_from = i;
        jewels.ItemCount = Sum(jewels.ItemCount, item.ItemCount);
        break;
      case UserItemType::QuestPoint: fly(item, i); break;
      default: continue;
    }
    Sounds().PlaySound(RewardSound);
  }
  if (jewels.ItemID != 0) fly(jewels, jewels_from), List.push_back(jewels);
  List.empty() ? OnClickClose() : DisplayUI();
}

void RewardUI::DisplayUI() {
  rewardUI_obj->SetActive(true);
  CloseBtn->Pressed.Clear();
  const UserItemInfo& item = List[CurIndex++];
  DisplayCard->SetCard(item.ItemID, item.ItemCount, item.CountOverRewardItemID, item.CountOverRewardItemCount);
  const bool last = CurIndex >= static_cast<int>(List.size());
  NextBtn->SetShown(!last);
  CloseBtn->SetShown(last);
}

void RewardUI::NextItem() {
  if (CurIndex >= static_cast<int>(List.size())) return;
  rewardUI_obj->SetActive(false);
  DisplayUI();
}

// Only after the last item.
void RewardUI::OnClickClose(Action<>) {
  if (!open_ || CurIndex < static_cast<int>(List.size())) return;
  open_ = false;
  PageUI::OnClickClose();
  Uncover();
  List.clear();
  std::exchange(CloseAction, nullptr)();
}
