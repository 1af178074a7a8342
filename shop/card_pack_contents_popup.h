#pragma once
#include <map>

#include "ui/ui_popup_base.h"

// Base of popups that show a card pack and what it holds.
class CardPackContentsPopup : public UIPopupBase {
 public:
  Ref<Label> Class, GoldCount, NormalCardCount;
  Ref<Picture> R_Image, SR_Image, SSR_Image;  // guaranteed cards of each rating
  Ref<Label> R_Count, SR_Count, SSR_Count;
  Ref<SceneObject> PrefabPos;                         // parent of the pack's picture
  std::map<std::string, Ref<SceneObject>> prefabDic;  // pictures that were created, by template path
  Ref<SceneObject> curPrefabObj;

 protected:
  bool ShowPack(int pack_item, int player_class);  // returns whether the pack guarantees cards above the lowest rating
};
