#pragma once
#include "account/card_pack_info.h"
#include "account/user_info_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "core/string_util.h"
#include "core/system_def.h"
#include "core/tween.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/scenes.h"
#include "lobby/panel_holder.h"
#include "tests/content.h"
#include "tests/net/network_fixture.h"

namespace tests {

// The fixture of tests that use the lobby. SetUp gives the player a name, gold, jewels and trophies. Scenes and tables
// are loaded from the content that the build has packed for the game.
struct Lobby : NetworkTest {
  static constexpr std::int64_t Now = 1'790'000'000;  // the server's time when a test starts, in Unix seconds

  void SetUp() override {
    engine::Device::SetScreen({1080, 2340});
    VeltraneApp::Instance().UseLanguageType = SystemLanguage::Korean;
    ASSERT_EQ(VeltraneApp::Instance().TableLoad(), "");
    VeltraneApp::Instance().InitializeGameConstantData();
    NetworkTest::SetUp();
    Sounds().InitSoundManager();
    SystemDef::monoCoroutineExcute = &UI();
    Network().UpdateNowServerTime(Now);
    User().Init();
    User().UserName = "필경사";
    User().AccountUID = 77;
    User().m_iGold = 12345;
    User().m_iJewel = 1200;
    User().m_iChargedJewel = 80;
    User().m_iTrophy = 742;
    User().m_iClass = UserInfoManager::GetClass(742);
    User().m_level = 1;
    User().CurAvatarID = 8000100;
    for (const TutorialID completed :
        {TutorialID::MazeUIComplete, TutorialID::CoopUIComplete, TutorialID::EventModeUIComplete})
      User().tutorialStep |= static_cast<int>(completed);
  }

  // Opens the lobby, and waits until its pager has stopped moving.
  void Open() {
    SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Lobby, SceneState::None);
    RunFrames(3, 0.02f);
    UI().OnLobbyLoadComplete();
    RunFrames(60, 0.02f);
  }

  static PanelHolder& lobby() { return *UI().LobbyUIPanelHolder; }
  static SceneObject& Part(const std::string& path) {
    const Ref found = lobby().object().Find(path);
    return found ? *found : throw std::runtime_error("the lobby has no " + path);
  }
  static SceneObject& HomePart(const std::string& path) { return Part("Pager/Pages/Home/" + path); }
  static void Tap(const SceneObject& widget) {
    engine::Input::Tap(widget);
    RunFrames(2, 0.02f);
  }

  static void ShowPage(int page) { lobby().OnClick(page, /*skips_motion=*/true); }

  // Adds a card pack to the next slot. All times are in Unix seconds. `unlock_start` and `unlock_end` are 0 if the
  // unlocking has not begun. If `reservation_time` is not 0, the pack is reserved as the next one to be unlocked.
  static void AddPack(
      int id, std::int64_t unlock_start = 0, std::int64_t unlock_end = 0, std::int64_t reservation_time = 0) {
    const auto pack = std::make_shared<CardPackInfo>();
    pack->SlotId = static_cast<int>(User().CardPackInfoList.size());
    pack->Id = id;
    pack->Class = 1;
    pack->openTime(unlock_start);
    pack->waitTime(unlock_end);
    pack->reserveTime(reservation_time);
    User().CardPackInfoList.push_back(pack);
  }

 private:
  PackedContent content_;
};

}  // namespace tests
