#pragma once
#include "account/user_item_info.h"
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/widgets.h"

class CardPackOpenPopup;
class DisplayCarPackCard;
struct CardDataInfo;

// Hands out what is in a card pack, one thing at a time. Two animations lead: that of the bag and that of the card.
// Their states wait for the player's taps and say when a card shows and when it counts.
class CardPack : public Component {
 public:
  Ref<Animator> CardAnimator, BoxAnimator;  // the second is the bag's; none for a bag without one
  Ref<SceneObject> card;
  Ref<Picture> CardImage, CharacterImage;
  Ref<SceneObject> CardUI;
  Ref<Label> CardName, CardLevel;
  Ref<Picture> Grade, Gauge, GaugeComplete;
  Ref<SceneObject> Upgrade;
  Ref<Label> CardCount;
  Ref<SceneObject> GoodsUI;
  Ref<SceneObject> GoodsTotal;  // what the player has of it now; only money is counted
  Ref<Label> GoodsName;
  Ref<Picture> GoodsIcon;
  Ref<Label> GoodsCount, ItemCount;
  Ref<SceneObject> newCardObj, CountOverReward;
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardValueText;
  Ref<SceneObject> CountObj;
  Ref<Label> CountText;  // things that are left
  Ref<Button> SkipButton;

  List<UserItemInfo> itemList;
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // of the summary, which may have fewer places
  Ref<CardPackOpenPopup> cardPackUI;
  int Index = -1;              // what is being shown; -1 before the first
  int SSRCardIndex = -1;       // where a skip stops
  bool IsOpenProcess = false;  // something is on its way out of the bag
  bool IsSkipProcess = false;
  bool IsFirstOpen = false;  // the bag bursts open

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
  int Left() const;             // behind what is being shown
  int GetSSRCardIndex() const;  // the next one, or -1
  void CountRest();             // of the cards, for the account

  void OnCreated() override;

 private:
  const UserItemInfo& Item() const { return itemList[Index]; }
  void FillPlace();
  bool Count(size_t index);
  void End();
  void ShowCard(const CardDataInfo& info);
  void ShowProgress(int copies, int needed);
  void CountUp(int from, int amount, float seconds, Action<int> show);
  Routine CountingUp(int from, int amount, float seconds, Action<int> show);

  List<bool> counted_;  // the account has them
};

// On a state of the card's animation: which tap it waits for, and what happens when it is entered.
class CardPackAniState : public Component, public engine::StateBehaviour {
 public:
  bool FirstOpen = false, NextItem = false, NextAni = false;
  bool cardRefresh = false, counting = false, OnCountingUI = false;
  bool reset = false;  // its tap is still to come

  void OnStateEntered(Animator& animator) override;
  void OnStateFrame(Animator& animator) override;
};

// Sounds that animations play.
class CardPackSound : public Component {
 public:
  void OnCardPackSound(int SoundID);
};

// On the bag, whose animation lets the first thing out.
class CardPackBox : public CardPackSound {
 public:
  Ref<CardPack> cardPack;

  void FirstOpen() { cardPack->SetCardData(false); }
};
