#pragma once
#include <string>

namespace content {

// Converts the contents of an SVG file to those of a PNG file. Stores the SVG's attribute `border` in the PNG file. It
// is the number of pixels at each side that keep their size when the game stretches the picture.
std::string SvgToPng(const std::string& svg);

}  // namespace content
