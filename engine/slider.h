#pragma once
// Sliders and scrollbars.
#include "engine/control.h"

namespace engine {

// Set notifies `calls` and Changed, as a touch does; SetQuietly doesn't.
class Slider : public Control, public DragTarget {
 public:
  Ref<Rectangle> handle;  // optional, like the gauge
  Ref<Picture> gauge;
  float min = 0, max = 1;
  bool whole = false;  // only whole numbers
  Operation calls;     // with the new value
  Event<float> Changed;

  float value() const { return value_; }
  void Set(float value);
  void SetQuietly(float value);

  void OnPress(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnShown() override { Show(); }
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<Slider>(Slider&, Description&);
  float Limited(float value) const;  // limits `value` to what is allowed
  void MoveTo(const PointerEvent& event);
  void Show();
  float value_ = 0;
};

// Its handle is as long as the visible part of the content. Value 0 is the left or the bottom.
class Scrollbar : public Control, public DragTarget {
 public:
  Ref<Rectangle> handle;
  bool vertical = true;
  Operation calls;  // with the new value
  Event<float> Changed;

  float value() const { return value_; }
  float size() const { return size_; }
  void Set(float value);
  void SetSize(float share);

  void OnPress(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnShown() override { Show(); }
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<Scrollbar>(Scrollbar&, Description&);
  float Along(const PointerEvent& event) const;  // 0 ... 1
  void Show();
  float value_ = 0, size_ = 1;
  float grab_offset_ = 0;  // the pointer's place on the handle
};

}  // namespace engine

using engine::Scrollbar, engine::Slider;
