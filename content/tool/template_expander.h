#pragma once
// Expands the short form of the templates and scenes in content/ to the JSON that the engine reads.
#include <functional>
#include <string>
#include <string_view>

namespace content {

// In the short form, an object can have these additional members:
//   "use": "GoldButton"       copies the entry "GoldButton" of widgets.json. The object's own members override the
//                             copied members. Children with the same name are merged. "use" also works in the fields
//                             of components: "curve": {"use": "Spring"}
//   "size": [w, h]            width and height
//   "at": [x, y]              position relative to the parent's centre, or to the point that "from" names
//   "from": "TopLeft"         the point to which "at" is relative: a corner of the parent, or the middle of a side,
//                             such as "Top"
//   "fill": 20                covers the parent, except for a margin of 20 or of [left, top, right, bottom]
//   "sprite": "Panel/Paper"   the picture that the object shows: a path below "Picture/"
//   "text": "…"               the text that the object shows. It is written to the object's Label. If there is none, it
//                             is written to the child "Text". If there is no such child, the object gets a Label.
//   "key": "Button_Ok"        the ID of a text in the data tables. The game shows this text, in the player's language,
//                             instead of "text".
//   "Button": {…}             a component; short for "components": {"Button": {…}}. A Button, Toggle or Dropdown also
//                             gets a UIButtonSound with the sound of a click, unless the object already has a
//                             UIButtonSound.
// Any colour can be written as "$ink" or "$ink/0.5": the name of a colour in palette.txt, and an opacity.
class TemplateExpander {
 public:
  // `color_to_hex` converts the name of a colour, such as "$ink", to "#rrggbb".
  TemplateExpander(std::string_view widgets_json, std::function<std::string(std::string_view)> color_to_hex);

  std::string Expand(std::string_view json) const;  // throws if `json` has a mistake

 private:
  std::string widgets_json_;
  std::function<std::string(std::string_view)> color_to_hex_;
};

}  // namespace content
