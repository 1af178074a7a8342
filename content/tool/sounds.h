#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// What both ears hear of a line such as "120 bell C5 E5/2 G5*2 | bass C2*4": the beats of a minute, then the voices,
// which play together. A voice is an instrument and its notes, of one beat each.
//
//   C5*2 C5/2 C5*3/2   twice as long, half as long, one and a half
//   F#3 Bb3 -          black keys, and a rest
//   C4+E4 C5>C6        two at once; a slide
//   C5x8 (C5 E5/2)x8   eight times
//   7                  from here on so loud, 1 to 9; 5 is usual
//
// Words after the beats: "loop" makes it music that begins again, whose voices last equally long; "swing" has each
// second half beat come late; "soft" is for what many do at once, or again and again.
//
// The voice "chords" is silent: "C*4 Am*4 G7*2". Other voices can play along with it, whatever stands there:
//   r2 f2              its root and fifth, the r2 from E2 up to Eb3, as a bass plays
//   a4 b4 c4 d4        its tones from C4 on, the lowest first
std::array<Samples, 2> Play(const std::string& line);

std::string ToOgg(const std::string& line);

}  // namespace content
