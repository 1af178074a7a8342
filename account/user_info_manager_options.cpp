// The options as the device keeps them. The server knows some of the notification switches as well.
#include "account/account_requests.h"
#include "account/user_info_manager.h"
#include "app/app_init.h"
#include "app/veltrane_app.h"
#include "core/device_config_manager.h"
#include "core/sound_manager.h"

namespace {

struct NumberOption {
  const char* key;
  int GameOptionInfo::* value;
};
struct Switch {
  const char* key;
  bool GameOptionInfo::* value;
  bool usual = false;
  PushType push{};  // the server's name for the switch; None if it doesn't know it
};

constexpr NumberOption FrameRate{"FPS", &GameOptionInfo::Game_FixedFrame};
constexpr NumberOption EffectVolume{"EFFECTSOUNDVOL", &GameOptionInfo::Game_EffectSoundVolume};
constexpr NumberOption MusicVolume{"BGMSOUNDVOL", &GameOptionInfo::Game_BGMSoundVolume};
constexpr Switch Switches[] = {
    {"SCREENSHAKE", &GameOptionInfo::Game_ScreenShake, true},
    {"SHOWFPS", &GameOptionInfo::Game_ShowFPS},
    {"SHOWSSREFFECT", &GameOptionInfo::Game_ShowSSREffect},
    {"ALLPUSH", &GameOptionInfo::Push_All},
    {"EVENTPUSH", &GameOptionInfo::Push_Event, false, PushType::Event},
    {"NIGHTPUSH", &GameOptionInfo::Push_Night, false, PushType::Night},
    {"GAMEPUSH", &GameOptionInfo::Push_Game},
    {"CARDPACKUNLOCKPUSH", &GameOptionInfo::Push_CardPackUnLock, true, PushType::CardPack},
    {"SEASONPUSH", &GameOptionInfo::Push_Season, false, PushType::Season},
    {"DAILYGIFTPUSH", &GameOptionInfo::Push_DailyGift, false, PushType::DailyReward},
};

}  // namespace

void UserInfoManager::InitializeClientGameOption() {
  const DeviceConfigManager& device = DeviceConfigManager::Instance();
  GameOptionInfo& options = UserGameOptionInfo;
  options.Game_FixedFrame = device.GetInt(FrameRate.key, 60);
  options.Game_EffectSoundVolume = std::clamp(device.GetInt(EffectVolume.key, 50), 0, 100);
  options.Game_BGMSoundVolume = std::clamp(device.GetInt(MusicVolume.key, 50), 0, 100);
  for (const Switch& option : Switches) options.*option.value = device.GetInt(option.key, option.usual) == 1;

  VeltraneApp::Instance().SetFrameRate(options.Game_FixedFrame);
  AppInit::ShowFrameLog = options.Game_ShowFPS;
  Sounds().SetEffectSoundVolume(options.Game_EffectSoundVolume);
  Sounds().SetBGMSoundVolume(options.Game_BGMSoundVolume);
}

void UserInfoManager::SaveUserGameOptionInfo(const GameOptionInfo& TempGameOptionInfo, bool SendToServer) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const GameOptionInfo before = std::exchange(UserGameOptionInfo, TempGameOptionInfo);
  for (const NumberOption& option : {FrameRate, EffectVolume, MusicVolume})
    if (const int now = TempGameOptionInfo.*option.value; now != before.*option.value) device.SetInt(option.key, now);
  List<PushOptionInfo> changes;
  for (const Switch& option : Switches) {
    const bool now = TempGameOptionInfo.*option.value;
    if (now == before.*option.value) continue;
    device.SetInt(option.key, now);
    if (option.push != PushType::None) changes.emplace_back(option.push, now);
  }
  if (SendToServer) NetworkVeltrane::SendUserPushOptionInfo(changes);
}

void UserInfoManager::SavePushOption() {
  for (const Switch& option : Switches)
    if (option.push != PushType::None)
      DeviceConfigManager::Instance().SetInt(option.key, UserGameOptionInfo.*option.value);
}
