#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/item_tables.h"

std::string GiftPicture(const TBL::ITEMDATA& item, int count);  // larger amounts look like more

// A card or other item as it is handed over: with its amount, its rating's glow, and what a surplus was turned into.
class DisplayCarPackCard : public Component {
 public:
  bool isGoods = false;  // no card; the pages of card packs say so
  Shared<const TBL::ITEMDATA> itemData;
  Ref<Picture> CardImage, CardBG;
  Ref<SceneObject> Grade;
  Ref<Picture> GradeEffect_1, GradeEffect_2;
  int cardCount = 0;
  Ref<Label> CardCount;
  Ref<SceneObject> newCardObj;
  Color C, R, SR, SSR;
  Ref<SceneObject> CountOverReward;
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardText;
  bool NeedShowCountOverRewardInfo = false;  // in the next frame
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  Shared<const TBL::ITEMDATA> CountOverRewardItemDataTB;

  void SetCard(int ItemID, int itemCount, int CardCountOverRewardItemID, int CardCountOverRewardItemCount);
  void SetGrade(int grade);
  void SetEnableCountOverRewardInfo(bool Enable, int ItemID, int ItemCount);
  void ResetCountOverRewardInfo();
  void Clear();
  bool ExistGoodsItem() const { return isGoods || CountOverRewardItemDataTB; }
  void GetGoodsItemInfo(int& GoodsItemType, int& GoodsItemCount) const;
  void OnClick() {}

  void OnFrame() override;

 private:
  bool ShowCard(int card_id);  // whether it is the first one
  Routine CountUp(float duration, int value);
};
