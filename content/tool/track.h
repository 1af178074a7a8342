#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace content {

struct Instrument;
const Instrument* FindInstrument(std::string_view name);

// What is played, until it is a WAV file.
class Track {
 public:
  static constexpr int Rate = 22050;

  struct Note {
    float from, to;        // half tones above C0
    double start, length;  // seconds
    float loudness;
  };
  void Play(const Instrument& instrument, const Note& note);

  enum class Kind { Music, Sound, Soft };       // the last for what many do at once
  std::string ToWav(Kind kind, double length);  // seconds, after which music begins again

 private:
  float Noise();  // -1 ... 1

  std::vector<float> samples_;
  unsigned noise_ = 1;
};

}  // namespace content
