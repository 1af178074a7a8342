#include "account/game_option_info.h"

void GameOptionInfo::SetServerPushOption(PushType TempType, bool Check) {
  switch (TempType) {
    case PushType::Event: Push_Event = Check; break;
    case PushType::Night: Push_Night = Check; break;
    case PushType::Season: Push_Season = Check; break;
    case PushType::CardPack: Push_CardPackUnLock = Check; break;
    case PushType::DailyReward: Push_DailyGift = Check; break;
    default: break;
  }
}

void GameOptionInfo::MatchGroups() {
  Push_All = Push_Event && Push_Night && Push_Season;
  Push_Game = Push_CardPackUnLock && Push_DailyGift;
}
