#pragma once
#include "account/user_item_info.h"
#include "shop/card_pack.h"
#include "ui/page_ui.h"

class DisplayCarPackCard;

// The page on which a card pack is opened. It shows the pack as a bag, then its items one by one, and finally a
// summary.
class CardPackOpenPopup : public PageUI {
 public:
  Ref<CardPack> cardPack;
  Ref<SceneObject> cardPackEndPos;  // position of the bag while the summary is shown
  Ref<SceneObject> BagPos;          // parent of the bag; the bag stays here until the summary
  Ref<SceneObject> bag;
  Ref<SceneObject> DisplayObj;                    // the summary
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // the items in the summary
  Ref<Button> CloseBtn;
  Action<> closeAction;
  int count = 0;  // number of the pack's items that this client knows

  void SetPopup(int card_pack_id, const List<UserItemInfo>& list, Action<> close_action);
  void OnClickSkip() { cardPack->ProcessSkip(); }
  void OnClickClose(Action<> callback = nullptr) override;
  void BoxOpenEnd();  // shows the summary, after the last item

  // If the page is destroyed before the player closes it, adds the rest of the pack's contents to the account.
  void OnDestroyed() override;

 private:
  void ResetSummary();
  void CreateBag(int pack_item);
  void AddContentsExceptCards();
  Routine ShowSummary();

  // The contents of the opened pack. AddContentsExceptCards adds all items except the cards to the account, and then
  // clears this list. The cards are added by `cardPack`.
  List<UserItemInfo> pending_contents_;
};
