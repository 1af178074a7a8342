#pragma once
#include "tables/table.h"

enum class E_BADGEDISPLAYOPTION { YEAR = 1, SEASONRANKING, INFINITYRANKING };

namespace TBL {

struct AVATARINFODATA {
  int AVTCardID = 0;
  int OnOff = 0;  // 1 if players can own the avatar
  std::string AVTCardName, AVTLobbyPrefab, AVTpagePrefab, AVTInfoPrefab, AVTIngamePrefab, AVTPlatformPrefab;
  std::string AVTCutScenePrefab, AVTCutScenePopUpPrefab, AVTCardImageB, AVTCardImageC, AVTCardImageD;
  std::string AVTCardImageE;
  int AVTCardRating = 0;  // 1 for C, 2 for R, 3 for SR, 4 for SSR; also an AVATARCARDRATINGFRAMEDATA id
  std::string AVTInfoRating;
  List<std::string> AVTCardObtain;  // STRINGTABLEDATA ids of texts that say how players can get the avatar
  std::string AVTCardStory;
  List<int> AVTAnimationIDList;  // AVATAR_ANIMATIONDATA ids
};

struct AVATARCARDRATINGFRAMEDATA {
  int AVTCardID = 0;  // a rating, not the id of an avatar
  std::string AVTCardRatingFrame, AVTCardRatingBG, AVTSmallCardRatingFrame, AVTSmallCardRatingBG, AVTImageBG;
};

struct AVATAR_ANIMATIONDATA {
  int AVTAnimationID = 0;
  std::string AVTAnimationPath, AVTAnimationTrigger;
  bool AVTBagAnimation = false;  // whether the avatar's bag is visible during the animation
  std::string AVTAnimationName;
};

struct EMOTICONDATA {
  int EmoID = 0;
  int OnOff = 0;  // 1 if players can own the emoticon; must be 1 in the first six rows, which new players get
  int ReleaseDay = 0;
  std::string PrefabPath;  // file name of the template, without its folder
  std::string ImagePath;
};

struct BADGEDATA {
  int BadgeID = 0;
  E_BADGEDISPLAYOPTION BadgeDisplayOption{};
  int BadgeSortNumber = 0;
  std::string BadgeIconPath, BadgeText;
};

constexpr int DefaultAvatar = 8000100;  // the avatar of players who have chosen none

using AVATARINFODATA_TABLE = Table<AVATARINFODATA, &AVATARINFODATA::AVTCardID>;
using AVATARCARDRATINGFRAMEDATA_TABLE = Table<AVATARCARDRATINGFRAMEDATA, &AVATARCARDRATINGFRAMEDATA::AVTCardID>;
using AVATAR_ANIMATIONDATA_TABLE = Table<AVATAR_ANIMATIONDATA, &AVATAR_ANIMATIONDATA::AVTAnimationID>;
using EMOTICONDATA_TABLE = Table<EMOTICONDATA, &EMOTICONDATA::EmoID>;
using BADGEDATA_TABLE = Table<BADGEDATA, &BADGEDATA::BadgeID>;

}  // namespace TBL
