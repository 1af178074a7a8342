#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// Returns an Ogg Vorbis file. It is exactly as long as the samples, so that music can repeat without a gap.
std::string ToOgg(const std::array<Samples, 2>& channels);

}  // namespace content
