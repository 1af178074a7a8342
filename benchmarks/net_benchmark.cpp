#include <benchmark/benchmark.h>

#include "net/packet_handler.h"
#include "net/receive_queue.h"
#include "protocol/battle_character_generated.h"

// Takes received packets from the socket's bytes to their handler: they are cut out of the stream, queued, verified and
// read. They are typical events of a battle, as many as fit into the receive buffer.
namespace {

using namespace NetworkVeltrane;

std::int64_t moved;
void OnMove(const S2C_Battle_Zone_Character_Move& move) { moved += move.MoveIndex(); }

void FromBytesToHandler(benchmark::State& state) {
  const std::vector<std::uint8_t> frame = Frame(Build<S2C_Battle_Zone_Character_Move>(12.5f, 7, 1, 3));
  const size_t count = FrameReader::BuffSize / frame.size();
  std::vector<std::uint8_t> stream;
  for (size_t i = 0; i < count; ++i) stream.insert(stream.end(), frame.begin(), frame.end());

  PacketHandler handlers;
  handlers.AddAction(OnMove);
  FrameReader reader;
  ReceiveQueue queue;
  moved = 0;
  for (auto _ : state) {
    std::ranges::copy(stream, reader.FreeSpace().begin());
    reader.Received(stream.size());
    queue.TakeFrom(reader);
    while (const auto packet = queue.Next())
      if (handlers.DoAction(*packet) && handlers.IsRequiredPacket(packet->Id())) break;
  }
  const auto packets = state.iterations() * static_cast<std::int64_t>(count);
  if (moved != packets) state.SkipWithError("packets were lost");
  state.SetItemsProcessed(packets);
}
BENCHMARK(FromBytesToHandler);

}  // namespace
