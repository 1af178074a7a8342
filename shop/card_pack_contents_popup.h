#pragma once
#include <map>

#include "ui/ui_popup_base.h"

// Base of popups that show a card pack and what it holds.
class CardPackContentsPopup : public UIPopupBase {
 public:
  Ref<Label> Class, GoldCount;
  Ref<Label> NormalCardCount;                 // number of all cards in the pack
  Ref<Picture> R_Image, SR_Image, SSR_Image;  // rating icons; each is shown if the pack guarantees cards of its rating
  Ref<Label> R_Count, SR_Count, SSR_Count;
  Ref<SceneObject> PrefabPos;                         // parent of the pack's picture
  std::map<std::string, Ref<SceneObject>> prefabDic;  // all pictures created so far, by template path
  Ref<SceneObject> curPrefabObj;                      // the visible picture

 protected:
  bool ShowPack(int pack_item, int player_class);  // returns true if the pack guarantees any R, SR or SSR cards
};
