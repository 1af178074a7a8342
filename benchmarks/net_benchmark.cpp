#include <benchmark/benchmark.h>

#include "net/packet_handler.h"
#include "net/receive_queue.h"
#include "protocol/battle_character_generated.h"

// Measures how long the client takes to split received bytes into packets and to call the handlers of these packets.
// The receive buffer is full of copies of a typical battle event: the movement of a unit.
namespace {

using namespace NetworkVeltrane;

std::int64_t handled_count;
void OnMove(const S2C_Battle_Zone_Character_Move&) { ++handled_count; }

void FromBytesToHandler(benchmark::State& state) {
  const std::vector<std::uint8_t> frame = Frame(Build<S2C_Battle_Zone_Character_Move>(12.5f, 7, 1, 3));
  const size_t count = FrameReader::BuffSize / frame.size();
  std::vector<std::uint8_t> stream;
  for (size_t i = 0; i < count; ++i) stream.insert(stream.end(), frame.begin(), frame.end());

  PacketHandler handlers;
  handlers.AddAction(OnMove);
  FrameReader reader;
  ReceiveQueue queue;
  handled_count = 0;
  for (auto _ : state) {
    std::ranges::copy(stream, reader.PrepareSpace().begin());
    reader.Received(stream.size());
    queue.TakeFrom(reader);
    while (const auto packet = queue.Next()) {  // the same loop as in NetworkManager::OnFrame, but without a time limit
      handlers.DoAction(*packet);
      // After a required packet, the client waits for the next frame. This benchmark sends no required packets.
      if (handlers.IsRequiredPacket(packet->Id())) break;
    }
  }
  const auto packet_count = state.iterations() * static_cast<std::int64_t>(count);
  if (handled_count != packet_count) state.SkipWithError("packets were lost");
  state.SetItemsProcessed(packet_count);
}
BENCHMARK(FromBytesToHandler);

}  // namespace
