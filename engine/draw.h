#pragma once
// Drawing: the look that objects inherit from their parents, and the painter with which they draw themselves.
#include <span>

#include "engine/camera.h"
#include "engine/font.h"
#include "engine/graphics.h"

struct SDL_Texture;

namespace engine {

class TypedText;

// How an object appears. Each object starts with the look of its parent, and its components can change it in
// AdjustLook.
struct Look {
  Projection projection;  // from the object's points to the screen
  Rect area;              // the object's rectangle, relative to its pivot
  Rect clip;              // in screen pixels; outside this rectangle, the object is invisible and takes no touches
  float alpha = 1;
  float brightness = 1;   // factor for red, green and blue
  Vector3 press_offset;   // moves a pressed widget down, but not the area in which it takes touches
  bool visible = true;    // false hides the object and everything below it
  bool touchable = true;  // whether it reacts to touches

  struct Effects {
    const Shadow* shadow = nullptr;
    const TypedText* typed = nullptr;  // set while the object's text appears letter by letter
    float dissolved = 0;               // 0 intact ... 1 gone
    float glow = 0;                    // how much brighter the object is drawn: 0 unchanged ... 1 brightest
    float tear = 0;  // above 0: tears the object into strips, and shifts them by up to this fraction of its width
  };
  Effects effects;        // of this object
  Effects effects_below;  // of all its descendants

  Look ForChild(const SceneObject& child) const;
  void ClipToArea();                 // reduces `clip` to the part within `area`
  bool Covers(Vector2 pixel) const;  // whether this screen pixel lies in the visible part of `area`
};
// Returns an object's look without the changes that AdjustLook makes. Only `projection`, `area` and `clip` are set.
// `clip` is the camera's whole view, even if an ancestor clips the object.
Look UnadjustedLook(const SceneObject& object);

// Visits all visible components of a canvas, in drawing order.
void VisitVisibleComponents(const Canvas& canvas, Callback<Component&, const Look&> visit);

Rect Overlap(const Rect& a, const Rect& b);

// Add this component to a canvas that never changes. The canvas is then drawn only once, and a picture of it is shown
// in each frame. Canvases with a Backdrop must lie behind the camera's other canvases.
class Backdrop : public Component {};

// Add this component to each entry of a long list, so that an entry isn't drawn while it is out of view. An entry close
// to the view is still drawn, since parts of it, such as a badge, may extend beyond its edges.
class ListEntry : public Component {
 public:
  void AdjustLook(Look& look) override;
};

// A part of a texture, as fractions of its size from the top left.
struct TextureArea {
  float left = 0, top = 0, right = 1, bottom = 1;
};

// A corner of a shape for Painter::Draw.
struct Corner {
  Vector2 position;          // in the object's units
  Vector2 texture_position;  // as fractions of the texture's size, from the top left
  float alpha = 1;
};

class Painter {
 public:
  explicit Painter(const Look& look) : look_(look) {}
  const Look& look() const { return look_; }
  float scale() const;  // screen pixels per unit of the object
  // Whether anything drawn in this area could be visible. Checking this first saves measuring texts and loading
  // pictures that are out of view.
  bool MayBeVisible(const Rect& area) const;

  // Draws the part `source` of a texture into an area, tinted with the colour. Without a texture, the colour fills the
  // area. `area` is in the object's units.
  void Draw(const Rect& area, const Color& color, SDL_Texture* texture = nullptr, const TextureArea& source = {});
  // Draws a convex shape. Its corners are relative to `origin`, a point in the object's coordinate system. If the z of
  // `origin` isn't 0, the shape lies in front of the object's plane or behind it.
  void Draw(
      std::span<const Corner> corners, const Color& color, SDL_Texture* texture = nullptr, const Vector3& origin = {});
  // Writes a line of plain text, or a part of it: tags such as <b> would be shown as letters. `line_start` is the left
  // end of the line's baseline, and `x` is the distance from there to the text. If all parts of a line are written with
  // the same `line_start`, the distances between them are exact.
  void Write(std::string_view text, Vector2 line_start, float x, const FontStyle& style, const Color& color);

 private:
  friend void DrawComponent(Component& component, const Look& look);
  void DrawInCells(const Rect& area, const Color& color, SDL_Texture* texture, const TextureArea& source);

  const Look& look_;
  const Color* shadow_color_ = nullptr;  // replaces all other colours; null unless a shadow is being drawn
  float glow_strength_ = 0;              // above 0 while a glow is drawn; colours are then added to those on the screen
};

void DrawAll();  // all cameras and canvases

}  // namespace engine
