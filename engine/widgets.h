#pragma once
// What canvases show and players touch.
#include "engine/input.h"
#include "engine/space.h"

namespace engine {

class Camera;

// The top of a tree of widgets. In front of the camera or over everything it fills the screen; in the world it
// stands where its object does. A disabled canvas draws nothing and answers nothing, while its objects stay active.
class Canvas : public Component {
 public:
  enum class Mode { Overlay, Camera, World };

  Mode mode = Mode::Overlay;
  Ref<engine::Camera> camera;         // none: the main one
  Drawn<float> planeDistance = 100.f;  // from the camera
  Drawn<int> sorting = 0;              // the higher one is drawn later
  Drawn<Vector2> reference = Vector2{1080, 1920};  // the screen size that its templates are arranged for
  Drawn<float> match = 0.f;            // 0: the reference's width fits the screen, 1: its height
  bool answers = true;                 // to input

  Vector2 ToScreen(const Vector3& world) const;
  Vector3 ToWorld(Vector2 screen) const;
};

// Anything that is drawn in its rectangle.
class Graphic : public Component {
 public:
  Drawn<Color> color = Color{1, 1, 1, 1};
  bool touchable = true;  // presses land on it instead of what lies below
};

class Picture : public Graphic {
 public:
  Drawn<std::string> sprite;  // path of the asset; without one the area is filled with the colour
  Drawn<float> fill = 1.f;    // the part that is drawn, 0 ... 1
  Drawn<int> fillFrom = 0;    // 0 left, 1 right, 2 bottom, 3 top, 4 around the centre from the top
  Drawn<bool> keepAspect = false;
  Drawn<float> border = 0.f;  // pixels at each side that keep their size when the picture is stretched

  Vector2 SpriteSize() const;  // in pixels, 0 without a sprite
  void SetNativeSize();
};

enum class Align { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

// Text with <color=#RRGGBB>, <size=N> and <b> tags. It wraps at its width and shrinks when told to fit.
class Label : public Graphic {
 public:
  Drawn<std::string> text;
  Drawn<float> fontSize = 36.f;
  Drawn<Align> align = Align::Center;
  Drawn<bool> bold = false, wrap = true, fit = false;
  Drawn<Color> outline = Color{0, 0, 0, 0};

  Vector2 TextSize() const;  // of the whole text, as it is wrapped

  void OnMade(const std::string& field) override;
};

// Draws nothing of what lies below it outside its rectangle, and lets no press through there.
class Clip : public Component {};

// Fades everything below it, and can make it deaf.
class Fade : public Component {
 public:
  Drawn<float> alpha = 1.f;
  bool answers = true;
};

// ---- widgets that answer -----------------------------------------------------------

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

// ---- layout --------------------------------------------------------------------------

// Places the visible children of its object, in sibling order, whenever something changed.
class LayoutGroup : public Component {
 public:
  Drawn<Vector2> spacing = Vector2{0, 0};
  Drawn<float> left = 0.f, right = 0.f, top = 0.f, bottom = 0.f;  // padding
  Drawn<Align> align = Align::TopLeft;

  virtual Vector2 Arrange() = 0;  // gives the size that all of it needs
};

class Row : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children take all the height, and share the width
  Vector2 Arrange() override;
};

class Column : public LayoutGroup {
 public:
  Drawn<bool> stretch = false;  // children take all the width
  Vector2 Arrange() override;
};

class Grid : public LayoutGroup {
 public:
  Drawn<Vector2> cell = Vector2{100, 100};
  Drawn<int> columns = 0, rows = 0;  // 0: as many as fit
  Vector2 Arrange() override;
};

// Left out by the layout around it.
class Unplaced : public Component {};

// Takes the size that its layout group or label needs.
class FitContent : public Component {
 public:
  Drawn<bool> width = false, height = true;
};

void Arrange(SceneObject& object);  // now, with all below it; otherwise layout settles at the end of the frame

}  // namespace engine

using engine::Align, engine::Button, engine::Canvas, engine::Dropdown, engine::Graphic, engine::Label, engine::Picture;
using engine::ScrollView, engine::Slider, engine::TextInput, engine::Toggle, engine::ToggleGroup;
