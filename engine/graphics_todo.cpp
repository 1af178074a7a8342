// Stands in until the real canvases and graphics are there; this file goes then.
#include "engine/graphics.h"

COMPONENT(engine::Canvas, Component) { FIELDS(mode, sorting, answers) }
COMPONENT(engine::Graphic, Component) { FIELDS(color, touchable) }
COMPONENT(engine::Picture, engine::Graphic) { FIELDS(sprite, fill, fillFrom, keepAspect, border) }
COMPONENT(engine::Label, engine::Graphic) { FIELDS(text, fontSize, align, bold, wrap, fit, rich, outline) }
COMPONENT(engine::Clip, Component) {}
COMPONENT(engine::Fade, Component) { FIELDS(alpha, answers) }

namespace engine {

Vector2 Canvas::ToScreen(const Vector3& world) const { return {world.x, world.y}; }
Vector3 Canvas::ToWorld(Vector2 screen) const { return {screen.x, screen.y, 0}; }

static void Collect(const SceneObject& object, std::vector<Canvas*>& found) {
  for (SceneObject* child : object.children()) {
    auto* canvas = child->Get<Canvas>();
    if (canvas && canvas->shown()) found.push_back(canvas);
    if (!canvas) Collect(*child, found);
  }
}

std::vector<Canvas*> Canvas::InOrder() {
  std::vector<Canvas*> all;
  Collect(SceneObject::Root(), all);
  std::ranges::stable_sort(all, {}, [](const Canvas* one) { return *one->sorting; });
  return all;
}

Vector2 Picture::SpriteSize() const { return {}; }
void Picture::SetNativeSize() {}
Vector2 Label::TextSize() const { return TextSize(0); }
Vector2 Label::TextSize(float) const { return {*fontSize * 0.5f * static_cast<float>(text->size()), *fontSize}; }
Vector2 Label::Place(size_t at) const { return {static_cast<float>(at) * *fontSize * 0.5f, 0}; }
void Label::OnMade(const std::string& field) { text = field; }

}  // namespace engine
