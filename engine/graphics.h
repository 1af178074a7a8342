#pragma once
// What canvases show.
#include "engine/space.h"

namespace engine {

class Camera;
class TextLayout;

// The top of a tree of widgets. In front of the camera or over everything it fills the screen; in the world it
// stands where its object does, as does a single sprite that has a canvas of its own. A disabled canvas draws nothing
// and answers nothing, while its objects stay active. A canvas below another one is a part of it.
class Canvas : public Component {
 public:
  enum class Mode { Overlay, Camera, World };

  Drawn<Mode> mode = Mode::Overlay;
  Ref<engine::Camera> camera;                      // none: the main one; without any, it lies over everything
  Drawn<float> planeDistance = 100.f;              // from the camera
  Drawn<int> sorting = 0;                          // the higher one is drawn later
  Drawn<Vector2> reference = Vector2{1080, 1920};  // the screen size that its templates are arranged for
  Drawn<float> match = 0.f;                        // 0: the reference's width fits the screen, 1: its height
  bool answers = true;                             // to input
  Drawn<bool> whole =
      false;  // its area is all of the screen, also what a notch covers; its middle always is the screen's

  Vector2 ToScreen(const Vector3& world) const;
  Vector3 ToWorld(Vector2 screen) const;  // on the canvas
  // Where a screen point lies on a widget, from its pivot, however the widget is turned.
  Vector2 ToLocal(const SceneObject& widget, Vector2 screen) const;

  // Those that are shown and have no canvas above them, in the order in which they are drawn: the last one lies on
  // top.
  static const std::vector<Canvas*>& InOrder();
  engine::Camera* SeenBy() const;  // null when it lies over everything
  // Follows the screen and the camera, as it does before each frame is laid out.
  void Place();

  void OnLook(Look& look) override;
  void OnShown() override;
  void OnHidden() override;

 private:
  const Canvas& Top() const;
};

// Anything that is drawn in its rectangle.
class Graphic : public Component {
 public:
  Drawn<Color> color = Color{1, 1, 1, 1};
  bool touchable = true;  // presses land on it instead of what lies below

  // Its own numbers for effects: "_Emission" and "_GlowIntensity" make it shine, "_GlitchIntensity" tears it.
  float Material(std::string_view name) const;
  void SetMaterial(std::string_view name, float value);

  void OnLook(Look& look) override;

 private:
  friend void Describe<Graphic>(Graphic&, Description&);
  Members<float> material_;
};

class Picture : public Graphic {
 public:
  Drawn<std::string> sprite;  // path of the asset; without one the area is filled with the colour
  Drawn<float> fill = 1.f;    // the part that is drawn, 0 ... 1
  Drawn<int> fillFrom = 0;    // 0 left, 1 right, 2 bottom, 3 top, 4 around the centre from the top, clockwise
  Drawn<bool> keepAspect = false;

  Vector2 SpriteSize() const;  // in pixels, 0 without a sprite
  void SetNativeSize();

  void OnDraw(Painter& painter) override;
};

// What the last frame showed, as a sprite that lasts until it is forgotten.
std::string CaptureScreen();
void ForgetSprite(const std::string& path);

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
  Vector2 TextSize(float width) const;  // as it would be wrapped at that width; 0: on as few lines as it has
  // Where the letter at that byte begins, or the next one would: half way up its line, from the pivot.
  Vector2 Place(size_t at) const;

  void OnDraw(Painter& painter) override;
  void OnMade(const std::string& field) override;

 private:
  const TextLayout& Layout(const Rect& area) const;
  mutable std::shared_ptr<TextLayout> layout_;  // of the text, size and area that it had last
};

// Draws nothing of what lies below it outside its rectangle, and lets no press through there.
class Clip : public Component {
 public:
  void OnLook(Look& look) override;
};

// Fades everything below it, and can keep touches from it.
class Fade : public Component {
 public:
  Drawn<float> alpha = 1.f;
  bool answers = true;
  void OnLook(Look& look) override;
};

// ---- effects on the graphic of the same object ----

class Shadow : public Component {
 public:
  Drawn<Color> color = Color{0, 0, 0, 0.5f};
  Drawn<Vector2> offset = Vector2{4, -4};
  void OnLook(Look& look) override;
};

class Dissolve : public Component {
 public:
  Drawn<float> factor = 0.f;  // 0 intact ... 1 gone
  void OnLook(Look& look) override;
};

}  // namespace engine

using engine::Align, engine::Canvas, engine::Dissolve, engine::Graphic, engine::Label, engine::Picture;
