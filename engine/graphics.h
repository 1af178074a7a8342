#pragma once
// What canvases show.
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

  // Those that are shown and have no canvas above them, in the order in which they are drawn: the last one lies on
  // top. A canvas below another one is drawn in its place among its siblings.
  static std::vector<Canvas*> InOrder();
};

// Anything that is drawn in its rectangle.
class Graphic : public Component {
 public:
  Drawn<Color> color = Color{1, 1, 1, 1};
  Drawn<float> shade = 1.f;  // how bright its colours are; the widget it belongs to darkens it while it is pressed
  bool touchable = true;     // presses land on it instead of what lies below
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
  Drawn<bool> rich = true;  // else tags are shown as they are written
  Drawn<Color> outline = Color{0, 0, 0, 0};

  Vector2 TextSize() const;             // of the whole text, as it is wrapped
  Vector2 TextSize(float width) const;  // as it would be wrapped at that width
  Vector2 Place(size_t at) const;       // where the letter at that byte begins, or the next one would: from the pivot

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

}  // namespace engine

using engine::Align, engine::Canvas, engine::Graphic, engine::Label, engine::Picture;
