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

static constexpr size_t MaxSummaryCards = 8;
static constexpr int SummarySound = 100057, CardSound = 100034;
static constexpr float CardDelay = 0.3f, BagMotionTime = 0.5f;  // seconds

void CardPackOpenPopup::SetPopup(int card_pack_id, const List<UserItemInfo>& list, Action<> close_action) {
  StopRoutines();
  // If the player has not seen all contents of the previous pack, the rest is not in the account yet, and is added now.
  cardPack->AddRemainingCardsToAccount();
  AddContentsExceptCards();
  ResetSummary();
  CreateBag(card_pack_id);
  DisplayObj->SetActive(false);
  CloseBtn->SetObjectActive(false);
  closeAction = close_action;
  pending_contents_ = list;
  // Items that this version of the client doesn't know can't be shown.
  List<UserItemInfo> known_items;
  std::ranges::copy_if(list, std::back_inserter(known_items), [](const UserItemInfo& item) {
    return item.ItemType == UserItemType::Card ? bool(User().GetCardDataInfo(item.ItemID))
                                               : item.ItemType != UserItemType::None;
  });
  count = static_cast<int>(known_items.size());
  cardPack->cardPackUI = this;
  cardPack->cardDisplayList = cardDisplayList;
  cardPack->SetCardPack(known_items);
}

void CardPackOpenPopup::ResetSummary() {
  while (cardDisplayList.size() < MaxSummaryCards)
    cardDisplayList.push_back(PrefabConstData::Make("DisplayCard", *DisplayObj)->Get<DisplayCarPackCard>());
  for (const Ref<DisplayCarPackCard>& card : cardDisplayList) {
    card->Clear();
    card->SetObjectActive(false);
  }
}

void CardPackOpenPopup::CreateBag(int pack_item) {
  if (bag) bag->Destroy();
  bag = nullptr;
  cardPack->BoxAnimator = nullptr;
  if (const auto image = TBL::ITEMIMAGEDATA_TABLE::FindById(pack_item))
    bag = ResourceManager::Instance().InstantiateAsChild(image->CardPack, *BagPos);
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
  const size_t shown_count = std::min(static_cast<size_t>(count), MaxSummaryCards);
  // Activates all items in the same frame, so that the grid is laid out only once. The items still appear one after the
  // other, since their animations start with different delays.
  for (size_t i = 0; i < shown_count; ++i) {
    DisplayCarPackCard& card = *cardDisplayList[i];
    card.ResetCountOverRewardInfo();  // the summary doesn't show what the player got for surplus copies
    if (const Ref appearance = card.object().Get<TweenScale>()) appearance->delay = CardDelay * static_cast<float>(i);
    card.SetObjectActive(true);
  }
  for (size_t i = 0; i < shown_count; ++i) {
    Sounds().PlaySound(CardSound);
    co_await Seconds{CardDelay};
  }
}

// UserInfoManager::AddReward doesn't add the cards in the list. CardPack adds them.
void CardPackOpenPopup::AddContentsExceptCards() { User().AddReward(std::exchange(pending_contents_, {})); }

void CardPackOpenPopup::OnDestroyed() {
  cardPack->AddRemainingCardsToAccount();
  AddContentsExceptCards();
}

void CardPackOpenPopup::OnClickClose(Action<>) {
  if (!CloseBtn->object().active()) return;
  CloseBtn->SetObjectActive(false);
  PageUI::OnClickClose();
  AddContentsExceptCards();
  const Action<> while_black{this, [this] {
    CloseOverlay();
    // These events come after CloseOverlay, since the lobby's windows ignore them while this page hides the lobby.
    User().AmountsChanged();
    User().CollectionChanged();  // CardPack adds cards without raising this event
    std::exchange(closeAction, nullptr)();
  }};
  UI().UIChange(nullptr, while_black, nullptr);
}
