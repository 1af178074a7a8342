// The options, which are stored on the device. The server also stores some of the notification switches.
#include "account/account_requests.h"
#include "account/user_info_manager.h"
#include "app/app_init.h"
#include "app/veltrane_app.h"
#include "core/device_config_manager.h"
#include "core/sound_manager.h"
#include "net/session_manager.h"

namespace {

struct NumberOption {
  const char* key;
  int GameOptionInfo::* value;
};
struct Switch {
  const char* key;
  bool GameOptionInfo::* value;
  bool on_by_default = false;
  PushType push{};  // identifies the switch in messages; None if the server does not store the switch
};

// While the server has not confirmed the latest change of the notification switches, the device has a setting with this
// key. Its value is the UserUID of the player who made the change.
constexpr const char* UnconfirmedSwitchesKey = "UNSENTPUSH";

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
  for (const Switch& option : Switches) options.*option.value = device.GetInt(option.key, option.on_by_default) == 1;

  VeltraneApp::Instance().SetFrameRate(options.Game_FixedFrame);
  AppInit::ShowFrameLog = options.Game_ShowFPS;
  Sounds().SetEffectSoundVolume(options.Game_EffectSoundVolume);
  Sounds().SetBGMSoundVolume(options.Game_BGMSoundVolume);
}

void UserInfoManager::SaveUserGameOptionInfo(const GameOptionInfo& options, bool send_to_server) {
  DeviceConfigManager& device = DeviceConfigManager::Instance();
  const GameOptionInfo previous = std::exchange(UserGameOptionInfo, options);
  for (const NumberOption& option : {FrameRate, EffectVolume, MusicVolume})
    if (const int value = options.*option.value; value != previous.*option.value) device.SetInt(option.key, value);
  List<PushOptionInfo> changes;
  for (const Switch& option : Switches) {
    const bool on = options.*option.value;
    if (on == previous.*option.value) continue;
    device.SetInt(option.key, on);
    if (option.push != PushType::None) changes.emplace_back(option.push, on);
  }
  if (send_to_server && !changes.empty()) SendPushOptions(changes);
}

void UserInfoManager::SendPushOptions(const List<PushOptionInfo>& switches) {
  DeviceConfigManager::Instance().SetString(UnconfirmedSwitchesKey, UserUID);
  NetworkVeltrane::SendUserPushOptionInfo(switches);
  StartRoutine(DeleteSwitchesKeyWhenConfirmed());
}

Routine UserInfoManager::DeleteSwitchesKeyWhenConfirmed() {
  co_await NetworkVeltrane::SessionManager::Instance().WaitUntilConfirmed();
  DeviceConfigManager::Instance().DeleteKey(UnconfirmedSwitchesKey);
}

bool UserInfoManager::SendUnsentPushOptions() {
  const std::string owner = DeviceConfigManager::Instance().GetString(UnconfirmedSwitchesKey, "");
  if (owner.empty()) return false;  // the server has all changes
  if (owner != UserUID) {
    // Another player of this device made the unconfirmed change. It must not affect this player's account.
    DeviceConfigManager::Instance().DeleteKey(UnconfirmedSwitchesKey);
    return false;
  }
  List<PushOptionInfo> switches;
  for (const Switch& option : Switches)
    if (option.push != PushType::None) switches.emplace_back(option.push, UserGameOptionInfo.*option.value);
  SendPushOptions(switches);
  return true;
}

void UserInfoManager::SavePushOption() {
  for (const Switch& option : Switches)
    if (option.push != PushType::None)
      DeviceConfigManager::Instance().SetInt(option.key, UserGameOptionInfo.*option.value);
}
