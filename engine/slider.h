#pragma once
#include "engine/control.h"

namespace engine {

// Lets the player choose a number by moving a handle along a line.
class Slider : public Control, public DragTarget {
 public:
  Ref<Rectangle> handle;  // optional, since the player can also set the value by pressing the line
  Ref<Picture> gauge;     // optional; a bar that is filled from the start of the line to the handle
  float min = 0, max = 1;
  bool whole = false;    // true: allows only whole numbers
  Operation calls;       // the function to call with the new value, as written in the JSON template
  Event<float> Changed;  // raised with the new value, after the function in `calls` has run

  float value() const { return value_; }
  void Set(float value);
  void SetQuietly(float value);  // doesn't report the new value through `calls` and Changed

  void OnPress(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnShown() override { ShowValue(); }
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<Slider>(Slider&, Description&);
  float NearestAllowed(float value) const;
  void MoveTo(const PointerEvent& event);
  void ShowValue();
  float value_ = 0;
};

// Shows which part of a scroll view's content is visible, and lets the player scroll the content. The bar's value is 0
// while the handle is at the left or lower end, and 1 while it is at the right or upper end.
class Scrollbar : public Control, public DragTarget {
 public:
  Ref<Rectangle> handle;
  bool vertical = true;
  Operation calls;       // the function to call with the new value, as written in the JSON template
  Event<float> Changed;  // raised with the new value, after the function in `calls` has run

  float value() const { return value_; }
  float handle_length() const { return handle_length_; }  // as a fraction of the bar
  void Set(float value);
  void SetVisibleShare(float visible_share);  // the fraction of the content that is visible

  void OnPress(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnShown() override { ShowValue(); }
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<Scrollbar>(Scrollbar&, Description&);
  float PositionOnBar(const PointerEvent& event) const;  // where the pointer is, as a fraction of the bar
  void ShowValue();
  float value_ = 0, handle_length_ = 1;
  float grab_offset_ = 0;  // from the start of the handle to the pointer, as a fraction of the bar
};

}  // namespace engine

using engine::Scrollbar, engine::Slider;
