#pragma once
#include <string>

namespace content {

// Draws an SVG picture into a PNG file, and returns the file. The SVG's attribute `border` tells how many pixels at
// each side keep their size when the game stretches the picture; it becomes a text in the PNG file.
std::string SvgToPng(const std::string& svg);

}  // namespace content
