// What a server may send: any bytes, cut into packets, queued, checked, and handled by the game's own handlers, while a
// player stands in the lobby, or with BATTLE=1 in a battle.
#include "account/user_info_manager.h"
#include "app/scene_change_manager.h"
#include "app/veltrane_app.h"
#include "core/sound_manager.h"
#include "core/system_def.h"
#include "engine/device.h"
#include "engine/scenes.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "net/receive_queue.h"
#include "net/session_manager.h"
#include "protocol/login_generated.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/content.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;

// These open connections, to addresses that nobody should hear from.
static bool LeadsElsewhere(const Packet& packet) {
  const auto login = packet.Read<S2C_Login>();
  return (login && !login->SServerIP().empty()) || packet.Id() == PacketId<S2C_ReLogin>;
}

static void OpenLobby() {
  SceneChangeManager::Reset();
  UserInfoManager::Reset();
  User().Init();
  User().InitializeCardData();
  User().InitializeAvatarData();
  SceneChangeManager::Direct_LoadScene(SceneChangeManager::SceneName_Lobby, SceneState::None);
  engine::RunFrame(0.1f);
  UI().currentUI = CurrentUIType::Lobby;
  UI().OnLobbyLoadComplete();
}

static const bool in_battle = std::getenv("BATTLE") != nullptr;

static bool IsOpen() {
  if (in_battle) return BattleManager::Current() && !SceneChangeManager::Instance().IsLoading();
  return !SceneChangeManager::Instance().IsLoading() && UI().currentUI == CurrentUIType::Lobby;
}

static void Open() {
  OpenLobby();
  if (in_battle) tests::EnterBattle(::BattleZoneType::PVP_Matching);
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  static const tests::Folder device;
  engine::Device::data_folder = device.At("data");
  static const tests::PackedContent content;
  if (!VeltraneApp::Instance().TableLoad().empty()) std::abort();
  Network().InitOnce();
  SessionManager::Instance().Init();
  UI().InitManager();
  UI().LoadingUI_Init();
  Sounds().InitSoundManager();
  SystemDef::monoCoroutineExcute = &UI();
  Open();
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  FrameReader reader;
  ReceiveQueue queue;
  for (std::span stream(data, size); !stream.empty();) {
    const auto part = stream.first(std::min<std::size_t>(stream.size(), 100));
    stream = stream.subspan(part.size());
    std::ranges::copy(part, reader.Free().begin());
    reader.Received(part.size());
    try {
      queue.TakeFrom(reader);
    } catch (const std::exception&) {
      break;  // and the connection ends
    }
  }
  while (const auto packet = queue.Next())
    if (!LeadsElsewhere(*packet)) engine::Guarded([&] { PacketHandler::Instance().DoAction(*packet); });
  for (int i = 0; i < 3; ++i) engine::RunFrame(0.4f);
  Popups().RemovePopupAll();
  Popups().Init_PopupManager();  // without the notices that it has shown
  if (!IsOpen()) Open();
  return 0;
}
