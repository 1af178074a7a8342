#include "shop/card_pack_open_popup.h"

#include "account/user_info_manager.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "core/sound_manager.h"
#include "core/tween.h"
#include "engine/motion.h"
#include "ui/display_car_pack_card.h"
#include "ui/ui_manager.h"

COMPONENT(CardPackOpenPopup, PageUI) {
  FIELDS(cardPack, cardPackEndPos, BagPos, DisplayObj, CloseBtn)
  CALLS(OnClickSkip)
}

static constexpr size_t SummaryCards = 8;
static constexpr int SummarySound = 100057, CardSound = 100034;
static constexpr float CardDelay = 0.3f, BagMotionTime = 0.5f;  // seconds

void CardPackOpenPopup::SetPopup(int CardPackID, const List<UserItemInfo>& list, Action<> CloseAction) {
  StopRoutines();
  cardPack->AddRemainingCards();  // of the previous pack, if that was not finished
  AddPendingContents();
  ResetSummary();
  SetBag(CardPackID);
  DisplayObj->SetActive(false);
  CloseBtn->SetObjectActive(false);
  closeAction = CloseAction;
  pending_contents_ = list;
  // Items that this version of the client doesn't know can't be shown.
  List<UserItemInfo> shown;
  std::ranges::copy_if(list, std::back_inserter(shown), [](const UserItemInfo& item) {
    return item.ItemType == UserItemType::Card ? bool(User().GetCardDataInfo(item.ItemID))
                                               : item.ItemType != UserItemType::None;
  });
  count = static_cast<int>(shown.size());
  cardPack->cardPackUI = this;
  cardPack->cardDisplayList = cardDisplayList;
  cardPack->SetCardPack(shown);
}

void CardPackOpenPopup::ResetSummary() {
  while (cardDisplayList.size() < SummaryCards)
    cardDisplayList.push_back(PrefabConstData::Make("DisplayCard", *DisplayObj)->Get<DisplayCarPackCard>());
  for (const Ref<DisplayCarPackCard>& card : cardDisplayList) {
    card->Clear();
    card->SetObjectActive(false);
  }
}

void CardPackOpenPopup::SetBag(int pack) {
  if (bag) bag->Destroy();
  bag = nullptr;
  cardPack->BoxAnimator = nullptr;
  if (const auto image = TBL::ITEMIMAGEDATA_TABLE::FindById(pack))
    bag = ResourceManager::Instance().InstantiateIn(image->CardPack, *BagPos);
  if (!bag) return;
  if (const Ref box = bag->GetInChildren<CardPackBox>()) box->cardPack = cardPack;
  cardPack->BoxAnimator = bag->GetInChildren<Animator>();
}

void CardPackOpenPopup::BoxOpenEnd() {
  if (bag) {
    const Vector3 end = engine::LocalPoint(*BagPos, engine::WorldPosition(*cardPackEndPos));
    Motion::To(*bag, &SceneObject::position, end, BagMotionTime);
  }
  DisplayObj->SetActive(true);
  StartRoutine(ShowSummary());
  Sounds().PlaySound(SummarySound);
  CloseBtn->SetObjectActive(true);
}

Routine CardPackOpenPopup::ShowSummary() {
  const size_t shown = std::min(static_cast<size_t>(count), SummaryCards);
  // Lays out all cards at once, so that none moves when the next one appears.
  for (size_t i = 0; i < shown; ++i) {
    DisplayCarPackCard& card = *cardDisplayList[i];
    card.ResetCountOverRewardInfo();
    if (const Ref appearance = card.object().Get<TweenScale>()) appearance->delay = CardDelay * static_cast<float>(i);
    card.SetObjectActive(true);
  }
  for (size_t i = 0; i < shown; ++i) {
    Sounds().PlaySound(CardSound);
    co_await Seconds{CardDelay};
  }
}

void CardPackOpenPopup::AddPendingContents() { User().AddReward(std::exchange(pending_contents_, {})); }

void CardPackOpenPopup::OnDestroyed() {
  cardPack->AddRemainingCards();
  AddPendingContents();
}

void CardPackOpenPopup::OnClickClose(Action<>) {
  if (!CloseBtn->object().active()) return;
  CloseBtn->SetObjectActive(false);
  PageUI::OnClickClose();
  AddPendingContents();
  UI().UpdateUserData();
  User().CollectionChanged();  // the cards were added one by one, without this event
  const Action<> while_covered{this, [this] {
    Uncover();
    std::exchange(closeAction, nullptr)();
  }};
  UI().UIChange(nullptr, while_covered, nullptr);
}
