#include "shop/card_pack_contents_popup.h"

#include "core/resource_manager.h"
#include "engine/format.h"
#include "tables/card_pack_tables.h"
#include "tables/item_tables.h"
#include "tables/progress_tables.h"

COMPONENT(CardPackContentsPopup, UIPopupBase) {
  FIELDS(Class, GoldCount, NormalCardCount, R_Image, SR_Image, SSR_Image, R_Count, SR_Count, SSR_Count, PrefabPos)
}

void CardPackContentsPopup::ShowPack(int item, int player_class) {
  Class->text = TBL::ClassTitle(player_class);
  if (curPrefabObj) curPrefabObj->SetActive(false);
  curPrefabObj = nullptr;
  const auto image = TBL::ITEMIMAGEDATA_TABLE::FindById(item);
  if (!image) return;
  Ref<SceneObject>& made = prefabDic[image->CardPack_Popup];
  if (!made) made = ResourceManager::Instance().InstantiateIn(image->CardPack_Popup, *PrefabPos);
  if (made) made->SetActive(true);
  curPrefabObj = made;
}

bool CardPackContentsPopup::ShowContents(const TBL::CARDPACKDATA& pack) {
  GoldCount->text = engine::ToText(pack.GoldAmount);
  NormalCardCount->text = engine::Format("X{0}", pack.MaxCardAmount);
  const auto show = [](Ref<Picture> image, Ref<Label> count, int cards) {
    image->object().SetActive(cards != 0);
    count->object().SetActive(cards != 0);
    count->text = cards != 0 ? engine::Format("X{0}", cards) : "";
    return cards != 0;
  };
  const bool sure[] = {show(R_Image, R_Count, pack.GuaranteeCardR), show(SR_Image, SR_Count, pack.GuaranteeCardSR),
      show(SSR_Image, SSR_Count, pack.GuaranteeCardSSR)};
  return std::ranges::find(sure, true) != std::end(sure);
}
