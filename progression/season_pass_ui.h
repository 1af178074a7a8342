#pragma once
#include "ui/page_ui.h"

class SeasonPassItem;
class SeasonPassItemGoldBox;

// The tiers of the season from the top down, each with a reward for everybody and one for holders of the pass.
class SeasonPassUI : public PageUI {
 public:
  static constexpr int LastTier = 34;  // who is beyond it fills the gold box

  Ref<SceneObject> Contens;  // holds the tiers
  Ref<SceneObject> pivot;    // marks the current one
  Ref<ScrollView> scrollrect;
  Ref<Picture> SeasonPassIcon, GaugeImage;  // of the current tier
  Ref<Label> GaugeText;
  Ref<Button> UnLockBtn;
  Ref<SceneObject> SeasonPassGoldBoxGaugeCover, CheckBuySeasonPass;
  Ref<Button> MarkObj;  // tells of the next great reward that is out of sight
  Ref<Picture> MarkImage;
  Ref<Label> MarkText;
  Ref<Picture> SeasonPassImage;
  Ref<Label> SeasonText, SeasonName, SeasonTime;

  List<Ref<SeasonPassItem>> itemList;  // by tier
  Ref<SeasonPassItemGoldBox> goldBoxItem;
  List<Ref<SeasonPassItem>> MarkItems;  // great rewards that were not taken
  int MarkIndex = -1;                   // of the one that is told of

  void SetSesonPass();
  void Refresh();
  void SetNowTier();
  Vector3 GetRewardEffectPos(int Tier, bool passChange) const;  // before the page is refreshed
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
  void OfferNextTier();
  void SetMark();
  Routine FirstPage();
  Ref<SeasonPassItem> Tier(int number) const;  // none for one that the table lacks
};
