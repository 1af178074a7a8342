#include "tables/item_tables.h"

#include "tables/table_fields.h"

TABLE(ITEMDATA, ItemID, ItemType, ImagePath, Name, ShopPrefab)
TABLE(ITEMIMAGEDATA, ItemID, ImagePath, CardPack, LobbyCardPack_SpineSkin, CardPack_Lobby, CardPack_Popup, Classicon)
TABLE(ITEMSHOPIMAGEDATA, ItemShopImageID, PrefabPath)

std::string TBL::LobbyPackSkin(int pack_item) {
  const auto image = pack_item > 0 ? ITEMIMAGEDATA_TABLE::FindById(pack_item) : nullptr;
  return image && !image->LobbyCardPack_SpineSkin.empty() ? image->LobbyCardPack_SpineSkin : "Bag_00";
}
