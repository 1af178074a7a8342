#include "ui/tooltip_manager.h"

#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "engine/device.h"
#include "engine/input.h"
#include "ui/ui_manager.h"

COMPONENT(TooltipManager, Component) {}

Ref<Tooltip> TooltipManager::Activate(Ref<Tooltip>& tooltip, const std::string& name) {
  if (!tooltip) {
    const Ref<SceneObject> created =
        PrefabConstData::IsExistPrefabInfo(name)
            ? ResourceManager::Instance().InstantiatePrefab(PrefabConstData::Find(name), &object())
            : nullptr;
    if (!created) return nullptr;
    created->rotation = Vector3();
    created->scale = Vector3{1, 1, 1};
    created->SetActive(false);
    tooltip = created->Get<Tooltip>();
  }
  if (IsShown()) {
    activeTooltip->SetObjectActive(false);
    CheckTooltip = false;
  }
  activation_time_ = engine::Clock::real;
  screen_ = engine::Device::screen;
  activeTooltip = tooltip;
  return tooltip;
}

void TooltipManager::OnFrame() {
  if (!activeTooltip) return;
  if (activeTooltip->AutoPos) CheckTooltipPos();
  // The press that opened the tooltip must not close it again, nor the second press of a double press.
  const bool was_just_opened = engine::Clock::real - activation_time_ < engine::Input::DoublePress;
  if (CheckTooltip || screen_ != engine::Device::screen) {
    activeTooltip->Deactive();
    activeTooltip = nullptr;
    CheckTooltip = false;
  } else if (engine::Input::PressedThisFrame() && IsShown() && !was_just_opened) {
    CheckTooltip = true;
  }
}

void TooltipManager::CheckTooltipPos() {
  if (!activeTooltip) return;
  const auto corners = activeTooltip->area().Corners();
  const auto screen = UI().UnderCanvas->object().rectangle()->Corners();
  const auto shift = [](float begin, float end, float screen_begin, float screen_end) {
    // If the tooltip is larger than the screen, its left or lower edge must be visible.
    if (begin < screen_begin || end - begin > screen_end - screen_begin) return screen_begin - begin;
    return end > screen_end ? screen_end - end : 0;
  };
  const Vector3 offset{shift(corners[0].x, corners[2].x, screen[0].x, screen[2].x),
      shift(corners[0].y, corners[2].y, screen[0].y, screen[2].y), 0};
  if (offset != Vector3())
    engine::SetWorldPosition(activeTooltip->object(), engine::WorldPosition(activeTooltip->object()) + offset);
}
