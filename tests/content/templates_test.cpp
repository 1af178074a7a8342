// Opens each template that has a short name, lets it run for a moment, and checks that no objects are left behind.
#include "core/json_wrapper.h"
#include "core/prefab_const_data.h"
#include "engine/assets.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/journeys/touchable_widgets.h"
#include "tests/lobby/lobby_fixture.h"
#include "ui/ui_button_sound.h"

namespace {

int ObjectsBelow(const SceneObject& object) {
  int count = 1;
  for (const SceneObject* child : object.children()) count += ObjectsBelow(*child);
  return count;
}

// Silent buttons need a UIButtonSound, too, so that none is silent by accident. Pressing such a button plays another
// sound, or only closes what lies over it.
void ExpectSounds(const SceneObject& object) {
  const auto expect = [](const Component& widget) {
    EXPECT_TRUE(widget.object().Get<UIButtonSound>()) << tests::PathOf(widget.object()) << " is silent by accident";
  };
  object.EachInChildren<Button>(expect);
  object.EachInChildren<Toggle>(expect);
}

void OpenTwice(const std::string& name, bool pools_grow) {
  SCOPED_TRACE(name);
  int before = 0;
  for (const bool again : {false, true}) {  // the first time may create a manager, which stays
    const Ref<SceneObject> parent = &SceneObject::Root().AddChild("parent");
    parent->Add<Canvas>();
    const Ref<SceneObject> made = PrefabConstData::GetInstancePrefab(name);
    ASSERT_TRUE(made);
    made->SetParent(*parent);
    made->SetActive(true);
    if (!again) ExpectSounds(*made);
    tests::Frames(3);
    if (made) made->Destroy();
    if (parent) parent->Destroy();
    tests::Frames(1);
    const int left = ObjectsBelow(SceneObject::Root());
    if (again && !pools_grow) EXPECT_LE(left, before);
    before = left;
  }
}

struct Templates : tests::Lobby, testing::WithParamInterface<Vector2> {};

TEST_P(Templates, OpenAndCloseWithoutLeftoverObjects) {
  engine::Device::SetScreen(GetParam());
  const auto names = JsonWrapper::FromJson<StringMap<std::string>>(
      engine::FindAsset("PREFAB_CONST_DATA", engine::AssetKind::Text)->bytes);
  ASSERT_FALSE(names.empty());
  const auto of_battles = [](const auto& entry) { return entry.second.starts_with("Battle/"); };
  Open();
  for (const auto& entry : names)
    if (!of_battles(entry)) OpenTwice(entry.first, false);
  tests::EnterBattle(BattleZoneType::PVP_Matching);
  for (const auto& entry : names)
    if (of_battles(entry)) OpenTwice(entry.first, true);
}

INSTANTIATE_TEST_SUITE_P(Sizes, Templates, testing::Values(Vector2{1080, 2340}, Vector2{1536, 2048}));

}  // namespace
