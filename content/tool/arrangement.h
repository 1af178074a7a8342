#pragma once
// Expands the short form in which templates and scenes are written.
#include <functional>
#include <string>
#include <string_view>

namespace content {

// The short form adds these members to an object:
//   "use": "GoldButton"         the entry of that name in widgets.json; the object's own members override the entry's,
//                               and children with the same name are merged; works also for a component's value, such
//                               as the curve of a motion
//   "at": [x, y], "size": [w, h], "from": "TopLeft"         position, counted from that point of the parent, and size
//   "fill": 20 or [left, top, right, bottom]                the parent's area less these margins
//   "sprite": "Panel/Paper"     of the object's Picture
//   "text": "…"                 of the object's Label, or of its child "Text"
//   "key": "Button_Ok"          ID of the text that replaces it in the player's language
//   "Button": {…}               a component, without "components" around it; a Button, Toggle or Dropdown gets the
//                               sound of a click, unless the object has a UIButtonSound of its own
// Any colour can be written as "$ink" or "$ink/0.5": a colour of the palette, and its opacity.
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
