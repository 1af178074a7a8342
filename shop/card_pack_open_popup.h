#pragma once
#include "account/user_item_info.h"
#include "shop/card_pack.h"
#include "ui/page_ui.h"

class DisplayCarPackCard;

// The page on which a card pack is opened. It shows the bag, then the items one by one, and finally a summary.
class CardPackOpenPopup : public PageUI {
 public:
  Ref<CardPack> cardPack;
  Ref<SceneObject> cardPackEndPos;  // where the bag moves for the summary
  Ref<SceneObject> BagPos;          // where the bag stands until then
  Ref<SceneObject> bag;
  Ref<SceneObject> DisplayObj;                    // the summary
  List<Ref<DisplayCarPackCard>> cardDisplayList;  // cards of the summary
  Ref<Button> CloseBtn;
  Action<> closeAction;
  int count = 0;  // of the items that can be shown

  void SetPopup(int CardPackID, const List<UserItemInfo>& list, Action<> CloseAction);
  void OnClickSkip() { cardPack->ProcessSkip(); }
  void OnClickClose(Action<> CallBack = nullptr) override;
  void BoxOpenEnd();

  void OnDestroyed() override;  // if the scene ends first, the player still gets the contents

 private:
  void ResetSummary();
  void SetBag(int pack);
  void AddPendingContents();
  Routine ShowSummary();

  List<UserItemInfo> pending_contents_;  // added to the account when the page closes; cards are added when shown
};
