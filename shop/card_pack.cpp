#include "shop/card_pack.h"

#include "account/apps_flyer_manager.h"
#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "engine/clamped_int.h"
#include "engine/input.h"
#include "shop/card_pack_open_popup.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"
#include "ui/display_car_pack_card.h"
#include "ui/filled_fraction.h"
#include "ui/ui_manager.h"

COMPONENT(CardPack, Component) {
  FIELDS(CardAnimator, card, CardImage, CharacterImage, CardUI, CardName, CardLevel, Grade, Gauge, GaugeComplete,
      Upgrade, CardCount, GoodsUI, GoodsName, GoodsIcon, GoodsCount, ItemCount, newCardObj, CountOverReward,
      CountOverRewardIcon, CountOverRewardValueText, CountObj, CountText, SkipButton)
  OPTIONAL(GoodsTotal)
}
COMPONENT(CardPackAniState, Component) { FIELDS(FirstOpen, NextItem, NextAni, cardRefresh, counting, OnCountingUI) }
COMPONENT(CardPackSound, Component) { CALLS(OnCardPackSound) }
COMPONENT(CardPackBox, CardPackSound) { CALLS(FirstOpen) }

static constexpr int RevealSound = 100058, SSRSound = 100055, NewCardSound = 100033;
static constexpr float CountingTime = 1, SurplusRewardCountingTime = 0.5f;  // seconds

