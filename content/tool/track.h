#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/audio.h"

namespace content {

struct Instrument;
const Instrument* FindInstrument(std::string_view name);  // null if there is none

using Samples = std::vector<float>;

// Collects the notes of a sound, and mixes them into a left and a right channel.
class Track {
 public:
  static constexpr int Rate = engine::Audio::Rate;  // samples per second

  struct Note {
    float start_pitch, end_pitch;  // half tones above C0; if they differ, the note slides
    double start, length;          // seconds
    float loudness;
  };
  enum class Kind {
    Music,  // repeats
    Sound,
    SoftSound,  // quieter, for sounds that play often, or many times at once
  };

  explicit Track(Kind kind) : kind_(kind) {}
  void AddNote(const Instrument& instrument, const Note& note);
  // Music repeats after `length` seconds. Other kinds ignore `length`, and end when their last note has faded.
  std::array<Samples, 2> Mix(double length) &&;

 private:
  const Kind kind_;
  std::array<Samples, 2> channels_;
  // A cache for notes that are played several times. The key is the instrument and all members of Note except `start`.
  std::map<std::tuple<const Instrument*, float, float, double, float>, Samples> samples_by_note_;
  unsigned random_state_ = 1;  // for small random differences in the notes' loudness and start
};

}  // namespace content
