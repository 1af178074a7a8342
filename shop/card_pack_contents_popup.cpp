#include "shop/card_pack_contents_popup.h"

#include "core/resource_manager.h"
#include "engine/format.h"
#include "tables/card_pack_tables.h"
#include "tables/item_tables.h"
#include "tables/progress_tables.h"

COMPONENT(CardPackContentsPopup, UIPopupBase) {
  FIELDS(Class, GoldCount, NormalCardCount, R_Image, SR_Image, SSR_Image, R_Count, SR_Count, SSR_Count, PrefabPos)
}

bool CardPackContentsPopup::ShowPack(int pack_item, int player_class) {
  Class->text = TBL::ClassTitle(player_class);
  if (curPrefabObj) curPrefabObj->SetActive(false);
  curPrefabObj = nullptr;
  if (const auto image = TBL::ITEMIMAGEDATA_TABLE::FindById(pack_item)) {
    Ref<SceneObject>& picture = prefabDic[image->CardPack_Popup];
    if (!picture) picture = ResourceManager::Instance().InstantiateAsChild(image->CardPack_Popup, *PrefabPos);
    if (picture) picture->SetActive(true);
    curPrefabObj = picture;
  }

  const auto row = TBL::CARDPACKDATA_TABLE::FindById(TBL::PackKey(pack_item, player_class));
  const TBL::CARDPACKDATA pack = row ? *row : TBL::CARDPACKDATA();
  GoldCount->text = row ? engine::ToText(pack.GoldAmount) : "";
  NormalCardCount->text = row ? engine::Format("X{0}", pack.MaxCardAmount) : "";
  const auto show_count = [](Ref<Picture> image, Ref<Label> label, int card_count) {
    image->SetObjectActive(card_count != 0);
    label->SetObjectActive(card_count != 0);
    label->text = card_count != 0 ? engine::Format("X{0}", card_count) : "";
    return card_count != 0;
  };
  const bool has_r = show_count(R_Image, R_Count, pack.GuaranteeCardR);
  const bool has_sr = show_count(SR_Image, SR_Count, pack.GuaranteeCardSR);
  const bool has_ssr = show_count(SSR_Image, SSR_Count, pack.GuaranteeCardSSR);
  return has_r || has_sr || has_ssr;
}
