#pragma once
// Templates and scenes are written in short form, and packed in full.
#include <functional>
#include <string>
#include <string_view>

namespace content {

// An object may say, beside what templates know:
//   "use": "GoldButton"         what is written of that name in widgets.json; what the object itself says goes before,
//                               and children of one name are taken together; a component's value, such as the curve
//                               of a motion, can be written there, too
//   "at": [x, y], "size": [w, h], "from": "TopLeft"         where it stands, counted from that point of its parent
//   "fill": 20 or [left, top, right, bottom]                the parent's area less these margins
//   "sprite": "Panel/Paper"     the picture's; "text": "…"  the label's, or that of its child "Text"
//   "key": "Button_Ok"          of the text that takes its place in the player's language
//   "Button": {…}               a component, without "components" around it; what can be pressed clicks, unless the
//                               object has a UIButtonSound of its own
// "$ink" or "$ink/0.5" is a colour of the palette wherever a colour stands.
class Arrangement {
 public:
  // `paint` turns "$ink" into "#rrggbb".
  Arrangement(std::string_view widgets, std::function<std::string(std::string_view)> paint);

  std::string Expand(std::string_view text) const;  // throws, naming what is wrong

 private:
  std::string widgets_;
  std::function<std::string(std::string_view)> paint_;
};

}  // namespace content
