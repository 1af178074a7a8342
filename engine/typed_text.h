#pragma once
#include "engine/scene.h"

namespace engine {

// An effect on the label of the same object: while it shows the typed part of a longer text, each letter stands at
// once where it will stay. Another text is shown as it is.
class TypedText : public Component {
 public:
  std::string part, whole;
  size_t end = 0;  // of the letters that are typed, in the whole text

  void OnLook(Look& look) override;
};

}  // namespace engine
