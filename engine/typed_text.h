#pragma once
#include "engine/scene.h"

namespace engine {

// Motion::TypeText adds this component to a label whose text appears letter by letter. The label then draws each letter
// at its place in the complete text. Without this component, the letters of a centred text would move whenever another
// letter appears.
class TypedText : public Component {
 public:
  // The letters that have appeared so far, and all tags of the complete text, such as <b>. Motion::TypeText gives the
  // label the same text. If other code changes the label's text, the label shows the new text at once, and ignores this
  // component.
  std::string part;
  std::string whole;  // the complete text, which the label shows in the end
  size_t end = 0;     // byte index in `whole` after the last letter that has appeared

  void AdjustLook(Look& look) override;
};

}  // namespace engine
