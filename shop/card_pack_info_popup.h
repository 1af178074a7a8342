#pragma once
#include "ui/ui_popup_base.h"

// A card and how likely it is.
class CardProbability : public Component {
 public:
  Ref<Label> cardName, Probability;
};

class CardPackProbability : public Component {};

// What a card pack holds for players of a class, and how likely each rating is, and each card of the highest.
class CardPackInfoPopup : public UIPopupBase {
 public:
  Ref<Label> Title, CardPackClassName;
  Ref<SceneObject> CardC, CardR, CardSR, CardSSR;
  Ref<Label> CardC_Count, CardR_Count, CardSR_Count, CardSSR_Count;
  Ref<Label> CardC_Probability, CardR_Probability, CardSR_Probability, CardSSR_Probability;  // hidden with the parent
  List<Ref<CardProbability>> CardList;
  Ref<CardProbability> Row;  // to be copied
  Ref<ScrollView> scrollView;

  static Ref<CardPackInfoPopup> ShowCardPackInfoPopup(int id, int classNum);  // CARDPACKDATA
  static Ref<CardPackInfoPopup> GetPopup();
  void SetPopup(int id, int classNum);
  void OnClickClose() { OnClick_Close(); }
};
