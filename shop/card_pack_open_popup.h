#pragma once
#include "account/user_item_info.h"
#include "shop/card_pack.h"
#include "ui/page_ui.h"

class DisplayCarPackCard;

// The page on which a card pack is opened. It shows the bag, then the items one by one, and finally a summary.
class CardPackOpenPopup : public PageUI {
 public:
  Ref<CardPack> cardPack;
  Ref<SceneObject> cardPackEndPos;  // where the bag stands during the summary
  Ref<SceneObject> BagPos;          // where the bag stands until the summary appears
  Ref<SceneObject> bag;
  Ref<SceneObject> DisplayObj;                    // the summary
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // cards of the summary
  Ref<Button> CloseBtn;
  Action<> closeAction;
  int count = 0;  // number of items that can be shown

  void SetPopup(int CardPackID, const List<UserItemInfo>& list, Action<> CloseAction);
  void OnClickSkip() { cardPack->ProcessSkip(); }
  void OnClickClose(Action<> CallBack = nullptr) override;
  void BoxOpenEnd();

  void OnDestroyed() override;  // adds the contents to the account, in case the scene ends before the page is closed

 private:
  void ResetSummary();
  void CreateBag(int pack_item);
  void AddPendingContents();
  Routine ShowSummary();

  // The contents, until AddPendingContents has added them to the account. It leaves out the cards, which CardPack adds.
  List<UserItemInfo> pending_contents_;
};
