#pragma once
#include <string>

namespace content {

// The same sound in a quarter of the bytes, with a hiss that music covers: Microsoft's ADPCM, which is decoded in no
// time.
std::string ToSmallWav(const std::string& wav);

}  // namespace content
