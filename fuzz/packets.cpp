// What a server may send: any bytes, cut into packets, queued, checked, and handled by the game's own handlers.
#include "engine/device.h"
#include "net/network_manager.h"
#include "net/packet_handler.h"
#include "net/receive_queue.h"
#include "net/session_manager.h"
#include "protocol/login_generated.h"
#include "tests/content.h"
#include "ui/popup_manager.h"
#include "ui/ui_manager.h"

using namespace NetworkVeltrane;

// These open connections, to addresses that nobody should hear from.
static bool LeadsElsewhere(const Packet& packet) {
  const auto login = packet.Read<S2C_Login>();
  return (login && !login->SServerIP().empty()) || packet.Id() == PacketId<S2C_ReLogin>;
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  static const tests::Folder device;
  engine::Device::data_folder = device.At("data");
  NetworkManager::Instance().InitOnce();
  SessionManager::Instance().Init();
  UIManager& ui = UIManager::Instance();
  ui.InitManager();
  ui.NowUICanvas = ui.UnderCanvas;
  engine::RunFrame(0);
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
  engine::RunFrame(0.1f);
  PopupManager::Instance().RemovePopupAll();
  PopupManager::Instance().Init_PopupManager();  // without the notices that it has shown
  return 0;
}
