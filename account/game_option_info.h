#pragma once
#include "protocol/enums.h"

// The player's options. UserInfoManager::Init replaces the values below by those that are stored on the device.
struct GameOptionInfo {
  int Game_FixedFrame = 0;  // frames per second; 0 before Init
  bool Game_ScreenShake = true, Game_ShowFPS = false;
  int Game_EffectSoundVolume = 80, Game_BGMSoundVolume = 60;  // 0 ... 100
  bool Game_ShowSSREffect = false;
  bool Push_All = false, Push_Event = false, Push_Night = false;
  bool Push_Game = false, Push_CardPackUnLock = false, Push_Season = false, Push_DailyGift = false;

  void Initialize() { *this = {}; }
  bool IsDifferentInfo(const GameOptionInfo& other) const { return *this != other; }
  void SetServerPushOption(PushType type, bool on);
  // Updates Push_All and Push_Game. Push_All is on if Push_Event, Push_Night and Push_Season are on. Push_Game is on if
  // Push_CardPackUnLock and Push_DailyGift are on.
  void UpdateGroupSwitches();
  friend bool operator==(const GameOptionInfo&, const GameOptionInfo&) = default;
};

// A notification switch and its state, as they are sent to the server.
struct PushOptionInfo {
  PushType m_ePushType{};
  bool m_bCheck = false;

  void ResetData() { *this = {}; }
};
