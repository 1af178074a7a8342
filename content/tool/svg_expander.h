#pragma once
// The pictures of content/ are written in SVG with additions: colours of a common palette, and shared parts. This file
// has the class that turns them into plain SVG.
#include <array>

#include "content/tool/lists.h"

namespace content {

using Rgb = std::array<int, 3>;

// Pictures and parts can contain these additions to SVG:
//   $fox                                        the colour "fox" of the palette
//   $fox-light, $fox-dark, $fox-dark-dark       a lighter shade of this colour, a darker one, and an even darker one
//   <part name="ear" fur="fox"> … </part>       defines the part "ear" with the parameter `fur`, whose default
//                                               is "fox". In the part, {fur} is replaced with the parameter's
//                                               value. So ${fur} becomes $fox, which is a colour of the palette.
//   <use part="ear" fur="ash" transform="…"/>   draws the part "ear", and sets its parameter `fur` to "ash". The
//                                               attributes transform and opacity work as in SVG.
class SvgExpander {
 public:
  void ReadPalette(std::string_view text);                // `text` has a line for each colour: its name and #rrggbb
  void ReadParts(std::string_view text);                  // ignores everything outside the parts, such as comments
  std::map<std::string, Values> DefaultsOfParts() const;  // the default values of each part, by the part's name

  // Returns the picture as plain SVG. Replaces each placeholder, such as {rating}, with the value of that name. Throws
  // if the picture has a mistake.
  std::string Expand(std::string_view picture, const Values& values) const;
  std::string ReplaceColors(std::string_view text) const;  // replaces names such as "$fox-dark" with "#rrggbb"

 private:
  struct Part {
    Values defaults;
    std::string svg;
  };
  std::string ReplaceParts(std::string_view svg, int depth) const;  // `depth` is the number of enclosing parts

  std::map<std::string, Rgb, std::less<>> colors_;
  std::map<std::string, Part, std::less<>> parts_;
};

}  // namespace content
