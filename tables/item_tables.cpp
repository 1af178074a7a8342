#include "tables/item_tables.h"

#include "tables/table_fields.h"

TABLE(ITEMDATA, ItemID, ItemType, ImagePath, Name, ShopPrefab)
TABLE(ITEMIMAGEDATA, ItemID, ImagePath, CardPack, LobbyCardPack_SpineSkin, CardPack_Lobby, CardPack_Popup, Classicon)
TABLE(ITEMSHOPIMAGEDATA, ItemShopImageID, PrefabPath)
