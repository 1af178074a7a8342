#pragma once
#include "tables/table.h"

enum class E_BADGEDISPLAYOPTION { YEAR = 1, SEASONRANKING, INFINITYRANKING };

namespace TBL {

struct AVATARINFODATA {
  int AVTCardID = 0;
  int OnOff = 0;  // 1: players can own it
  std::string AVTCardName, AVTLobbyPrefab, AVTpagePrefab, AVTInfoPrefab, AVTIngamePrefab, AVTPlatformPrefab;
  std::string AVTCutScenePrefab, AVTCutScenePopUpPrefab, AVTCardImageB, AVTCardImageC, AVTCardImageD;
  std::string AVTCardImageE;
  int AVTCardRating = 0;  // AVATARCARDRATINGFRAMEDATA
  std::string AVTInfoRating;
  List<std::string> AVTCardObtain;  // text keys
  std::string AVTCardStory;
  List<int> AVTAnimationIDList;  // AVATAR_ANIMATIONDATA
};

struct AVATARCARDRATINGFRAMEDATA {
  int AVTCardID = 0;  // the rating
  std::string AVTCardRatingFrame, AVTCardRatingBG, AVTSmallCardRatingFrame, AVTSmallCardRatingBG, AVTImageBG;
};

struct AVATAR_ANIMATIONDATA {
  int AVTAnimationID = 0;
  std::string AVTAnimationPath, AVTAnimationTrigger;
  bool AVTBagAnimation = false;  // the bag is shown meanwhile
  std::string AVTAnimationName;
};

struct EMOTICONDATA {
  int EmoID = 0;
  int OnOff = 0;  // 1: players can own it; the first six rows are the first six in use
  int ReleaseDay = 0;
  std::string PrefabPath;  // a template name
  std::string ImagePath;
};

struct BADGEDATA {
  int BadgeID = 0;
  E_BADGEDISPLAYOPTION BadgeDisplayOption{};
  int BadgeSortNumber = 0;
  std::string BadgeIconPath, BadgeText;
};

constexpr int PlainAvatar = 8000100;  // of whoever has chosen none

using AVATARINFODATA_TABLE = Table<AVATARINFODATA, &AVATARINFODATA::AVTCardID>;
using AVATARCARDRATINGFRAMEDATA_TABLE = Table<AVATARCARDRATINGFRAMEDATA, &AVATARCARDRATINGFRAMEDATA::AVTCardID>;
using AVATAR_ANIMATIONDATA_TABLE = Table<AVATAR_ANIMATIONDATA, &AVATAR_ANIMATIONDATA::AVTAnimationID>;
using EMOTICONDATA_TABLE = Table<EMOTICONDATA, &EMOTICONDATA::EmoID>;
using BADGEDATA_TABLE = Table<BADGEDATA, &BADGEDATA::BadgeID>;

}  // namespace TBL
