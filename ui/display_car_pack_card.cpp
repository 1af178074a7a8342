#include "ui/display_car_pack_card.h"

#include "account/avatar_data_info.h"
#include "account/card_data_info.h"
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "engine/format.h"
#include "tables/character_tables.h"
#include "ui/item_icon.h"

COMPONENT(DisplayCarPackCard, Component) {
  FIELDS(CardImage, CardBG, Grade, GradeEffect_1, GradeEffect_2, CardCount, newCardObj, C, R, SR, SSR, CountOverReward,
      CountOverRewardIcon, CountOverRewardText)
  CALLS(OnClick)
}

std::string RewardPicture(const TBL::ITEMDATA& item, int count) {
  switch (item.ItemType) {
    case UserItemType::Card: return TBL::CardPicture(item.ItemID, TBL::CardPictureKind::Deck);
    case UserItemType::Gold:
    case UserItemType::Cash:
    case UserItemType::ChargedCash: return AmountPicture(item.ItemType, count, AmountPictureKind::Card);
    default: break;
  }
  const auto image = TBL::ITEMIMAGEDATA_TABLE::FindById(item.ItemID);
  return image ? image->ImagePath : "";
}

void DisplayCarPackCard::SetCard(
    int item_id, int item_count, int card_count_over_reward_item_id, int card_count_over_reward_item_count) {
  const auto item = TBL::ITEMDATA_TABLE::FindById(item_id);
  if (!item) return;
  CardImage->sprite = RewardPicture(*item, item_count);
  CardBG->SetObjectActive(false);
  SetGrade(1);
  bool is_new = false;
  bool is_limited = true;  // whether the player can own only a limited number of copies
  switch (item->ItemType) {
    case UserItemType::Card:
      if (const auto card = TBL::CARDDATA_TABLE::FindById(item_id)) {
        ShowRating(card->CardRating);
        const auto data = User().GetCardDataInfo(item_id);
        is_new = data && data->NewCard;
      }
      break;
    case UserItemType::Emoticon: {
      const auto data = User().GetEmoticonDataInfo(item_id);
      is_new = data && data->IsNew;
      break;
    }
    case UserItemType::Avatar: {
      const auto data = User().GetAvatarDataInfo(item_id);
      is_new = data && data->IsNew;
      break;
    }
    default: is_limited = false;
  }
  newCardObj->SetActive(is_new);
  SetEnableCountOverRewardInfo(is_limited, card_count_over_reward_item_id, card_count_over_reward_item_count);
  CardCount->text = engine::Format("X{0}", item_count);
}

void DisplayCarPackCard::ShowRating(int rating) {
  CardBG->SetObjectActive(true);
  if (const auto frame = TBL::RatingFrame(rating)) CardBG->sprite = frame->CardRatingBG;
  SetGrade(rating);
}

void DisplayCarPackCard::SetGrade(int rating) {
  const Color colors[] = {C, R, SR, SSR};
  if (rating < 1 || rating > static_cast<int>(std::size(colors))) return;
  Grade->SetActive(true);
  GradeEffect_1->color = GradeEffect_2->color = colors[rating - 1];
}

void DisplayCarPackCard::SetEnableCountOverRewardInfo(bool is_enabled, int item_id, int item_count) {
  const auto item = is_enabled && item_id > 0 && item_count > 0 ? TBL::ITEMDATA_TABLE::FindById(item_id) : nullptr;
  ResetCountOverRewardInfo();
  if (!item) return;
  CountOverRewardItemID = item_id;
  CountOverRewardItemCount = item_count;
  CountOverRewardItemDataTB = item;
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
  constexpr float Duration = 0.5f;  // seconds
  if (!std::exchange(NeedShowCountOverRewardInfo, false)) return;
  CountOverReward->SetActive(true);
  CountOverRewardIcon->sprite = CountOverRewardItemDataTB->ImagePath;
  StartRoutine(CountUp(Duration, CountOverRewardItemCount));
}

// Shows how much the player gets instead of copies above the allowed number. The displayed amount grows in a few small
// steps, and then jumps to `value`.
Routine DisplayCarPackCard::CountUp(float duration, int value) {
  constexpr float StepTime = 0.1f;    // seconds
  constexpr float StepShare = 0.05f;  // the part of `value` by which the amount grows in each step
  const int increment = std::max(static_cast<int>(StepShare * static_cast<float>(value)), 1);
  const int step_count = static_cast<int>(std::lround(duration / StepTime));
  for (int step = 1; step <= step_count && step * increment < value; ++step) {
    CountOverRewardText->text = engine::Format("+ {0}", step * increment);
    co_await Seconds{StepTime};
  }
  CountOverRewardText->text = engine::Format("+ {0}", value);
}

void DisplayCarPackCard::Clear() {
  isGoods = false;
  itemData = nullptr;
  cardCount = 0;
  CardImage->sprite = CardBG->sprite = "";
  CardCount->text = "";
  Grade->SetActive(false);
  newCardObj->SetActive(false);
  ResetCountOverRewardInfo();
}

void DisplayCarPackCard::GetGoodsItemInfo(int& goods_item_type, int& goods_item_count) const {
  goods_item_type = goods_item_count = 0;
  if (isGoods && itemData) {
    goods_item_type = static_cast<int>(itemData->ItemType);
    goods_item_count = cardCount;
  } else if (CountOverRewardItemDataTB) {
    goods_item_type = static_cast<int>(CountOverRewardItemDataTB->ItemType);
    goods_item_count = CountOverRewardItemCount;
  }
}
