#pragma once
#include <map>

#include "ui/ui_popup_base.h"

namespace TBL {
struct CARDPACKHELPDATA;
}

// Shows which card packs players get in each class (a rank that depends on trophies).
class CardPackClassInfoPopup : public UIPopupBase {
 public:
  List<Ref<Button>> Slots;
  Ref<Label> ClassText;
  Ref<Button> Prev, Next;
  int SelectClass = 1;
  Shared<const TBL::CARDPACKHELPDATA> cardPackHelpData;  // the table row for the class SelectClass

  static Ref<CardPackClassInfoPopup> ShowCardPackClassInfoPopup();
  static Ref<CardPackClassInfoPopup> GetPopup();
  void SetPopup();
  void SetCardpackIcon();
  void NextClassInfo() { ChangeClass(1); }
  void PrevClassInfo() { ChangeClass(-1); }
  void OnClickSlot(int index);
  void OnClickClose() { OnClick_Close(); }

 private:
  void ChangeClass(int difference);
  void ShowPack(Button& slot, int pack_item);

  std::map<int, Ref<SceneObject>> pictures_;  // the packs' pictures, by ITEMDATA id
};
