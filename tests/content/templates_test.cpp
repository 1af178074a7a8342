// Opens and closes each template in PREFAB_CONST_DATA, and checks that no objects are left behind.
#include "core/json_wrapper.h"
#include "core/prefab_const_data.h"
#include "engine/assets.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/journeys/touchable_widgets.h"
#include "tests/lobby/lobby_fixture.h"
#include "ui/ui_button_sound.h"

namespace {

// Returns the number of objects in the tree, including `object` itself.
int CountObjects(const SceneObject& object) {
  int count = 1;
  for (const SceneObject* child : object.children()) count += CountObjects(*child);
  return count;
}

// Expects a UIButtonSound on each Button and Toggle, even on silent ones: a UIButtonSound without a sound shows that
// the silence is intended.
void ExpectButtonSounds(const SceneObject& object) {
  const auto expect = [](const Component& widget) {
    EXPECT_TRUE(widget.object().Get<UIButtonSound>()) << tests::PathOf(widget.object()) << " is silent by accident";
  };
  object.EachInChildren<Button>(expect);
  object.EachInChildren<Toggle>(expect);
}

// Opens and closes the template twice. Unless `uses_pool` is set, the second time must leave no further objects.
void OpenTwice(const std::string& name, bool uses_pool) {
  SCOPED_TRACE(name);
  int previous_count = 0;
  for (const bool is_second_time : {false, true}) {
    const Ref<SceneObject> parent = &SceneObject::Root().AddChild("parent");
    parent->Add<Canvas>();
    const Ref<SceneObject> made = PrefabConstData::GetInstancePrefab(name);
    ASSERT_TRUE(made);
    made->SetParent(*parent);
    made->SetActive(true);
    if (!is_second_time) ExpectButtonSounds(*made);
    tests::RunFrames(3);
    if (made) made->Destroy();
    if (parent) parent->Destroy();
    tests::RunFrames(1);
    const int count = CountObjects(SceneObject::Root());
    // The first time is not checked, since it may create managers, which stay. Templates that use a pool are not
    // checked either, since the pool keeps objects for later use.
    if (is_second_time && !uses_pool) EXPECT_LE(count, previous_count);
    previous_count = count;
  }
}

struct Templates : tests::Lobby, testing::WithParamInterface<Vector2> {};

TEST_P(Templates, OpenAndCloseWithoutLeftoverObjects) {
  engine::Device::SetScreen(GetParam());
  const auto names = JsonWrapper::FromJson<StringMap<std::string>>(
      engine::FindAsset("PREFAB_CONST_DATA", engine::AssetKind::Text)->bytes);
  ASSERT_FALSE(names.empty());
  const auto is_for_battles = [](const auto& entry) { return entry.second.starts_with("Battle/"); };
  Open();
  for (const auto& entry : names)
    if (!is_for_battles(entry)) OpenTwice(entry.first, /*uses_pool=*/false);
  tests::EnterBattle(BattleZoneType::PVP_Matching);
  for (const auto& entry : names)
    if (is_for_battles(entry)) OpenTwice(entry.first, /*uses_pool=*/true);
}

INSTANTIATE_TEST_SUITE_P(Sizes, Templates, testing::Values(Vector2{1080, 2340}, Vector2{1536, 2048}));

}  // namespace
