#pragma once
#include "account/user_item_info.h"
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class CardPackOpenPopup;
class DisplayCarPackCard;
struct CardDataInfo;

// Shows a card pack as a bag, and then its contents one item at a time. The states of CardAnimator control this
// sequence (see CardPackAniState).
class CardPack : public Component {
 public:
  Ref<Animator> CardAnimator;
  Ref<Animator> BoxAnimator;  // the animator of the bag; null if the bag is not animated
  Ref<SceneObject> card;
  Ref<Picture> CardImage, CharacterImage;
  Ref<SceneObject> CardUI;
  Ref<Label> CardName, CardLevel;
  Ref<Picture> Grade, Gauge, GaugeComplete;
  Ref<SceneObject> Upgrade;
  Ref<Label> CardCount;
  Ref<SceneObject> GoodsUI;
  Ref<SceneObject> GoodsTotal;  // how much the player has now; only shown for gold and jewels
  Ref<Label> GoodsName;
  Ref<Picture> GoodsIcon;
  Ref<Label> GoodsCount, ItemCount;
  Ref<SceneObject> newCardObj;
  Ref<SceneObject> CountOverReward;  // compensation for copies of a card that no upgrade needs
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardValueText;
  Ref<SceneObject> CountObj;
  Ref<Label> CountText;  // number of items that are still in the bag
  Ref<Button> SkipButton;

  List<UserItemInfo> itemList;
  // The places for items in the final summary. If the pack contains more items, the summary only shows the first ones.
  List<Ref<DisplayCarPackCard>> cardDisplayList;
  Ref<CardPackOpenPopup> cardPackUI;
  int Index = -1;              // index of the current item in itemList; -1 before the first
  int SSRCardIndex = -1;       // index of the SSR card (the highest rating) at which ProcessSkip stopped, or -1
  bool IsOpenProcess = false;  // the current item is still coming out of the bag
  bool IsSkipProcess = false;
  bool IsFirstOpen = false;  // the current item is the first one that is shown

  void SetCardPack(const List<UserItemInfo>& list);
  void FirstOpen();
  void Open();
  void SetCardData(bool first_flag);  // reveals the current item; `first_flag` is always false
  void ProcessSkip();
  void SetSkipCardData(bool adds_ssr_card);
  void SetCardDisplay();  // shows the picture, name and number of the current item
  // For a card that the player doesn't own yet: sets the number of copies to 0, and looks up how many copies the next
  // level needs.
  void FirstCard();
  void CountingUI();               // shows the number of items in the bag, and the skip button
  void StartCardCountAction();     // if the item is a card, adds it to the account; then counts up the shown amount
  int RemainingItemCount() const;  // number of items after the current one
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

// Tells what happens during a state of CardPack::CardAnimator.
class CardPackAniState : public Component, public engine::StateBehaviour {
 public:
  // What a tap does:
  bool FirstOpen = false;  // shows the first item
  bool NextItem = false;   // shows the next item
  bool NextAni = false;    // ends the current animation early

  // What happens at the beginning of the state:
  bool cardRefresh = false;   // calls CardPack::SetCardDisplay
  bool counting = false;      // calls CardPack::StartCardCountAction
  bool OnCountingUI = false;  // calls CardPack::CountingUI

  bool reset = false;  // whether a tap still has an effect; false after the first tap in this state

  void OnStateEntered(Animator& animator) override;
  void OnStateFrame(Animator& animator) override;
};

// Animations call OnCardPackSound to play sounds.
class CardPackSound : public Component {
 public:
  void OnCardPackSound(int sound_id);
};

// Part of the bag. The animation that opens the bag calls FirstOpen, which shows the first item.
class CardPackBox : public CardPackSound {
 public:
  Ref<CardPack> cardPack;

  void FirstOpen() { cardPack->SetCardData(/*first_flag=*/false); }
};
