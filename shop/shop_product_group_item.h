#pragma once
#include "core/date_time.h"
#include "engine/engine.h"
#include "engine/widgets.h"
#include "tables/shop_tables.h"

class ShopProductSlot;

// A section of the shop page. Shows the products of one kind, such as emoticons, or the bonus offers. The sections for
// emoticons and for bonus offers also show how long the offers last.
class ShopProductGroupItem : public Component {
 public:
  ShopProductGrop Type{};  // None for the bonus offers
  Ref<Label> Name, Time;
  List<Ref<ShopProductSlot>> slotList;
  Ref<Button> restButton;  // exchanges the bonus offers for new ones
  int Rotate = 0;          // how often the player has exchanged the bonus offers today
  int MaxRotate = 0;       // how often the player can exchange them each day
  Ref<Grid> layoutGroup;
  DateTime productTime;  // when the offers end

  void SetProductGroup(ShopProductGrop type, const List<Shared<const TBL::SHOPDATA>>& list);
  void SetBonusGroup();
  void SetName();
  void OnClickRotation();

 private:
  void UpdateCountdown(bool is_visible);
  ShopProductSlot& ShowSlot(size_t index);
  void HideSlotsFrom(size_t first_index);
};
