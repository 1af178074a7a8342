#include "core/singleton.h"
#include "core/singleton_mono.h"
#include "tests/support.h"

namespace Managers {
struct Plain : Singleton<Plain> {
  int restarts = 0;
  void Restart() {
    Reset();
    ++restarts;  // this object still exists, since Reset frees it only at the end of the frame
  }
};
struct InScene : CSingletonMono<InScene> {};
}  // namespace Managers
COMPONENT(Managers::InScene, Component) {}
using Managers::InScene, Managers::Plain;

TEST(Singleton, AnInstanceCanResetItselfAndFinishItsFunction) {
  const Ref<Plain> old = &Plain::Instance();
  old->Restart();
  EXPECT_FALSE(old);  // Reset empties each Ref to the object, though the object itself exists until the frame ends
  EXPECT_EQ(Plain::Instance().restarts, 0);
  Plain::Reset();
}

TEST(Singleton, AManagerIsFoundInTheSceneOrCreated) {
  {
    tests::Scene scene(R"({"name": "any", "components": {"Managers::InScene": {}}})");
    EXPECT_EQ(&InScene::Instance().object(), &*scene);
  }
  EXPECT_FALSE(InScene::IsInstancing());
  const Ref<InScene> made = &InScene::Instance();
  EXPECT_EQ(made->object().name, "Managers.InScene");
  InScene::Reset();
  EXPECT_FALSE(made);
  EXPECT_FALSE(InScene::IsInstancing());
  InScene::Instance();
  EXPECT_TRUE(InScene::IsInstancing());
  InScene::Reset();
}
