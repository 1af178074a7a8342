#pragma once
// Pictures are short SVG texts that use colours from one palette, and parts that are drawn once.
#include <array>

#include "content/tool/lists.h"

namespace content {

using Rgb = std::array<int, 3>;

// Additions to SVG:
//   $fox, $fox-light, $fox-dark-dark            a colour of the palette, and shades of it
//   <part name="ear" fur="fox"> … </part>       defines a part, which uses {fur} with the default "fox"
//   <use part="ear" fur="ash" transform="…"/>   draws the part; transform and opacity work as in SVG
class Sketches {
 public:
  void ReadPalette(std::string_view text);  // a line for each colour: its name and #rrggbb
  void ReadParts(std::string_view text);
  std::map<std::string, Values> Parts() const;  // names and default values

  // Returns plain SVG. Throws, naming what is wrong.
  std::string Draw(std::string_view sketch, const Values& values) const;
  std::string Paint(std::string_view text) const;  // "$fox-dark" becomes "#rrggbb"

 private:
  struct Part {
    Values defaults;
    std::string drawing;
  };
  std::string Expand(std::string_view sketch, int depth) const;

  std::map<std::string, Rgb, std::less<>> colors_;
  std::map<std::string, Part, std::less<>> parts_;
};

}  // namespace content
