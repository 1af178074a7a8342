#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// Plays a line such as "120 bell C5 E5/2 G5*2 | bass C2*4", and returns the left and right channel. The line has the
// beats per minute and the voices, which play together. A voice is an instrument and its notes, of one beat each.
//
//   C5*2 C5/2 C5*3/2   twice as long, half as long, one and a half
//   F#3 Bb3 -          black keys, and a rest
//   C4+E4 C5>C6        two at once; a slide
//   C5x8 (C5 E5/2)x8   eight times
//   7                  loudness of the notes that follow, 1 to 9; 5 is the default
//
// Words after the beats per minute: "loop" is for music that repeats, and needs voices of equal length; "swing" delays
// each second half beat; "soft" is for sounds that play often, or many at once.
//
// The voice "chords" is silent: "C*4 Am*4 G7*2". Other voices can play notes of the current chord:
//   r2 f2              its root and fifth for a bass; the r2 lies between E2 and Eb3
//   a4 b4 c4 d4        its tones from C4 on, the lowest first
std::array<Samples, 2> Play(const std::string& line);

std::string ToOgg(const std::string& line);

}  // namespace content
