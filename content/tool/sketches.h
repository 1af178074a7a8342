#pragma once
// Pictures are short SVG texts in the words of this file's owner: colours of one palette, and parts drawn once.
#include <array>

#include "content/tool/lists.h"

namespace content {

using Rgb = std::array<int, 3>;

// What SVG does not know:
//   $fox, $fox-light, $fox-dark, …      a colour of the palette, and its shades, also of each other
//   <part name="ear" fur="fox"> … </part>       in a file of parts: draws with {fur}, whose usual value is "fox"
//   <use part="ear" fur="ash" transform="…"/>   draws it; transform and opacity are SVG's own
class Sketches {
 public:
  void ReadPalette(std::string_view text);  // a line for each colour: its name and #rrggbb
  void ReadParts(std::string_view text);
  std::map<std::string, Values> Parts() const;  // their names and usual values

  // Plain SVG. Throws, naming what is wrong.
  std::string Draw(std::string_view sketch, const Values& values) const;
  std::string Paint(std::string_view text) const;  // "$fox-dark" becomes "#rrggbb"

 private:
  struct Part {
    Values usual;
    std::string drawing;
  };
  std::string Expand(std::string_view sketch, int depth) const;

  std::map<std::string, Rgb, std::less<>> colors_;
  std::map<std::string, Part, std::less<>> parts_;
};

}  // namespace content
