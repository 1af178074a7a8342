#pragma once
#include <string>

namespace content {

// Converts the contents of an SVG file to those of a PNG file. The PNG file also stores the SVG's attribute `border`:
// how many pixels at each side keep their size when the game stretches the picture.
std::string SvgToPng(const std::string& svg);

}  // namespace content
