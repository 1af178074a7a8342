#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// Returns an Ogg Vorbis file, which has a tenth of the samples' size and exactly their length.
std::string ToOgg(const std::array<Samples, 2>& channels);

}  // namespace content
