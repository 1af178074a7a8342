#pragma once
// What players touch.
#include "engine/graphics.h"
#include "engine/input.h"
#include "engine/layout.h"

namespace engine {

class Button : public Component, public PointerTarget {
 public:
  std::string calls;  // the operation, of this object or one above, that a press calls
  CallArgument argument;
  Drawn<bool> interactable = true;
  Event<> Pressed;  // after the template's operation

  void Press();  // as if it was touched, whether or not a touch could reach it
  void ClearAll() { calls.clear(), Pressed.Clear(); }  // the template's operation too

  void OnClick(const PointerEvent&) override { if (interactable) Press(); }
  void OnMade(const std::string& field) override;
};

class ToggleGroup;

// Changing `on` in code notifies as a touch does; SetQuietly does not.
class Toggle : public Component, public PointerTarget {
 public:
  Ref<SceneObject> mark;  // shown while it is on
  Ref<ToggleGroup> group;
  Drawn<bool> interactable = true;
  std::string calls;  // with the new state as its number
  Event<bool> Changed;

  bool on() const { return on_; }
  void Set(bool on);
  void SetQuietly(bool on);

  void OnClick(const PointerEvent&) override;
  void OnShown() override;
  void OnMade(const std::string& field) override;

 private:
  friend void Describe<Toggle>(Toggle&, Description&);
  Drawn<bool> on_ = false;
};

// At most one of its toggles is on.
class ToggleGroup : public Component {
 public:
  bool allowOff = false;
  List<Ref<Toggle>> toggles;
  void SetAllOff();
};

class Slider : public Component, public PointerTarget {
 public:
  Ref<Rectangle> handle;
  Ref<Picture> gauge;
  float min = 0, max = 1;
  bool whole = false;  // only whole numbers
  Drawn<bool> interactable = true;
  Event<float> Changed;

  float value() const { return value_; }
  void Set(float value);
  void SetQuietly(float value);

  void OnPress(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnShown() override;
  void OnMade(const std::string& field) override;

 private:
  friend void Describe<Slider>(Slider&, Description&);
  Drawn<float> value_ = 0.f;
};

class ScrollView;

class Scrollbar : public Component, public PointerTarget {
 public:
  Ref<Rectangle> handle;
  bool vertical = true;
  Event<float> Changed;

  float value() const { return value_; }
  void Set(float value);
  void SetSize(float share);  // of the content that is visible

  void OnPress(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnMade(const std::string& field) override;

 private:
  Drawn<float> value_ = 0.f, size_ = 1.f;
};

// Moves its content below its viewport. A drag across its direction goes to the scroll view around it.
class ScrollView : public Component, public PointerTarget {
 public:
  Ref<Rectangle> viewport, content;
  Ref<Scrollbar> bar;
  bool horizontal = false, vertical = true;
  Event<Vector2> Changed;

  // 0 is the left or the bottom, 1 the right or the top. Out-of-range values settle; what is no number is ignored.
  Vector2 position() const;
  void SetPosition(Vector2 position);
  void StopMoving() { velocity_ = {}; }

  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnLateFrame() override;
  void OnMade(const std::string& field) override;

 private:
  Ref<ScrollView> passed_to_;  // the drag that is under way
  bool dragging_ = false;
  Vector2 velocity_;
  Vector2 last_position_;
};

class TextInput : public Component, public PointerTarget {
 public:
  Ref<Label> label, placeholder;
  int limit = 0;  // of characters; 0: none
  bool secret = false, multiline = false;
  Drawn<bool> interactable = true;
  // Asked for each typed character with the text so far: gives the character to take, or 0 to refuse it.
  std::function<char32_t(const std::string& text, int position, char32_t typed)> validator;
  Event<std::string> Changed, EndEdit, Submitted;

  const std::string& text() const { return text_; }
  void Set(const std::string& text);
  void SetQuietly(const std::string& text);
  void Type(std::string_view text);  // as from a keyboard

  void OnClick(const PointerEvent&) override;
  void OnSelected(bool selected) override;
  void OnKey(Key key) override;
  void OnText(const std::string& typed) override { Type(typed); }
  void OnShown() override;
  void OnMade(const std::string& field) override;

 private:
  void Show();
  std::string text_;
};

// Opens a list of its entries, made from its hidden item, whose first toggle and label it uses.
class Dropdown : public Component, public PointerTarget {
 public:
  Ref<Label> caption;
  Ref<SceneObject> list, item;
  List<std::string> options;
  Event<int> Changed;

  int value() const { return value_; }
  void Set(int value);
  void SetQuietly(int value);
  void SetOptions(List<std::string> texts);
  void Open();
  void Close();

  void OnClick(const PointerEvent&) override;
  void OnHidden() override;
  void OnMade(const std::string& field) override;

 private:
  int value_ = 0;
  Ref<SceneObject> opened_;
};

}  // namespace engine

using engine::Button, engine::Dropdown, engine::ScrollView, engine::Slider, engine::TextInput, engine::Toggle;
using engine::ToggleGroup;
