#include "shop/card_pack.h"

#include "account/apps_flyer_manager.h"
#include "account/card_data_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "engine/amount.h"
#include "engine/input.h"
#include "shop/card_pack_open_popup.h"
#include "tables/character_tables.h"
#include "tables/text_tables.h"
#include "ui/display_car_pack_card.h"
#include "ui/share.h"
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

static constexpr int RevealSound = 100058, LegendSound = 100055, NewCardSound = 100033;
static constexpr float CountingTime = 1, SurplusCountingTime = 0.5f;  // seconds

static int MaxLevel() { return VeltraneApp::Instance().GetGameConstantDataIntValue("MaxLevel"); }
static void Play(int sound) { Sounds().PlaySound(sound); }

// The player's record of a card; empty if the item isn't a card.
static Shared<CardDataInfo> CardOf(const UserItemInfo& item) {
  return item.ItemType == UserItemType::Card ? User().GetCardDataInfo(item.ItemID) : nullptr;
}

static bool IsMoney(UserItemType type) { return type == UserItemType::Gold || type == UserItemType::Cash; }

void CardPack::OnCreated() { CountObj->SetActive(false); }

int CardPack::Left() const { return std::max(static_cast<int>(itemList.size()) - Index - 1, 0); }

void CardPack::SetCardPack(const List<UserItemInfo>& list) {
  itemList = list;
  is_added_.assign(list.size(), false);
  Index = SSRCardIndex = -1;
  IsOpenProcess = IsSkipProcess = IsFirstOpen = false;
  card->SetActive(false);
  newCardObj->SetActive(false);
  SkipButton->SetObjectActive(false);
  CardAnimator->SetObjectActive(false);  // restarts its animation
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
  CountText->text = engine::ToText(Left());
  if (Index >= std::ssize(itemList)) {
    End();
    return;
  }
  IsOpenProcess = IsFirstOpen = true;
  if (BoxAnimator)
    BoxAnimator->SetTrigger("FirstOpen");  // the bag's animation then shows the first item
  else
    SetCardData(false);
}

void CardPack::Open() {
  if (BoxAnimator && (Left() > 0 || IsSkipProcess)) BoxAnimator->SetTrigger("Open");
  ++Index;
  CountText->text = engine::ToText(Left());
  if (Index >= std::ssize(itemList)) {
    End();
    return;
  }
  IsOpenProcess = true;
  IsFirstOpen = false;
  SetCardData(false);
}

void CardPack::End() {
  AddRemainingCards();
  CardAnimator->SetObjectActive(false);
  CountObj->SetActive(false);
  SkipButton->SetObjectActive(false);
  cardPackUI->BoxOpenEnd();
}

// Fills the item's card in the summary. This must happen before the item is added to the account, after which it would
// no longer look new. For items that a skip has added, both are done already.
void CardPack::FillSummaryCard() {
  if (Index >= std::ssize(cardDisplayList) || is_added_[Index]) return;
  const UserItemInfo& item = Item();
  DisplayCarPackCard& summary_card = *cardDisplayList[Index];
  summary_card.SetCard(item.ItemID, item.ItemCount, item.CountOverRewardItemID, item.CountOverRewardItemCount);
  summary_card.itemData = TBL::ITEMDATA_TABLE::FindById(item.ItemID);
  summary_card.isGoods = item.ItemType != UserItemType::Card;
  summary_card.cardCount = item.ItemCount;
}

void CardPack::SetCardData(bool first) {
  if (Index >= std::ssize(itemList)) return;
  FillSummaryCard();
  static constexpr const char* Kinds[] = {"Gold", "C", "R", "SR", "SSR"};
  static constexpr const char* Actions[] = {"Action_5", "Action_1", "Action_2", "Action_3", "Action_4"};
  const auto info = CardOf(Item());
  const int rating = info ? std::clamp(info->CardRating, 1, TBL::Legend) : 0;
  for (int kind = 0; kind <= TBL::Legend; ++kind) CardAnimator->SetBool(Kinds[kind], kind == rating);
  CardAnimator->SetBool("First", first);
  CardAnimator->ResetTrigger("Action_End");  // left over if a tap came too late for the previous item
  CardAnimator->SetTrigger(Actions[rating]);
  if (rating == TBL::Legend) SkipButton->SetObjectActive(false);
  Play(rating == TBL::Legend ? LegendSound : RevealSound);
}

