#pragma once
// How graphics get onto the screen: what surrounds an object, and the painter that it draws with.
#include <span>

#include "engine/camera.h"
#include "engine/graphics.h"

struct SDL_Texture;

namespace engine {

class TypedText;

// How an object appears. Its components change it before anything is drawn, for themselves and for all below.
struct Look {
  Projection at;  // from its points to the screen
  Rect area;      // its rectangle, from its pivot
  Rect clip;      // of the screen: nothing outside is seen or touched
  float alpha = 1;
  float shade = 1;      // how bright colours are
  Vector3 sunk;         // how much lower it is drawn than it is touched, on the screen
  bool shows = true;    // else it is left out, with all below it
  bool answers = true;  // to touches

  // Of the object alone, and what it gives to all below it.
  struct Effects {
    const Shadow* shadow = nullptr;
    const TypedText* typed = nullptr;
    float dissolved = 0, glow = 0, tear = 0;
  } effects, passed_on;

  Look Below(const SceneObject& child) const;
  void ClipToArea();
  bool Covers(Vector2 screen) const;  // with what the clip leaves of its area
};
Look LookOf(const SceneObject& object);  // without what its components make of it

// Goes through all that a canvas shows, in the order in which it is drawn.
void Walk(const Canvas& canvas, Callback<Component&, const Look&> visit);

Rect Overlap(const Rect& a, const Rect& b);

// On a canvas of which nothing ever changes, behind all others of its camera: it is painted once, until that one moves.
class Backdrop : public Component {};

// On an entry of a long list: out of view it costs nothing. What it shows may stand out over its edge by a badge.
class ListEntry : public Component {
 public:
  void OnLook(Look& look) override;
};

// A rectangle of a texture, in fractions from its top left.
struct Cut {
  float left = 0, top = 0, right = 1, bottom = 1;
};

// A corner of something drawn: in the object's units, and in fractions of the texture.
struct Corner {
  Vector2 at, from;
  float alpha = 1;
};

class Painter {
 public:
  explicit Painter(const Look& look) : look_(look) {}
  const Look& look() const { return look_; }
  float scale() const;  // pixels of the screen to a unit of the object
  // Whether the clip leaves anything of what is drawn there. Who asks first spares measuring texts and loading pictures
  // that lie out of view.
  bool Sees(const Rect& area) const;

  // Areas are in the object's units. One without a texture is filled with the colour.
  void Draw(const Rect& area, const Color& color, SDL_Texture* texture = nullptr, const Cut& cut = {});
  // Convex, and counted from a place that may lie before or behind the object.
  void Draw(
      std::span<const Corner> corners, const Color& color, SDL_Texture* texture = nullptr, const Vector3& place = {});
  // A piece of a line without tags, from the start of its baseline.
  void Write(std::string_view text, Vector2 start, float size, bool bold, const Color& color, float outline = 0);

 private:
  friend void DrawComponent(Component& component, const Look& look);
  void DrawInCells(const Rect& area, const Color& color, SDL_Texture* texture, const Cut& cut);

  const Look& look_;
  const Color* shadow_ = nullptr;  // in place of all colours
  float glow_ = 0;                 // adds so much of them to what is there
};

void DrawAll();  // everything that is shown

}  // namespace engine
