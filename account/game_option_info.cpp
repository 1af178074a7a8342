#include "account/game_option_info.h"

void GameOptionInfo::SetServerPushOption(PushType type, bool on) {
  switch (type) {
    case PushType::Event: Push_Event = on; break;
    case PushType::Night: Push_Night = on; break;
    case PushType::Season: Push_Season = on; break;
    case PushType::CardPack: Push_CardPackUnLock = on; break;
    case PushType::DailyReward: Push_DailyGift = on; break;
    default: break;
  }
}

void GameOptionInfo::UpdateGroupSwitches() {
  Push_All = Push_Event && Push_Night && Push_Season;
  Push_Game = Push_CardPackUnLock && Push_DailyGift;
}
