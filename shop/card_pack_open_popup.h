#pragma once
#include "account/user_item_info.h"
#include "shop/card_pack.h"
#include "ui/page_ui.h"

class DisplayCarPackCard;

// A card pack is opened: the bag, what comes out of it, and in the end all of it together.
class CardPackOpenPopup : public PageUI {
 public:
  Ref<CardPack> cardPack;
  Ref<SceneObject> cardPackEndPos;  // where the bag goes in the end
  Ref<SceneObject> BagPos;          // where it stands until then
  Ref<SceneObject> bag;
  Ref<SceneObject> DisplayObj;                    // the summary
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // its places
  Ref<Button> CloseBtn;
  Action<> closeAction;
  int count = 0;

  void SetPopup(int CardPackID, const List<UserItemInfo>& list, Action<> CloseAction);
  void OnClickSkip() { cardPack->ProcessSkip(); }
  void OnClickClose(Action<> CallBack = nullptr) override;
  void BoxOpenEnd();

  void OnDestroyed() override;  // with its scene: the player has what was in it

 private:
  void MakePlaces();
  void SetBag(int pack);
  void GiveGoods();
  Routine ShowSummary();

  List<UserItemInfo> given_;  // for the account when the page closes; cards are counted as they show
};
