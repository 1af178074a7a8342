#pragma once
#include <string>

#include "content/tool/track.h"

namespace content {

// Turns a line such as "120 bell C5 E5/2 G5*2 | bass C2*4" into samples for the left and the right channel. The line
// begins with the beats per minute. Then come the voices, which play together, with | between them. Each voice begins
// with the name of its instrument. Then come its notes:
//
//   C5                 lasts one beat
//   C5*2 C5/2 C5*3/2   lasts two beats, half a beat, one and a half beats
//   F#3 Bb3 -          a sharp, a flat, and a rest
//   C4+E4 C5>C6        two notes at once; a note that slides to another pitch
//   C5x8 (C5 E5/2)x8   repeats the note, or the notes in parentheses, eight times
//   7                  loudness of the notes that follow, from 1 to 9; 5 if none is given. It can also stand before the
//                      name of the instrument.
//
// These words can stand after the beats per minute:
//   loop               for music that repeats; its voices must be equally long
//   swing              plays a swing rhythm: notes that begin between two beats start a little later
//   soft               makes the sound quieter, for sounds that play often or several times at once
//
// A voice such as "chords C*4 Am*4 G7*2" is silent, but sets the chords for the voices after it. In these voices,
// lower-case letters stand for the notes of the current chord:
//   a4 b4 c4 d4        the four lowest notes of the chord from C4 upwards. For the chord Am, these are C4, E4, A4 and
//                      C5. The letters don't stand for the pitches A to D. a5 to d5 are counted from C5.
//   r2 f2              the chord's root and fifth as bass notes, between E2 and Eb3
std::array<Samples, 2> Synthesize(const std::string& line);

std::string NotesToOgg(const std::string& line);  // synthesizes the line, and returns it as an Ogg Vorbis file

}  // namespace content