// ---- the large card ----

void CardPack::SetCardDisplay() {
  IsOpenProcess = IsSkipProcess = false;
  StopRoutines();
  const auto info = CardOf(Item());
  const auto item = TBL::ITEMDATA_TABLE::FindById(Item().ItemID);
  card->SetActive(true);
  newCardObj->SetActive(false);
  CountOverReward->SetActive(false);
  CardUI->SetActive(bool(info));
  GoodsUI->SetActive(!info);
  CardImage->SetObjectActive(bool(info));
  CharacterImage->sprite = GiftPicture(*item, Item().ItemCount);
  ItemCount->text = engine::Format("X{0}", Item().ItemCount);
  if (info) {
    if (const auto frame = TBL::RatingFrame(info->CardRating)) CardImage->sprite = frame->CardRatingBG;
    CardName->text = TBL::Text(item->Name);
    Grade->sprite = info->RatingIcon_Path();
    ShowCard(*info);
    return;
  }
  GoodsName->text = TBL::Text(item->Name);
  GoodsIcon->sprite = item->ImagePath;
  GoodsCount->text = "";
  if (GoodsTotal) GoodsTotal->SetActive(IsMoney(Item().ItemType));
}

void CardPack::ShowCard(const CardDataInfo& info) {
  const int max_level = MaxLevel();
  CardLevel->text = engine::Format("LV{0}", std::min(info.Level, max_level));
  if (info.Level >= max_level) {
    CardCount->text = "MAX";
    Gauge->fill = 1;
    GaugeComplete->SetObjectActive(true);
    Upgrade->SetActive(false);
    return;
  }
  if (info.CardCount == 0) FirstCard();
  ShowProgress(info.NowCardCount, info.NextCardLevelCount);
  if (info.CardCount == 0) CardCount->text = engine::Format("{0} / {1}", Item().ItemCount, info.NextCardLevelCount);
}

void CardPack::FirstCard() {
  const auto info = CardOf(Item());
  const auto step = TBL::CARDUPGRADEDATA_TABLE::FindById(TBL::UpgradeKey(info->CardRating, info->StartLevel));
  if (step) {
    info->NowCardCount = 0;
    info->NextCardLevelCount = step->UpgradeCount;
  }
}

void CardPack::ShowProgress(int copies, int needed) {
  const float fill = Share(copies, needed);
  CardCount->text = engine::Format("{0} / {1}", copies, needed);
  Gauge->fill = std::min(fill, 1.f);
  GaugeComplete->SetObjectActive(fill >= 1);
  Upgrade->SetActive(fill >= 1);
}

// ---- adding cards to the account, and counting up ----

void CardPack::StartCardCountAction() {
  const UserItemInfo& item = Item();
  if (IsMoney(item.ItemType)) {
    const int current_amount = item.ItemType == UserItemType::Gold ? User().m_iGold : User().TotalJewel();
    StartCounting(current_amount, item.ItemCount, CountingTime,
        {this, [this](int amount) { GoodsCount->text = StringUtil::Goods(amount); }});
    return;
  }
  const auto info = CardOf(item);
  if (!info) return;
  const bool first = info->CardCount == 0;
  const int copies = info->NowCardCount, needed = info->NextCardLevelCount;
  if (AddToAccount(static_cast<size_t>(Index))) {  // unless a skip has already added it
    if (first) {
      newCardObj->SetActive(true);
      Play(NewCardSound);
    }
    if (info->Level < MaxLevel())
      StartCounting(
          copies, item.ItemCount, CountingTime, {this, [this, needed](int value) { ShowProgress(value, needed); }});
  }
  if (item.CountOverRewardItemType == UserItemType::None) return;
  CountOverReward->SetActive(true);
  CountOverRewardIcon->sprite = TBL::ITEMDATA_TABLE::FindById(item.CountOverRewardItemID)->ImagePath;
  StartCounting(0, item.CountOverRewardItemCount, SurplusCountingTime,
      {this, [this](int value) { CountOverRewardValueText->text = engine::Format("+ {0}", value); }});
}

