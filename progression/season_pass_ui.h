#pragma once
#include "ui/page_ui.h"

class SeasonPassItem;
class SeasonPassItemGoldBox;

// The page of the season pass. Lists its tiers from the top down, and below them the gold box.
class SeasonPassUI : public PageUI {
 public:
  static constexpr int LastTier = 34;  // beyond this tier, points go into the gold box

  Ref<SceneObject> Contens;  // holds the tiers
  Ref<SceneObject> pivot;    // marks the current tier
  Ref<ScrollView> scrollrect;
  Ref<Picture> SeasonPassIcon, GaugeImage;  // of the current tier
  Ref<Label> GaugeText;
  Ref<Button> UnLockBtn;
  Ref<SceneObject> SeasonPassGoldBoxGaugeCover, CheckBuySeasonPass;
  Ref<Button> MarkObj;  // shows the next highlighted reward below the view; a press scrolls to it
  Ref<Picture> MarkImage;
  Ref<Label> MarkText;
  Ref<Picture> SeasonPassImage;
  Ref<Label> SeasonText, SeasonName, SeasonTime;

  List<Ref<SeasonPassItem>> itemList;  // in the order of the tiers
  Ref<SeasonPassItemGoldBox> goldBoxItem;
  List<Ref<SeasonPassItem>> MarkItems;  // tiers with a highlighted reward that was not taken yet
  int MarkIndex = -1;                   // index in MarkItems of the tier that MarkObj shows; -1 while it is hidden

  void SetSesonPass();
  void Refresh();
  void SetNowTier();
  // The world position of the reward that was just taken. `passChange` tells whether the pass reward of this tier was
  // taken, now or before. Must be called before Refresh, which marks the new reward as taken.
  Vector3 GetRewardEffectPos(int Tier, bool passChange) const;
  Vector3 GetGoldRewardEffectPos() const;

  void OnClickSeasonPass();
  void OnClickUnLockNextTier();
  void OnClickMark();
  void DragPage();
  void OnClickClose() { OnClickClose(nullptr); }
  void OnClickClose(Action<> CallBack) override;

  void OnCreated() override;

 private:
  void MakeTiers();
  void ShowSeason();
  void ShowProgress();
  void UpdateNextTierOffer();  // updates the button that offers the next tier, and closes an outdated confirmation
  void SetMark();
  Routine FirstPage();
  Ref<SeasonPassItem> Tier(int number) const;  // null if the table has no such tier
};
