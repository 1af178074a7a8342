#include "ui/tooltip_manager.h"

#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/input.h"
#include "ui/ui_manager.h"

COMPONENT(TooltipManager, Component) {}

Ref<Tooltip> TooltipManager::HandOut(Ref<Tooltip>& kind, const std::string& name) {
  if (!kind) {
    const Ref<SceneObject> made =
        PrefabConstData::IsExistPrefabInfo(name)
            ? ResourceManager::Instance().InstantiatePrefab(PrefabConstData::Find(name), &object())
            : nullptr;
    if (!made) return nullptr;
    made->rotation = Vector3();
    made->scale = Vector3{1, 1, 1};
    made->SetActive(false);
    kind = made->Get<Tooltip>();
  }
  if (IsShown()) {
    activeTooltip->SetObjectActive(false);
    CheckTooltip = false;
  }
  handed_out_ = engine::Clock::frame;
  return activeTooltip = kind;
}

void TooltipManager::OnFrame() {
  if (!activeTooltip) return;
  if (activeTooltip->AutoPos) CheckTooltipPos();
  if (CheckTooltip) {
    activeTooltip->Deactive();
    activeTooltip = nullptr;
    CheckTooltip = false;
  } else if (engine::Input::PressedThisFrame() && IsShown() && handed_out_ != engine::Clock::frame) {
    CheckTooltip = true;  // not for the press that opened it: a quick tap can open it in the same frame
  }
}

void TooltipManager::CheckTooltipPos() {
  if (!activeTooltip) return;  // the tooltip was closed before it could be placed
  const auto [low, _, high, __] = activeTooltip->area().Corners();
  const auto [screen_low, ___, screen_high, ____] = UI().UnderCanvas->object().rectangle()->Corners();
  const auto shift = [](float low, float high, float from, float to) {
    if (low < from || high - low > to - from)
      return from - low;  // a tooltip that is wider than the screen shows its beginning
    return high > to ? to - high : 0;
  };
  const Vector3 by{
      shift(low.x, high.x, screen_low.x, screen_high.x), shift(low.y, high.y, screen_low.y, screen_high.y), 0};
  if (by != Vector3())
    engine::SetWorldPosition(activeTooltip->object(), engine::WorldPosition(activeTooltip->object()) + by);
}
