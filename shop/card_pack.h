#pragma once
#include "account/user_item_info.h"
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class CardPackOpenPopup;
class DisplayCarPackCard;
struct CardDataInfo;

// Shows a card pack as a bag, and then its contents one item at a time. The states of CardAnimator control the
// sequence: they wait for the player's taps, show the current item and add it to the account (see CardPackAniState).
class CardPack : public Component {
 public:
  Ref<Animator> CardAnimator, BoxAnimator;  // BoxAnimator belongs to the bag; empty if the bag is not animated
  Ref<SceneObject> card;
  Ref<Picture> CardImage, CharacterImage;
  Ref<SceneObject> CardUI;
  Ref<Label> CardName, CardLevel;
  Ref<Picture> Grade, Gauge, GaugeComplete;
  Ref<SceneObject> Upgrade;
  Ref<Label> CardCount;
  Ref<SceneObject> GoodsUI;
  Ref<SceneObject> GoodsTotal;  // the player's new total; only shown for gold and jewels
  Ref<Label> GoodsName;
  Ref<Picture> GoodsIcon;
  Ref<Label> GoodsCount, ItemCount;
  Ref<SceneObject> newCardObj;
  Ref<SceneObject> CountOverReward;  // shows the item that replaced copies above the card's limit
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardValueText;
  Ref<SceneObject> CountObj;
  Ref<Label> CountText;  // number of items that are still in the bag
  Ref<Button> SkipButton;

  List<UserItemInfo> itemList;
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // cards of the summary, which shows only the first items
  Ref<CardPackOpenPopup> cardPackUI;
  int Index = -1;              // index of the current item in itemList; -1 before the first
  int SSRCardIndex = -1;       // index of the item at which the current skip stops, or -1
  bool IsOpenProcess = false;  // the current item is coming out of the bag, and is not shown yet
  bool IsSkipProcess = false;
  bool IsFirstOpen = false;  // the current item is the first that came out of the bag

  void SetCardPack(const List<UserItemInfo>& list);
  void FirstOpen();
  void Open();
  void SetCardData(bool is_first);  // starts the animation that reveals the current item
  void ProcessSkip();
  void SetSkipCardData(bool adds_ssr_card);
  void SetCardDisplay();           // fills the large card with the current item
  void FirstCard();                // initializes the counts of a card that the player doesn't own yet
  void CountingUI();               // shows the number of items and the skip button
  void StartCardCountAction();     // adds the current card to the account, and counts up its copies
  int RemainingItemCount() const;  // without the current item
  int GetSSRCardIndex() const;     // index of the next SSR card, or -1
  void AddRemainingCardsToAccount();

  void OnCreated() override;

 private:
  const UserItemInfo& CurrentItem() const { return itemList[Index]; }
  void FillSummaryCard();
  bool AddCardToAccount(size_t item_index);
  void FinishOpening();
  void ShowLevelAndCopies(const CardDataInfo& info);
  void ShowCopies(int copies, int copies_for_next_level);
  void StartCounting(int from, int amount, float seconds, Action<int> show);
  Routine Counting(int from, int amount, float seconds, Action<int> show);

  List<bool> is_added_;  // for each item, whether it is a card that was added to the account
};

// Attached to a state of CardPack::CardAnimator. The first three flags say what a tap does during this state, the next
// three what happens when the state begins.
class CardPackAniState : public Component, public engine::StateBehaviour {
 public:
  bool FirstOpen = false, NextItem = false, NextAni = false;
  bool cardRefresh = false, counting = false, OnCountingUI = false;
  bool reset = false;  // whether the state still reacts to a tap; it does so only once

  void OnStateEntered(Animator& animator) override;
  void OnStateFrame(Animator& animator) override;
};

// Lets animations play sounds: their events call OnCardPackSound.
class CardPackSound : public Component {
 public:
  void OnCardPackSound(int SoundID);
};

// Attached to the bag. Its opening animation calls FirstOpen, which shows the first item.
class CardPackBox : public CardPackSound {
 public:
  Ref<CardPack> cardPack;

  void FirstOpen() { cardPack->SetCardData(false); }
};
