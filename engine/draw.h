#pragma once
// Drawing: the look that objects inherit from their parents, and the painter with which they draw themselves.
#include <span>

#include "engine/camera.h"
#include "engine/font.h"
#include "engine/graphics.h"

struct SDL_Texture;

namespace engine {

class TypedText;

// How an object appears. In OnLook, its components can change this for the object and everything below it.
struct Look {
  Projection projection;  // from the object's points to the screen
  Rect area;              // its rectangle, relative to its pivot
  Rect clip;              // in screen pixels: nothing outside is drawn or touched
  float alpha = 1;
  float shade = 1;        // factor for the brightness
  Vector3 press_offset;   // draws a pressed widget lower; touches ignore it
  bool visible = true;    // false hides the object and everything below it
  bool touchable = true;  // whether it reacts to touches

  // `effects` are those of this object, `passed_on` those of everything below it.
  struct Effects {
    const Shadow* shadow = nullptr;
    const TypedText* typed = nullptr;
    float dissolved = 0, glow = 0, tear = 0;
  } effects, passed_on;

  Look Below(const SceneObject& child) const;
  void ClipToArea();
  bool Covers(Vector2 screen) const;  // whether this pixel lies in the visible part of its area
};
Look LookOf(const SceneObject& object);  // without the changes that its components and parents make in OnLook

// Visits all visible components of a canvas, in drawing order.
void Walk(const Canvas& canvas, Callback<Component&, const Look&> visit);

Rect Overlap(const Rect& a, const Rect& b);

// Marks a canvas that never changes and lies behind all others of its camera. It is drawn into a texture, which is
// reused until the camera moves or assets change.
class Backdrop : public Component {};

// For the entries of a long list: skips drawing them while they are out of view. Their content may extend over their
// edge by the size of a badge.
class ListEntry : public Component {
 public:
  void OnLook(Look& look) override;
};

// A part of a texture, as fractions of its size from the top left.
struct TextureArea {
  float left = 0, top = 0, right = 1, bottom = 1;
};

// A corner of a shape. Its position is in the object's units, that in the texture in fractions.
struct Corner {
  Vector2 position, texture_position;
  float alpha = 1;
};

class Painter {
 public:
  explicit Painter(const Look& look) : look_(look) {}
  const Look& look() const { return look_; }
  float scale() const;  // screen pixels per unit of the object
  // Whether anything drawn in this area would be visible. Checking this first saves measuring texts and loading
  // pictures that are out of view.
  bool IsVisible(const Rect& area) const;

  // The area is in the object's units. Without a texture, it is filled with the colour.
  void Draw(const Rect& area, const Color& color, SDL_Texture* texture = nullptr, const TextureArea& source = {});
  // Draws a convex shape. Its corners are relative to `place`, which may lie in front of the object or behind it.
  void Draw(
      std::span<const Corner> corners, const Color& color, SDL_Texture* texture = nullptr, const Vector3& place = {});
  // Writes text without tags or line breaks. `start` is the left end of the baseline.
  void Write(std::string_view text, Vector2 start, const FontStyle& style, const Color& color);

 private:
  friend void DrawComponent(Component& component, const Look& look);
  void DrawInCells(const Rect& area, const Color& color, SDL_Texture* texture, const TextureArea& source);

  const Look& look_;
  const Color* shadow_ = nullptr;  // replaces all colours, unless null
  float glow_ = 0;                 // above 0: adds the colours to the picture, this strongly
};

void DrawAll();  // all cameras and canvases

}  // namespace engine
