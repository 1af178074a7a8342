#pragma once
#include "engine/scene.h"

namespace engine {

// Used by Motion::Type on the label of the same object. While the label shows `part`, its letters are placed as in the
// whole text, so that they don't move when more are typed. Any other text is shown normally.
class TypedText : public Component {
 public:
  std::string part, whole;
  size_t end = 0;  // of the typed letters, as a byte of `whole`

  void OnLook(Look& look) override;
};

}  // namespace engine
