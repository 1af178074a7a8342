#include "tests/journeys/reproducible_run.h"

#include <unistd.h>

#include "engine/device.h"
#include "engine/main_thread.h"
#include "engine/phases.h"
#include "engine/random.h"
#include "tests/date.h"
#include "tests/loopback_server.h"

namespace tests {

ReproducibleRun::ReproducibleRun(int control_port, std::function<void()> wait_for_other_programs)
    : control_connection_(LoopbackServer::Connect(control_port)) {
  engine::Random::Seed(1);
  engine::Device::SetUnixTime(StartTime);
  engine::MainThread::wait_for_network = [this, wait_for_other_programs = std::move(wait_for_other_programs)] {
    do {
      wait_for_other_programs();
      // This order advances the server's clock by 0 seconds, so it changes nothing. When its answer arrives, the server
      // has handled all earlier requests.
      LoopbackServer::Write(control_connection_, "advance 0\n");
      LoopbackServer::Read(control_connection_, "\n");
    } while (engine::RunSockets(0));  // repeats this while data arrives, since a long message comes in parts
    constexpr int Minute = 60'000;  // milliseconds
    while (engine::HasRunningTransfers() && !downloads_stall) engine::RunTransfers(Minute);
  };
}

ReproducibleRun::~ReproducibleRun() {
  engine::MainThread::wait_for_network = nullptr;
  close(control_connection_);
}

}  // namespace tests
