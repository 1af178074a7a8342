#include "tests/support.h"

#include "core/singleton.h"
#include "engine/input.h"
#include "engine/motion.h"
#include "engine/scenes.h"
#include "engine/services_stand_ins.h"
#include "tables/any_table.h"
#include "ui/page_ui.h"

namespace tests {

struct ExpectedFault {
  std::string text_part;
  bool has_occurred = false;
};
static std::vector<ExpectedFault> expected_faults;
static std::vector<std::string> unexpected_faults;

void ExpectFault(const std::string& part) { expected_faults.push_back({part}); }

void RecordFault(const std::string& fault) {
  const auto expected = std::ranges::find_if(
      expected_faults, [&](const ExpectedFault& candidate) { return fault.find(candidate.text_part) != fault.npos; });
  if (expected == expected_faults.end())
    unexpected_faults.push_back(fault);
  else
    expected->has_occurred = true;
}

void CheckFaults() {
  for (const std::string& fault : std::exchange(unexpected_faults, {}))
    ADD_FAILURE() << "the engine reported an error: " << fault;
  for (const ExpectedFault& expected : std::exchange(expected_faults, {}))
    if (!expected.has_occurred) ADD_FAILURE() << "an expected error was not reported: " << expected.text_part;
}

void ResetProgram() {
  engine::Scenes::Load("scene_empty");
  for (SceneObject* object : std::vector(SceneObject::Root().children()))
    if (object != &engine::Scenes::Active()) object->Destroy();
  Motion::KillAll();
  PageUI::pageStack.clear();
  Singletons::ResetAll();
  for (const AnyTable& table : AnyTable::All()) table.clear();
  engine::StandIns::Reset();
  // Waits, so that the last press of this test and the first press of the next one don't count as a double press.
  RunFrames(2, engine::Input::DoublePress);
}

}  // namespace tests
