#pragma once
// Widgets that are on or off.
#include "engine/control.h"

namespace engine {

class ToggleGroup;

// Set notifies `calls` and Changed, as a touch does; SetQuietly doesn't.
class Toggle : public Control {
 public:
  Ref<SceneObject> mark;  // shown while it is on
  Ref<ToggleGroup> group;
  Operation calls;  // with the new state
  Event<bool> Changed;

  bool on() const { return on_; }
  void Set(bool on) { Switch(on, true); }
  void SetQuietly(bool on) { Switch(on, false); }
  // Removes the template's operation, too.
  void ClearAll() {
    calls = {};
    Changed.Clear();
  }

  void OnClick(const PointerEvent&) override;
  void OnShown() override;
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<Toggle>(Toggle&, Description&);
  void Switch(bool on, bool notify);
  void Show();
  bool on_ = false;
};

// At most one of its toggles is on.
class ToggleGroup : public Component {
 public:
  bool allowOff = false;  // whether a touch can switch the last one off
  Toggle* on() const { return on_.get(); }
  void SetAllOff();

 private:
  friend class Toggle;
  Ref<Toggle> on_;
};

}  // namespace engine

using engine::Toggle, engine::ToggleGroup;
