#pragma once
#include "engine/scene.h"

namespace engine {

// Motion::Type adds this component to a label whose text appears letter by letter. TypedText keeps each letter at
// its place in the whole text. Otherwise, the letters would move while more of them appear.
class TypedText : public Component {
 public:
  std::string part;   // the label's text as Motion::Type set it; if other code changes it, TypedText has no effect
  std::string whole;  // the text that the label shows in the end
  size_t end = 0;     // byte index in `whole`, after the last letter that is shown now

  void OnLook(Look& look) override;
};

}  // namespace engine