static int MaxLevel() { return VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel"); }
static void PlaySound(int sound_id) { Sounds().PlaySound(sound_id); }

// Returns the player's data of the card, or null if the item isn't a card.
static Shared<CardDataInfo> FindCard(const UserItemInfo& item) {
  return item.ItemType == UserItemType::Card ? User().GetCardDataInfo(item.ItemID) : nullptr;
}

static bool IsMoney(UserItemType type) { return type == UserItemType::Gold || type == UserItemType::Cash; }

void CardPack::OnCreated() { CountObj->SetActive(false); }

int CardPack::RemainingItemCount() const { return std::max(static_cast<int>(itemList.size()) - Index - 1, 0); }

void CardPack::SetCardPack(const List<UserItemInfo>& list) {
  itemList = list;
  is_added_.assign(list.size(), false);
  Index = SSRCardIndex = -1;
  IsOpenProcess = IsSkipProcess = IsFirstOpen = false;
  card->SetActive(false);
  newCardObj->SetActive(false);
  SkipButton->SetObjectActive(false);
  CardAnimator->SetObjectActive(false);  // hiding and showing it restarts the animation
  CardAnimator->SetObjectActive(true);
}

// ---- showing the items one by one ----

void CardPack::CountingUI() {
  CountObj->SetActive(true);
  CountText->text = engine::ToText(itemList.size());
  SkipButton->SetObjectActive(true);
}

void CardPack::FirstOpen() {
  ++Index;
  CountText->text = engine::ToText(RemainingItemCount());
  if (Index >= std::ssize(itemList)) {
    FinishOpening();
    return;
  }
  IsOpenProcess = IsFirstOpen = true;
  if (BoxAnimator)
    BoxAnimator->SetTrigger("FirstOpen");  // the animation calls CardPackBox::FirstOpen, which calls SetCardData
  else
    SetCardData(/*first_flag=*/false);
}

void CardPack::Open() {
  if (BoxAnimator && (RemainingItemCount() > 0 || IsSkipProcess)) BoxAnimator->SetTrigger("Open");
  ++Index;
  CountText->text = engine::ToText(RemainingItemCount());
  if (Index >= std::ssize(itemList)) {
    FinishOpening();
    return;
  }
  IsOpenProcess = true;
  IsFirstOpen = false;
  SetCardData(/*first_flag=*/false);
}

void CardPack::FinishOpening() {
  AddRemainingCardsToAccount();
  CardAnimator->SetObjectActive(false);
  CountObj->SetActive(false);
  SkipButton->SetObjectActive(false);
  cardPackUI->BoxOpenEnd();
}

// Puts the current item into the summary. Must be called before the item is added to the account: the summary marks a
// card as new if the account doesn't have it yet.
void CardPack::FillSummaryCard() {
  // ProcessSkip may already have added the item to the account. If so, it has also put the item into the summary.
  const bool is_already_added = is_added_[Index];
  if (Index >= std::ssize(cardDisplayList) || is_already_added) return;
  const UserItemInfo& item = CurrentItem();
  DisplayCarPackCard& summary_card = *cardDisplayList[Index];
  summary_card.SetCard(item.ItemID, item.ItemCount, item.CountOverRewardItemID, item.CountOverRewardItemCount);
  if (const auto info = FindCard(item)) summary_card.newCardObj->SetActive(info->CardCount == 0);
  summary_card.itemData = TBL::ITEMDATA_TABLE::FindById(item.ItemID);
  summary_card.isGoods = item.ItemType != UserItemType::Card;
  summary_card.cardCount = item.ItemCount;
}

void CardPack::SetCardData(bool first_flag) {
  if (Index >= std::ssize(itemList)) return;
  FillSummaryCard();
  // Names of CardAnimator's parameters, by the card's rating. Items that aren't cards have the rating 0.
  static constexpr const char* RatingBools[] = {"Gold", "C", "R", "SR", "SSR"};
  static constexpr const char* RatingTriggers[] = {"Action_5", "Action_1", "Action_2", "Action_3", "Action_4"};
  const auto info = FindCard(CurrentItem());
  const int rating = info ? std::clamp(info->CardRating, 1, TBL::HighestRating) : 0;
  for (int i = 0; i <= TBL::HighestRating; ++i) CardAnimator->SetBool(RatingBools[i], i == rating);
  CardAnimator->SetBool("First", first_flag);
  CardAnimator->ResetTrigger("Action_End");  // may still be set from a tap on the previous item
  CardAnimator->SetTrigger(RatingTriggers[rating]);
  if (rating == TBL::HighestRating) SkipButton->SetObjectActive(false);
  PlaySound(rating == TBL::HighestRating ? SSRSound : RevealSound);
}

// ---- the large card ----

void CardPack::SetCardDisplay() {
  IsOpenProcess = IsSkipProcess = false;
  StopRoutines();
  const auto info = FindCard(CurrentItem());
  const auto item = TBL::ITEMDATA_TABLE::FindById(CurrentItem().ItemID);
  card->SetActive(true);
  newCardObj->SetActive(false);
  CountOverReward->SetActive(false);
  CardUI->SetActive(bool(info));
  GoodsUI->SetActive(!info);
  CardImage->SetObjectActive(bool(info));
  CharacterImage->sprite = RewardPicture(*item, CurrentItem().ItemCount);
  ItemCount->text = engine::Format("X{0}", CurrentItem().ItemCount);
  if (info) {
    if (const auto frame = TBL::RatingFrame(info->CardRating)) CardImage->sprite = frame->CardRatingBG;
    CardName->text = TBL::Text(item->Name);
    Grade->sprite = info->RatingIcon_Path();
    ShowLevelAndCopies(*info);
    return;
  }
  GoodsName->text = TBL::Text(item->Name);
  GoodsIcon->sprite = item->ImagePath;
  GoodsCount->text = "";
  if (GoodsTotal) GoodsTotal->SetActive(IsMoney(CurrentItem().ItemType));
}

void CardPack::ShowLevelAndCopies(const CardDataInfo& info) {
  const int max_level = MaxLevel();
  CardLevel->text = engine::Format("LV{0}", std::min(info.Level, max_level));
  if (info.Level >= max_level) {
    CardCount->text = "MAX";
    Gauge->fill = 1;
    GaugeComplete->SetObjectActive(true);
    Upgrade->SetActive(false);
    return;
  }
  const bool is_new = info.CardCount == 0;
  if (is_new) FirstCard();  // sets the two numbers that are shown next
  ShowCopies(info.NowCardCount, info.NextCardLevelCount);
  // For a new card, the text shows at once how many copies the player gets. The gauge stays empty until
  // StartCardCountAction fills it.
  if (is_new) CardCount->text = engine::Format("{0} / {1}", CurrentItem().ItemCount, info.NextCardLevelCount);
}

void CardPack::FirstCard() {
  const auto info = FindCard(CurrentItem());
  const auto step = TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(info->CardRating, info->StartLevel));
  if (step) {
    info->NowCardCount = 0;
    info->NextCardLevelCount = step->UpgradeCount;
  }
}

