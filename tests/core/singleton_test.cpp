#include "core/singleton.h"
#include "core/coroutine_ex.h"
#include "core/singleton_mono.h"
#include "core/system_def.h"
#include "tests/support.h"

namespace Managers {
struct Plain : Singleton<Plain> {
  int restarts = 0;
  void Restart() {
    Reset();
    ++restarts;  // allowed, since Reset does not free this object at once
  }
};
struct InScene : CSingletonMono<InScene> {};
}  // namespace Managers
COMPONENT(Managers::InScene, Component) {}
using Managers::InScene, Managers::Plain;

TEST(Singleton, AfterAResetTheOldInstanceExistsUntilItsCodeHasFinished) {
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

TEST(CoroutineEx, CallbacksEndWithTheirHost) {
  int calls = 0;
  const Ref<Component> previous_host = std::exchange(SystemDef::monoCoroutineExcute, nullptr);
  tests::Scene scene(R"({"name": "host", "components": {"Managers::InScene": {}}})");
  const Action<> count{&*scene, [&] { ++calls; }};
  EXPECT_FALSE(CoroutineEx::StartWaitThenCallback(0.1f, count));  // there is no host yet
  SystemDef::monoCoroutineExcute = scene->Get<InScene>();
  CoroutineEx::StartWaitThenCallback(0.15f, count);
  CoroutineEx::StartNextUpdateCallback(count);
  tests::Frames(1);
  EXPECT_EQ(calls, 1);
  tests::Frames(1);
  EXPECT_EQ(calls, 2);
  CoroutineEx::StartNextUpdateCallback(count);
  SystemDef::monoCoroutineExcute->StopRoutines();
  tests::Frames(2);
  EXPECT_EQ(calls, 2);
  SystemDef::monoCoroutineExcute = previous_host;
}

TEST(SystemDef, SizesAndServerTimesAreConverted) {
  EXPECT_EQ(SystemDef::ToMbStr(1'572'864, 2), "1.5mb");
  EXPECT_EQ(SystemDef::ToMbStr(1'572'864, 0), "1mb");
  EXPECT_EQ(SystemDef::ToMbStr(524'288, 1), "0.5mb");

  // ConvertFromUnixTimestamp returns times in the time zone UTC+9.
  EXPECT_EQ(SystemDef::ConvertFromUnixTimestamp(0).ToString("yyyy-MM-dd hh:mm:ss"), "1970-01-01 09:00:00");
  const DateTime leap = SystemDef::ConvertFromUnixTimestamp(1'709'175'600.9);  // 2024-02-29 03:00 UTC
  EXPECT_EQ(leap.ToString("dd-MM-yyyy HH"), "29-02-2024 12");
  EXPECT_EQ(SystemDef::ConvertToUnixTimestamp(leap), 1'709'175'600);
}

TEST(YieldInstructionCache, TheCountIsOverAtEvery101stCall) {
  int true_count = 0;
  for (int i = 0; i < 202; ++i) true_count += YieldInstructionCache::IsYieldCountOver();
  EXPECT_EQ(true_count, 2);
}
