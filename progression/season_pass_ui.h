#pragma once
#include "ui/page_ui.h"

class SeasonPassItem;
class SeasonPassItemGoldBox;

// The tiers of the season from the top down, each with a reward for everybody and one for holders of the pass.
class SeasonPassUI : public PageUI {
 public:
  static constexpr int LastTier = 34;  // after it, points fill the gold box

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

  List<Ref<SeasonPassItem>> itemList;  // by tier
  Ref<SeasonPassItemGoldBox> goldBoxItem;
  List<Ref<SeasonPassItem>> MarkItems;  // tiers whose highlighted reward was not taken yet
  int MarkIndex = -1;                   // the one that MarkObj shows; -1: none

  void SetSesonPass();
  void Refresh();
  void SetNowTier();
  // `passChange`: a reward of the pass was taken. Call this before Refresh, which marks the reward as taken.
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
  void OfferNextTier();  // enables its button, and closes an outdated confirmation
  void SetMark();
  Routine FirstPage();
  Ref<SeasonPassItem> Tier(int number) const;  // null if the table has no such tier
};
