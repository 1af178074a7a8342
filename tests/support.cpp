#include "tests/support.h"

#include "core/singleton.h"
#include "engine/input.h"
#include "engine/motion.h"
#include "engine/scenes.h"
#include "engine/services_stand_ins.h"
#include "tables/any_table.h"
#include "ui/page_ui.h"

namespace tests {

struct Expected {
  std::string part;
  bool came = false;
};
static std::vector<Expected> expected;
static std::vector<std::string> faults;

void ExpectFault(const std::string& part) { expected.push_back({part}); }

void ReportFault(const std::string& fault) {
  for (Expected& one : expected)
    if (fault.find(one.part) != fault.npos) return void(one.came = true);
  faults.push_back(fault);
}

void CheckFaults() {
  for (const std::string& fault : std::exchange(faults, {})) ADD_FAILURE() << "the engine caught: " << fault;
  for (const Expected& one : std::exchange(expected, {}))
    if (!one.came) ADD_FAILURE() << "no fault came: " << one.part;
}

void EndGame() {
  engine::Scenes::Load("scene_empty");
  for (SceneObject* kept : std::vector(SceneObject::Root().children()))
    if (kept != &engine::Scenes::Active()) kept->Destroy();
  Motion::KillAll();
  PageUI::pageStack.clear();
  Singletons::ResetAll();
  for (const AnyTable& table : AnyTable::All()) table.clear();
  engine::StandIns::Reset();
  Frames(2, engine::Input::DoublePress);  // so that the next test's first press is no double press
}

}  // namespace tests