// Adds a card to the account. Returns false if it was added before, or if the item isn't a card.
bool CardPack::AddToAccount(size_t index) {
  const UserItemInfo& item = itemList[index];
  const auto info = CardOf(item);
  if (!info || is_added_[index]) return false;
  is_added_[index] = true;
  if (info->CardCount == 0) {
    info->NewCard = true;
    if (info->CardRating == TBL::Legend)
      AppsFlyerManager::Instance().SendAFEventOnce(
          "AF_FirstGetSSR", AFEvent::FIRST_GET_SSRCARD, {{"af_param_1", std::to_string(item.ItemID)}});
  }
  info->CardCount = ClampedSum(info->CardCount, item.ItemCount);
  info->CardDataRefresh();
  return true;
}

void CardPack::AddRemainingCards() {
  for (size_t i = 0; i < itemList.size(); ++i) AddToAccount(i);
}

void CardPack::StartCounting(int from, int amount, float seconds, Action<int> show) {
  StartRoutine(Counting(from, amount, seconds, show));
}

Routine CardPack::Counting(int from, int amount, float seconds, Action<int> show) {
  constexpr float StepTime = 0.1f;
  const int end = ClampedSum(from, amount),
            step = std::max(static_cast<int>(seconds * StepTime * static_cast<float>(amount)), 1);
  int value = from;
  for (float time = StepTime; time < seconds; time += StepTime) {
    value = ClampedSum(value, step);
    if (value >= end) break;
    show(value);
    co_await Seconds{StepTime};
  }
  show(end);
}

// ---- skipping ----

int CardPack::GetSSRCardIndex() const {
  for (int i = Index + 1; i < std::ssize(itemList); ++i)
    if (const auto info = CardOf(itemList[i]); info && info->CardRating == TBL::Legend) return i;
  return -1;
}

void CardPack::ProcessSkip() {
  if (Left() == 0 || IsSkipProcess || IsOpenProcess) return;
  IsSkipProcess = true;
  UI().SoftenChange();
  SkipButton->SetObjectActive(false);
  card->SetActive(false);
  const bool shows_legends = User().UserGameOptionInfo.Game_ShowSSREffect;
  const int index_before_skip = Index;
  SSRCardIndex = shows_legends ? GetSSRCardIndex() : -1;
  while (Left() > 0) {
    ++Index;
    SetSkipCardData(!shows_legends);
  }
  if (SSRCardIndex >= 0) Index = SSRCardIndex - 1;
  if (index_before_skip < 0 && SSRCardIndex >= 0) {
    FirstOpen();
  } else {
    Open();
  }
}

void CardPack::SetSkipCardData(bool IsSetSSRCardInfo) {
  FillSummaryCard();
  const auto info = CardOf(Item());
  if (info && (IsSetSSRCardInfo || info->CardRating != TBL::Legend)) AddToAccount(static_cast<size_t>(Index));
}

// ---- calls from the animations ----

static Ref<CardPack> VisiblePack() {
  const Ref<CardPackOpenPopup> page = UI().cardPackOpenPopup;
  return page ? page->cardPack : nullptr;
}

void CardPackAniState::OnStateEntered(Animator&) {
  reset = true;
  const Ref<CardPack> pack = VisiblePack();
  if (!pack) return;
  if (cardRefresh) pack->SetCardDisplay();
  if (counting) pack->StartCardCountAction();
  if (OnCountingUI) pack->CountingUI();
}

void CardPackAniState::OnStateFrame(Animator& animator) {
  const Ref<CardPack> pack = VisiblePack();
  if (!reset || !engine::Input::PressedThisFrame() || !pack) return;
  const bool presses_skip = pack->Left() > 0 && engine::Input::Selected() == &pack->SkipButton->object();
  if (pack->IsSkipProcess || presses_skip) return;
  if (FirstOpen) {
    reset = false;
    pack->FirstOpen();
  } else if (NextItem) {
    reset = false;
    UI().SoftenChange();
    pack->card->SetActive(false);
    pack->Open();
  } else if (NextAni && !pack->IsFirstOpen) {
    reset = false;
    animator.SetTrigger("Action_End");
  }
}

void CardPackSound::OnCardPackSound(int SoundID) {
  if (SoundID > 0) Play(SoundID);
}
