#include "tables/avatar_tables.h"

#include "tables/table_fields.h"

TABLE(AVATARINFODATA, AVTCardID, OnOff, AVTCardName, AVTLobbyPrefab, AVTpagePrefab, AVTInfoPrefab, AVTIngamePrefab,
    AVTPlatformPrefab, AVTCutScenePrefab, AVTCutScenePopUpPrefab, AVTCardImageB, AVTCardImageC, AVTCardImageD,
    AVTCardImageE, AVTCardRating, AVTInfoRating, AVTCardObtain, AVTCardStory, AVTAnimationIDList)
TABLE(AVATARCARDRATINGFRAMEDATA, AVTCardID, AVTCardRatingFrame, AVTCardRatingBG, AVTSmallCardRatingFrame,
    AVTSmallCardRatingBG, AVTImageBG)
TABLE(AVATAR_ANIMATIONDATA, AVTAnimationID, AVTAnimationPath, AVTAnimationTrigger, AVTBagAnimation, AVTAnimationName)
TABLE(EMOTICONDATA, EmoID, OnOff, ReleaseDay, PrefabPath, ImagePath)
TABLE(BADGEDATA, BadgeID, BadgeDisplayOption, BadgeSortNumber, BadgeIconPath, BadgeText)
