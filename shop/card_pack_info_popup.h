#pragma once
#include "ui/ui_popup_base.h"

// A row of CardPackInfoPopup: an SSR card, and the chance that a random card of the pack is this card.
class CardProbability : public Component {
 public:
  Ref<Label> cardName, Probability;
};

class CardPackProbability : public Component {};  // not used at present

// Shows the contents of a card pack, which depend on the player's class (a rank): the number of cards of each rating
// (C, R, SR or SSR), and the probability of each rating and of each SSR card.
class CardPackInfoPopup : public UIPopupBase {
 public:
  Ref<Label> Title, CardPackClassName;
  Ref<SceneObject> CardC, CardR, CardSR, CardSSR;
  Ref<Label> CardC_Count, CardR_Count, CardSR_Count, CardSSR_Count;
  Ref<Label> CardC_Probability, CardR_Probability, CardSR_Probability, CardSSR_Probability;
  List<Ref<CardProbability>> CardList;
  Ref<CardProbability> Row;  // the template of the rows in CardList
  Ref<ScrollView> scrollView;

  static Ref<CardPackInfoPopup> ShowCardPackInfoPopup(int id, int class_number);  // `id`: a CARDPACKDATA id
  static Ref<CardPackInfoPopup> GetPopup();
  void SetPopup(int id, int class_number);
  void OnClickClose() { OnClick_Close(); }
};
