#pragma once
#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/item_tables.h"

std::string RewardPicture(const TBL::ITEMDATA& item, int count);  // for gold and jewels, the picture depends on `count`

// Shows an item that the player receives, such as a card, and the number of copies. If the player can't own that many
// copies, also shows what the surplus copies were converted into.
class DisplayCarPackCard : public Component {
 public:
  // At present, nothing calls ExistGoodsItem and GetGoodsItemInfo. Only they read isGoods, itemData and cardCount.
  bool isGoods = false;  // true for items other than cards
  Shared<const TBL::ITEMDATA> itemData;
  Ref<Picture> CardImage, CardBG;
  Ref<SceneObject> Grade;
  Ref<Picture> GradeEffect_1, GradeEffect_2;
  int cardCount = 0;
  Ref<Label> CardCount;
  Ref<SceneObject> newCardObj;
  Color C, R, SR, SSR;               // the colour of the glow for each rating
  Ref<SceneObject> CountOverReward;  // shows what the surplus was converted into
  Ref<Picture> CountOverRewardIcon;
  Ref<Label> CountOverRewardText;
  bool NeedShowCountOverRewardInfo = false;  // true if the next frame must show the converted surplus
  int CountOverRewardItemID = 0, CountOverRewardItemCount = 0;
  Shared<const TBL::ITEMDATA> CountOverRewardItemDataTB;

  void SetCard(int item_id, int item_count, int card_count_over_reward_item_id, int card_count_over_reward_item_count);
  void SetGrade(int rating);
  void SetEnableCountOverRewardInfo(bool is_enabled, int item_id, int item_count);
  void ResetCountOverRewardInfo();
  void Clear();
  bool ExistGoodsItem() const { return isGoods || CountOverRewardItemDataTB; }
  void GetGoodsItemInfo(int& goods_item_type, int& goods_item_count) const;
  void OnClick() {}

  void OnFrame() override;

 private:
  void ShowRating(int rating);
  Routine CountUp(float duration, int value);
};