void CardPack::ShowCopies(int copies, int copies_for_next_level) {
  const float fill = FilledFraction(copies, copies_for_next_level);
  CardCount->text = engine::Format("{0} / {1}", copies, copies_for_next_level);
  Gauge->fill = std::min(fill, 1.f);
  GaugeComplete->SetObjectActive(fill >= 1);
  Upgrade->SetActive(fill >= 1);
}

// ---- adding cards to the account, and numbers that count up ----

void CardPack::StartCardCountAction() {
  const UserItemInfo& item = CurrentItem();
  if (IsMoney(item.ItemType)) {
    const int current_amount = item.ItemType == UserItemType::Gold ? User().m_iGold : User().TotalJewel();
    StartCounting(current_amount, item.ItemCount, CountingTime,
        {this, [this](int amount) { GoodsCount->text = StringUtil::Goods(amount); }});
    return;
  }
  const auto info = FindCard(item);
  if (!info) return;
  const bool is_new = info->CardCount == 0;
  const int old_copies = info->NowCardCount, copies_for_next_level = info->NextCardLevelCount;
  const bool is_added_now = AddCardToAccount(static_cast<size_t>(Index));  // false if ProcessSkip has already added it
  if (is_added_now) {
    if (is_new) {
      newCardObj->SetActive(true);
      PlaySound(NewCardSound);
    }
    if (info->Level < MaxLevel())
      StartCounting(old_copies, item.ItemCount, CountingTime,
          {this, [this, copies_for_next_level](int copies) { ShowCopies(copies, copies_for_next_level); }});
  }
  if (item.CountOverRewardItemType == UserItemType::None) return;
  CountOverReward->SetActive(true);
  CountOverRewardIcon->sprite = TBL::ITEMDATA_TABLE::FindById(item.CountOverRewardItemID)->ImagePath;
  StartCounting(0, item.CountOverRewardItemCount, SurplusRewardCountingTime,
      {this, [this](int amount) { CountOverRewardValueText->text = engine::Format("+ {0}", amount); }});
}

// Adds the copies of a card to the account. Returns false if they were added before, or if the item isn't a card.
bool CardPack::AddCardToAccount(size_t item_index) {
  const UserItemInfo& item = itemList[item_index];
  const auto info = FindCard(item);
  if (!info || is_added_[item_index]) return false;
  is_added_[item_index] = true;
  if (info->CardCount == 0) {
    info->NewCard = true;
    if (info->CardRating == TBL::HighestRating)
      AppsFlyerManager::Instance().SendAFEventOnce(
          "AF_FirstGetSSR", AFEvent::FIRST_GET_SSRCARD, {{"af_param_1", std::to_string(item.ItemID)}});
  }
  info->CardCount = ClampedSum(info->CardCount, item.ItemCount);
  info->CardDataRefresh();
  return true;
}

void CardPack::AddRemainingCardsToAccount() {
  for (size_t i = 0; i < itemList.size(); ++i) AddCardToAccount(i);
}

void CardPack::StartCounting(int from, int amount, float seconds, Action<int> show) {
  StartRoutine(Counting(from, amount, seconds, show));
}

