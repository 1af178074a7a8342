#pragma once
#include <string>

namespace content {

// A WAV file from a line such as "120 bell C5 E5/2 G5*2 | bass C2*4": the beats of a minute, then the voices, which
// play together. A voice is an instrument and its notes, of one beat each. "C5*2" lasts twice as long and "C5/2" half
// as long, "C4+E4" are two at once, "C4~E4~G4*4" a chord broken into half beats, "C5>C6" slides, "-" is a rest, "F#3"
// and "Bb3" are the black keys, and "x8" after a note, or after several in brackets, plays it eight times. A number
// from 1 to 9 before the instrument is its loudness. "loop" after the beats makes it music that begins again, whose
// voices last equally long; "soft" a sound that many make at once.
std::string ToWav(const std::string& line);

}  // namespace content
