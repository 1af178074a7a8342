#pragma once
#include "ui/ui_popup_base.h"

// A row of the popup below: a card and its probability.
class CardProbability : public Component {
 public:
  Ref<Label> cardName, Probability;
};

class CardPackProbability : public Component {};

// Shows what a card pack contains for players of a class, with the probability of each rating and of each SSR card.
class CardPackInfoPopup : public UIPopupBase {
 public:
  Ref<Label> Title, CardPackClassName;
  Ref<SceneObject> CardC, CardR, CardSR, CardSSR;
  Ref<Label> CardC_Count, CardR_Count, CardSR_Count, CardSSR_Count;
  // The parent of each of these labels is hidden if the probability is 0.
  Ref<Label> CardC_Probability, CardR_Probability, CardSR_Probability, CardSSR_Probability;
  List<Ref<CardProbability>> CardList;
  Ref<CardProbability> Row;  // copied for each row
  Ref<ScrollView> scrollView;

  static Ref<CardPackInfoPopup> ShowCardPackInfoPopup(int id, int classNum);  // `id`: made by TBL::PackKey
  static Ref<CardPackInfoPopup> GetPopup();
  void SetPopup(int id, int classNum);
  void OnClickClose() { OnClick_Close(); }
};
