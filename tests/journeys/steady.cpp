#include "tests/journeys/steady.h"

#include <unistd.h>

#include "engine/device.h"
#include "engine/main_thread.h"
#include "engine/phases.h"
#include "engine/random.h"
#include "tests/date.h"
#include "tests/loopback.h"

namespace tests {

Steady::Steady(int orders, std::function<void()> others) : orders_(Loopback::Connect(orders)) {
  engine::Random::Seed(1);
  engine::Device::SetUnixTime(Date);
  engine::MainThread::wait_for_network = [this, others = std::move(others)] {
    do {
      others();
      Loopback::Write(orders_, "advance 0\n");
      Loopback::Read(orders_, "\n");
    } while (engine::RunSockets(0));  // until nothing more comes, because long messages come in several parts
    constexpr int Minute = 60'000;
    while (engine::TransfersOpen() && !downloads_stall) engine::RunTransfers(Minute);
  };
}

Steady::~Steady() {
  engine::MainThread::wait_for_network = nullptr;
  close(orders_);
}

}  // namespace tests
