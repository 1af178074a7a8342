#include <benchmark/benchmark.h>

#include "protocol/battle_character_generated.h"
#include "protocol/packet.h"

// Compares two ways to verify and read a battle event: with the FlatBuffers library alone, and with the class Packet.
// Packet does more work: it also copies the event, since the receive buffer may be overwritten before the event is
// handled.
namespace {

using Event = NetworkVeltrane::S2C_Battle_Zone_Skill_ApplyCell_List;

NetworkVeltrane::Packet ReceivedEvent() {
  const auto packet = NetworkVeltrane::Build<Event>(12.5f, 7, std::vector<int>(15, 3));
  if (packet.Body().size() != 96) std::abort();  // results for events of other sizes would not be comparable
  return packet;
}

float Read(const Event& event) {
  float sum = event.PlayTime() + event.CharID();
  for (int cell : event.ApplyCellList()) sum += cell;
  return sum;
}

void BareLibrary(benchmark::State& state) {
  const auto packet = ReceivedEvent();
  for (auto _ : state) {
    flatbuffers::Verifier verifier(packet.Body().data(), packet.Body().size());
    if (!verifier.VerifyBuffer<Event>()) std::abort();
    benchmark::DoNotOptimize(Read(*flatbuffers::GetRoot<Event>(packet.Body().data())));
  }
}
BENCHMARK(BareLibrary);

void ThroughPacket(benchmark::State& state) {
  const auto received = ReceivedEvent();
  for (auto _ : state) {
    benchmark::DoNotOptimize(Read(*NetworkVeltrane::Packet(received.Id(), received.Body()).Read<Event>()));
  }
}
BENCHMARK(ThroughPacket);

}  // namespace