Routine CardPack::Counting(int from, int amount, float seconds, Action<int> show) {
  constexpr float StepTime = 0.1f;
  const int end = ClampedSum(from, amount);
  const int step = std::max(static_cast<int>(StepTime / seconds * static_cast<float>(amount)), 1);
  int value = from;
  for (float time = StepTime; time < seconds; time += StepTime) {
    value = ClampedSum(value, step);
    if (value >= end) break;
    show(value);
    co_await Seconds{StepTime};
  }
  show(end);
}

// ---- skipping to the next SSR card (the highest rating) or to the summary ----

int CardPack::GetSSRCardIndex() const {
  for (int i = Index + 1; i < std::ssize(itemList); ++i)
    if (const auto info = FindCard(itemList[i]); info && info->CardRating == TBL::HighestRating) return i;
  return -1;
}

void CardPack::ProcessSkip() {
  if (RemainingItemCount() == 0 || IsSkipProcess || IsOpenProcess) return;
  IsSkipProcess = true;
  UI().FadeOutPreviousScreen();
  SkipButton->SetObjectActive(false);
  card->SetActive(false);
  const bool stops_at_ssr_card = User().UserGameOptionInfo.Game_ShowSSREffect;
  const int index_before_skip = Index;
  SSRCardIndex = stops_at_ssr_card ? GetSSRCardIndex() : -1;
  while (RemainingItemCount() > 0) {  // fills the whole summary, even if the skip stops at an SSR card
    ++Index;
    SetSkipCardData(!stops_at_ssr_card);
  }
  if (SSRCardIndex >= 0) Index = SSRCardIndex - 1;  // FirstOpen and Open add 1 to Index, and show the SSR card
  if (index_before_skip < 0 && SSRCardIndex >= 0) {
    FirstOpen();
  } else {
    Open();
  }
}

// Puts the current item into the summary. Cards are also added to the account. But if `adds_ssr_card` is false, an SSR
// card is only added later, when it is shown.
void CardPack::SetSkipCardData(bool adds_ssr_card) {
  FillSummaryCard();
  const auto info = FindCard(CurrentItem());
  if (info && (adds_ssr_card || info->CardRating != TBL::HighestRating)) AddCardToAccount(static_cast<size_t>(Index));
}

// ---- calls from the animations ----

static Ref<CardPack> CurrentPack() {
  const Ref<CardPackOpenPopup> page = UI().cardPackOpenPopup;
  return page ? page->cardPack : nullptr;
}

void CardPackAniState::OnStateEntered(Animator&) {
  reset = true;
  const Ref<CardPack> pack = CurrentPack();
  if (!pack) return;
  if (cardRefresh) pack->SetCardDisplay();
  if (counting) pack->StartCardCountAction();
  if (OnCountingUI) pack->CountingUI();
}

// Whether the player has just pressed the page itself, and not a popup or anything else that covers it.
static bool IsPagePressed() {
  if (!engine::Input::PressedThisFrame()) return false;
  const SceneObject* touched = engine::Input::TouchableAt(engine::Input::Position());
  return touched && touched->GetInParent<CardPackOpenPopup>();
}

void CardPackAniState::OnStateFrame(Animator& animator) {
  const Ref<CardPack> pack = CurrentPack();
  if (!reset || !pack || !IsPagePressed()) return;
  const bool is_skip_pressed =
      pack->RemainingItemCount() > 0 && engine::Input::Selected() == &pack->SkipButton->object();
  if (pack->IsSkipProcess || is_skip_pressed) return;
  if (FirstOpen) {
    reset = false;
    pack->FirstOpen();
  } else if (NextItem) {
    reset = false;
    UI().FadeOutPreviousScreen();
    pack->card->SetActive(false);
    pack->Open();
  } else if (NextAni && !pack->IsFirstOpen) {
    reset = false;
    animator.SetTrigger("Action_End");
  }
}

void CardPackSound::OnCardPackSound(int sound_id) {
  if (sound_id > 0) PlaySound(sound_id);
}
