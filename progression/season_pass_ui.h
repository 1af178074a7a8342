#pragma once
#include "ui/page_ui.h"

class SeasonPassItem;
class SeasonPassItemGoldBox;

// The page of the season pass. Lists the tiers, with the first one at the top. Below the last tier is the gold box,
// which turns points into gold after the player has completed all tiers.
class SeasonPassUI : public PageUI {
 public:
  static constexpr int LastTier = 34;  // number of the last tier; the first one has the number 0

  Ref<SceneObject> Contens;  // holds the tiers
  Ref<SceneObject> pivot;    // marks the current tier
  Ref<ScrollView> scrollrect;
  Ref<Picture> SeasonPassIcon;  // icon of the next tier
  Ref<Picture> GaugeImage;      // progress to the next tier
  Ref<Label> GaugeText;
  Ref<Button> UnLockBtn;
  Ref<SceneObject> SeasonPassGoldBoxGaugeCover;  // covers the gauge when all tiers are completed
  Ref<SceneObject> CheckBuySeasonPass;           // a check mark, shown if the player owns the season pass
  // A banner for the next special reward that the player can only see after scrolling down. A press on the banner
  // scrolls to this reward.
  Ref<Button> MarkObj;
  Ref<Picture> MarkImage;
  Ref<Label> MarkText;

  Ref<Picture> SeasonPassImage;  // a picture of the season
  Ref<Label> SeasonText;         // the season's title
  Ref<Label> SeasonName;         // the season's number, such as "시즌 2"
  Ref<Label> SeasonTime;         // the time until the season ends

  List<Ref<SeasonPassItem>> itemList;  // in the order of the tiers
  Ref<SeasonPassItemGoldBox> goldBoxItem;
  List<Ref<SeasonPassItem>> MarkItems;  // tiers with a special reward that was not taken yet
  int MarkIndex = -1;                   // index in MarkItems of the tier in the banner; -1 while the banner is hidden

  void SetSesonPass();
  void Refresh();
  void SetNowTier();  // moves `pivot` to the current tier
  // Returns the world position of the tier's pass reward, or of its free reward if `is_pass_reward` is false. Call this
  // before Refresh, which marks the pass reward as taken. After that, the result is always the position of the free
  // reward.
  Vector3 GetRewardEffectPos(int tier, bool is_pass_reward) const;
  Vector3 GetGoldRewardEffectPos() const;

  void OnClickSeasonPass();
  void OnClickUnLockNextTier();
  void OnClickMark();
  void DragPage();  // updates the banner; called whenever the list is scrolled
  void OnClickClose() { OnClickClose(nullptr); }
  void OnClickClose(Action<> callback) override;

  void OnCreated() override;

 private:
  void MakeTiers();
  void ShowSeason();
  void ShowProgress();
  void UpdateNextTierOffer();  // updates UnLockBtn, and closes SeasonPassUnLockPopup if it shows an old price
  void SetMark();
  Routine FirstPage();                         // scrolls to the current tier
  Ref<SeasonPassItem> Tier(int number) const;  // null if there is no such tier
};
