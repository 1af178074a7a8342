#pragma once
#include "engine/scene.h"

namespace engine {

// Motion::Type adds this component to a label whose text appears letter by letter. Thanks to it, the letters are drawn
// where they will be in the whole text, so that they don't move when more of them appear. Has no effect once other
// code has changed the label's text.
class TypedText : public Component {
 public:
  std::string part;   // the text that the label shows now
  std::string whole;  // the text that it shows in the end
  size_t end = 0;     // byte index in `whole`, after the last letter that is shown now

  void OnLook(Look& look) override;
};

}  // namespace engine
