#pragma once
// Canvases, and what they show: pictures, labels and effects.
#include "engine/space.h"

namespace engine {

class Camera;
class TextLayout;

// The root of a tree of widgets. While a canvas is disabled, its widgets are invisible and take no touches, but stay
// active. A canvas inside another canvas is placed and drawn like an ordinary widget. Of its fields, only `touchable`
// has an effect.
class Canvas : public Component {
 public:
  enum class Mode {
    Overlay,  // fills the screen, on top of everything that cameras draw
    Camera,   // fills the view of a camera, and moves with it
    World,    // stays at the place of its object, for example to show a single picture in the world
  };

  Drawn<Mode> mode = Mode::Overlay;
  Ref<engine::Camera> camera;          // if it is empty or hidden, the main camera is used
  Drawn<float> planeDistance = 100.f;  // distance from the camera; only used in the mode Camera
  // Of two canvases with the same camera, or of two in the mode Overlay, the one with the higher number lies on top.
  Drawn<int> sorting = 0;
  Drawn<Vector2> reference = Vector2{1080, 1920};  // the screen size for which the widgets are arranged
  // 0: the canvas is as wide as `reference`. 1: it is as high as `reference`. Values in between mix both scales.
  Drawn<float> match = 0.f;
  bool touchable = true;
  Drawn<bool> whole = false;  // true: covers the whole screen, including the notch

  Vector2 ToScreen(const Vector3& world) const;
  Vector3 ToWorld(Vector2 pixel) const;  // the point of the canvas at this pixel
  // Converts a screen point to a point on a widget, relative to its pivot. Works for rotated widgets, too.
  Vector2 ToLocal(const SceneObject& widget, Vector2 pixel) const;

  // All shown canvases that aren't inside another canvas, in drawing order: the last one lies on top.
  static const std::vector<Canvas*>& InOrder();
  engine::Camera* EffectiveCamera() const;  // null in the mode Overlay, or when no camera is shown
  // Fits the canvas to the screen, or to the view of its camera. Called before each layout.
  void Place();

  void AdjustLook(Look& look) override;
  void OnShown() override;
  void OnHidden() override;

 private:
  const Canvas& OutermostCanvas() const;
};

// Base of all components that draw something in the rectangle of their object.
class Graphic : public Component {
 public:
  Drawn<Color> color = Color{1, 1, 1, 1};
  bool touchable = true;  // true: takes touches, which then don't reach what lies behind

  // The strength of an effect. `name` is "_Emission" or "_GlowIntensity", which make the graphic glow, or
  // "_GlitchIntensity", which tears it into strips.
  float Material(std::string_view name) const;
  void SetMaterial(std::string_view name, float value);

  void AdjustLook(Look& look) override;

 private:
  friend void Describe<Graphic>(Graphic&, Description&);
  StringMap<float> material_;
};

class Picture : public Graphic {
 public:
  Drawn<std::string> sprite;  // path of the asset; empty: the area is filled with the colour
  Drawn<float> fill = 1.f;    // the part that is drawn, 0 ... 1
  // Where this part begins: 0 left, 1 right, 2 bottom, 3 top. With 4, the part is a sector that begins at the top and
  // grows clockwise.
  Drawn<int> fillFrom = 0;
  Drawn<bool> keepAspect = false;

  Vector2 SpriteSize() const;  // in pixels, 0 without a sprite
  void SetNativeSize();        // gives the rectangle the size of the sprite

  void OnDraw(Painter& painter) override;
};

// Captures the screen as a sprite, and returns a path for Picture::sprite. The sprite lasts until ForgetSprite.
std::string CaptureScreen();
void ForgetSprite(const std::string& path);

enum class Align { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

// Text with <color=#RRGGBB>, <size=N> and <b> tags. If `fit` is true, the text shrinks until it fits its area.
class Label : public Graphic {
 public:
  Drawn<std::string> text;
  Drawn<float> fontSize = 36.f;
  Drawn<Align> align = Align::Center;
  Drawn<bool> bold = false, wrap = true, fit = false;
  Drawn<bool> rich = true;  // false: tags are shown as plain text
  Drawn<Color> outline = Color{0, 0, 0, 0};

  Vector2 TextSize() const;             // of the whole text, with its current line breaks
  Vector2 TextSize(float width) const;  // as if the text were wrapped at this width; 0: without wrapping
  // Returns the middle of the left edge of the letter that begins at this byte, relative to the pivot. If
  // `byte_index` is the length of the text, returns the place after the last letter.
  Vector2 LetterPosition(size_t byte_index) const;

  void OnDraw(Painter& painter) override;
  void ApplyDefaultLook(const std::string& field_name) override;

 private:
  const TextLayout& Layout(const Rect& area) const;
  mutable std::shared_ptr<TextLayout> layout_;  // the last result of Layout; reused until text or style changes
};

// Clips its object and all descendants to the object's rectangle, for drawing and for touches.
class Clip : public Component {
 public:
  void AdjustLook(Look& look) override;
};

// Makes its object and all descendants transparent. If `touchable` is false, they also ignore touches.
class Fade : public Component {
 public:
  Drawn<float> alpha = 1.f;
  bool touchable = true;
  void AdjustLook(Look& look) override;
};

// ---- effects on the graphic of the same object ----

class Shadow : public Component {
 public:
  Drawn<Color> color = Color{0, 0, 0, 0.5f};
  Drawn<Vector2> offset = Vector2{4, -4};
  void AdjustLook(Look& look) override;
};

class Dissolve : public Component {
 public:
  Drawn<float> factor = 0.f;  // 0 intact ... 1 gone
  void AdjustLook(Look& look) override;
};

}  // namespace engine

using engine::Align, engine::Canvas, engine::Dissolve, engine::Graphic, engine::Label, engine::Picture;
