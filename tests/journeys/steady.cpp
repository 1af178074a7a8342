#include "tests/journeys/steady.h"

#include <unistd.h>

#include "engine/answers.h"
#include "engine/device.h"
#include "engine/phases.h"
#include "engine/random.h"
#include "tests/date.h"
#include "tests/loopback.h"

namespace tests {

Steady::Steady(int orders, std::function<void()> others) : orders_(Loopback::Connect(orders)) {
  engine::Random::Seed(1);
  engine::Device::SetUnixTime(Date);
  engine::Answers::await_all = [orders = orders_, others = std::move(others)] {
    engine::RunSockets(0);  // sends messages that are still queued
    others();
    Loopback::Write(orders, "advance 0\n");
    Loopback::Read(orders, "\n");
    while (engine::TransfersOpen()) engine::RunTransfers(100);
  };
}

Steady::~Steady() {
  engine::Answers::await_all = nullptr;
  close(orders_);
}

}  // namespace tests
