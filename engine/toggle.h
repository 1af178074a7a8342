#pragma once
#include "engine/control.h"

namespace engine {

class ToggleGroup;

// A switch that is on or off. When a touch or Set switches it, it runs `calls` and Changed. SetQuietly runs neither.
class Toggle : public Control {
 public:
  Ref<SceneObject> mark;  // shown while the toggle is on
  Ref<ToggleGroup> group;
  Operation calls;      // a function that is named in the toggle's JSON template; called with the new state
  Event<bool> Changed;  // raised after `calls` was called

  bool on() const { return on_; }
  void Set(bool on) { Switch(on, true); }
  void SetQuietly(bool on) { Switch(on, false); }
  // Removes all functions that are called when the toggle is switched.
  void RemoveListeners() {
    calls = {};
    Changed.Clear();
  }

  void OnClick(const PointerEvent&) override;
  void OnShown() override;
  void ApplyDefaultLook(const std::string& field_name) override;

 private:
  friend void Describe<Toggle>(Toggle&, Description&);
  void Switch(bool on, bool notify);
  void ShowMark();
  bool on_ = false;
};

// Of the toggles that belong to this group, at most one is on.
class ToggleGroup : public Component {
 public:
  bool allowOff = false;                                // whether a touch can switch off the toggle that is on
  Toggle* selected() const { return selected_.get(); }  // the toggle that is on, or null
  void SetAllOff();

 private:
  friend class Toggle;
  Ref<Toggle> selected_;
};

}  // namespace engine

using engine::Toggle, engine::ToggleGroup;
