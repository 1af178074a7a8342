#pragma once
#include <string>

namespace content {

// Takes the contents of an SVG file, and returns the contents of a PNG file with the same picture. The SVG's attribute
// `border` tells how many pixels at each side keep their size when the game stretches the picture. It is copied into
// the PNG file.
std::string SvgToPng(const std::string& svg);

}  // namespace content
