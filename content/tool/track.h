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
const Instrument* FindInstrument(std::string_view name);

using Samples = std::vector<float>;

// Collects the notes of a sound, and mixes them into a left and a right channel.
class Track {
 public:
  static constexpr int Rate = engine::Audio::Rate;

  struct Note {
    float from, to;        // half tones above C0
    double start, length;  // seconds
    float loudness;
  };
  enum class Kind { Music, Sound, Soft };  // Soft: plays often, or many at once

  explicit Track(Kind kind) : kind_(kind) {}
  void Play(const Instrument& instrument, const Note& note);
  std::array<Samples, 2> Mix(double length) &&;  // seconds after which music repeats; other kinds ignore them

 private:
  const Kind kind_;
  std::array<Samples, 2> channels_;
  // A cache: each note is made once, however often it is played.
  std::map<std::tuple<const Instrument*, float, float, double, float>, Samples> notes_;
  unsigned random_state_ = 1;  // for small differences between notes
};

}  // namespace content
