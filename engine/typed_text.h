#pragma once
#include "engine/scene.h"

namespace engine {

// Motion::TypeText adds this component to a label whose text appears letter by letter. TypedText keeps each letter at
// its place in the whole text. Otherwise, the letters would move while more of them appear.
class TypedText : public Component {
 public:
  // The part of the text that has appeared so far. Motion::TypeText also puts it into the label. TypedText has no
  // effect while the label has another text.
  std::string part;
  std::string whole;  // the text that the label shows in the end
  size_t end = 0;     // byte index in `whole`, after the last letter that is shown now

  void OnLook(Look& look) override;
};

}  // namespace engine
