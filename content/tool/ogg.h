#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// A file of Ogg Vorbis, which is a tenth as large as the samples, and exactly as long.
std::string ToOgg(const std::array<Samples, 2>& ears);

}  // namespace content
