#pragma once
#include "engine/scene.h"

namespace engine {

// Motion::Type adds this component to a label's object, to show the label's text letter by letter. While the label's
// text is `part`, its letters are drawn where they are in the whole text, so that they don't move when more letters
// appear. Any other text is drawn normally.
class TypedText : public Component {
 public:
  std::string part, whole;
  size_t end = 0;  // byte index in `whole`, after the last letter that is shown

  void OnLook(Look& look) override;
};

}  // namespace engine
