#include "engine/typed_text.h"

#include "engine/draw.h"

COMPONENT(engine::TypedText, Component) {}

namespace engine {

void TypedText::AdjustLook(Look& look) { look.effects.typed = this; }

}  // namespace engine
