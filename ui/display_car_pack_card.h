#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/item_tables.h"

std::string GiftPicture(const TBL::ITEMDATA& item, int count);  // gold and jewels have several pictures, by amount

// A card or other item that the player receives, with its amount, the glow of its rating, and what a surplus was
// converted into.
class DisplayCarPackCard : public Component {
 public:
  bool isGoods = false;  // not a card; set only by the pages of card packs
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
  bool NeedShowCountOverRewardInfo = false;  // shows the converted surplus in the next frame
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
  bool ShowCard(int card_id);  // true if the player had no such card yet
  Routine CountUp(float duration, int value);
};
