#pragma once
#include "tables/table.h"

enum class UserItemType {
  None = 0,
  Gold = 1,
  Cash = 2,         // jewels
  ChargedCash = 3,  // jewels that were bought with money
  QuestPoint = 11,
  HonorPoint = 12,
  RoyalPassPoint = 13,  // points for the season pass
  MasteryPoint = 14,
  Exp = 15,
  Trophy = 21,
  MaxTrophy = 22,
  Card = 101,
  CardPack = 102,
  Emoticon = 103,
  Avatar = 104,
  PVPTicket = 201,
  PVETicket = 202,
  CoopTicket = 203,
  SeasonPassTicket = 204,
  SeasonPassTier = 205,
  SeasonPassGoldPoint = 206,
  SeasonPassGold = 207,
  AIEventModeTicket = 208,
  RandomDeckModeTicket = 209,
  DeathMatchModeTicket = 210,
  MirrorModeTicket = 211
};

namespace TBL {

struct ITEMDATA {
  int ItemID = 0;  // for cards, emoticons and avatars, this is also their id in their own tables
  UserItemType ItemType{};
  std::string ImagePath;  // small icon
  std::string Name;
  std::string ShopPrefab;  // only for card packs: template of the pack's picture in CardPackClassInfoPopup
};

// More pictures of an item. The fields for bags are only filled for card packs, which the game shows as bags.
struct ITEMIMAGEDATA {
  int ItemID = 0;
  std::string ImagePath;                // large picture
  std::string CardPack;                 // template of the bag on the page that opens the pack
  std::string LobbyCardPack_SpineSkin;  // skin of the bag in a LobbyCardPackSlot
  std::string CardPack_Lobby;           // template of the bag that the lobby's avatar holds
  std::string CardPack_Popup;           // template of the bag in popups
  // Picture on the lobby's button for class rewards, shown while this item is the next reward that can be collected.
  std::string Classicon;
};

struct ITEMSHOPIMAGEDATA {
  int ItemShopImageID = 0;
  std::string PrefabPath;
};

using ITEMDATA_TABLE = Table<ITEMDATA, &ITEMDATA::ItemID>;
using ITEMIMAGEDATA_TABLE = Table<ITEMIMAGEDATA, &ITEMIMAGEDATA::ItemID>;
using ITEMSHOPIMAGEDATA_TABLE = Table<ITEMSHOPIMAGEDATA, &ITEMSHOPIMAGEDATA::ItemShopImageID>;

// Returns the skin of a card pack's bag in the lobby, or the default skin if `pack_item` is 0 or has no skin.
std::string LobbyPackSkin(int pack_item);

}  // namespace TBL
