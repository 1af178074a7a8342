#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// Returns the bytes of an Ogg Vorbis file. The sound is exactly as long as the samples, so that music can repeat
// without a gap.
std::string ToOgg(const std::array<Samples, 2>& channels);

}  // namespace content
