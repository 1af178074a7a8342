#pragma once
#include "account/user_item_info.h"
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class CardPackOpenPopup;
class DisplayCarPackCard;
struct CardDataInfo;

// Shows the contents of a card pack, one item at a time. The animations of the bag and of the card control this: their
// states wait for the player's taps, and decide when a card is shown and when it is added to the account.
class CardPack : public Component {
 public:
  Ref<Animator> CardAnimator, BoxAnimator;  // BoxAnimator is the bag's; empty if the bag has none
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
  Ref<SceneObject> newCardObj, CountOverReward;
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardValueText;
  Ref<SceneObject> CountObj;
  Ref<Label> CountText;  // number of items that are left
  Ref<Button> SkipButton;

  List<UserItemInfo> itemList;
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // cards of the summary, which can be fewer than the items
  Ref<CardPackOpenPopup> cardPackUI;
  int Index = -1;              // item that is being shown; -1 before the first
  int SSRCardIndex = -1;       // item at which a skip stops, or -1
  bool IsOpenProcess = false;  // an item is coming out of the bag
  bool IsSkipProcess = false;
  bool IsFirstOpen = false;  // the bag is bursting open

  void SetCardPack(const List<UserItemInfo>& list);
  void FirstOpen();
  void Open();
  void SetCardData(bool first);
  void ProcessSkip();
  void SetSkipCardData(bool IsSetSSRCardInfo);
  void SetCardDisplay();
  void FirstCard();
  void CountingUI();
  void StartCardCountAction();
  int Left() const;             // number of items after the current one
  int GetSSRCardIndex() const;  // the next SSR card, or -1
  void AddRemainingCards();     // to the account

  void OnCreated() override;

 private:
  const UserItemInfo& Item() const { return itemList[Index]; }
  void FillSummaryCard();
  bool AddToAccount(size_t index);
  void End();  // leads to the summary
  void ShowCard(const CardDataInfo& info);
  void ShowProgress(int copies, int needed);
  void StartCounting(int from, int amount, float seconds, Action<int> show);
  Routine Counting(int from, int amount, float seconds, Action<int> show);

  List<bool> is_added_;  // by item: whether it was added to the account
};

// Attached to a state of the card's animation. The first three flags tell which tap the state waits for, the next three
// what happens when it is entered.
class CardPackAniState : public Component, public engine::StateBehaviour {
 public:
  bool FirstOpen = false, NextItem = false, NextAni = false;
  bool cardRefresh = false, counting = false, OnCountingUI = false;
  bool reset = false;  // the state is still waiting for its tap

  void OnStateEntered(Animator& animator) override;
  void OnStateFrame(Animator& animator) override;
};

// Plays the sounds of animation events.
class CardPackSound : public Component {
 public:
  void OnCardPackSound(int SoundID);
};

// Attached to the bag, whose animation calls FirstOpen to show the first item.
class CardPackBox : public CardPackSound {
 public:
  Ref<CardPack> cardPack;

  void FirstOpen() { cardPack->SetCardData(false); }
};
