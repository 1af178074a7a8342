#include "content/tool/sounds.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <sstream>
#include <vector>

#include "engine/bytes.h"

namespace content {
namespace {

constexpr int Rate = 22050;

// One period of a tone.
class Wave {
 public:
  Wave(std::initializer_list<float> overtones) {  // loudness of each, the base tone first
    for (size_t i = 0; i < samples_.size(); ++i) {
      const double at = 2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(samples_.size());
      float tone = 0;
      for (const float loudness : overtones) samples_[i] += loudness * static_cast<float>(std::sin(at * ++tone));
    }
  }
  float At(double phase) const { return samples_[static_cast<size_t>(phase * 2048) % 2048]; }

 private:
  std::array<float, 2048> samples_{};
};

struct Instrument {
  Wave wave;
  float attack, fade;  // seconds until full, and until it has lost two thirds; 0 holds for the note's length
  float noise = 0;
  float bend = 1;  // of the frequency while it fades
};

const std::map<std::string, Instrument, std::less<>> Instruments{
    {"bell", {{1, 0, 0.45f, 0, 0.25f, 0, 0.1f}, 0.002f, 0.28f}},
    {"pluck", {{1, 0.5f, 0.3f, 0.15f, 0.08f}, 0.002f, 0.16f}},
    {"flute", {{1, 0.12f, 0.06f}, 0.05f, 0, 0.02f}},
    {"strings", {{1, 0.5f, 0.33f, 0.25f, 0.2f, 0.16f}, 0.12f, 0}},
    {"horn", {{1, 0.7f, 0.5f, 0.35f, 0.2f}, 0.03f, 0}},
    {"bass", {{1, 0.35f, 0.1f}, 0.005f, 0.35f}},
    {"wood", {{1, 0, 0.2f}, 0.001f, 0.035f}},
    {"drum", {{1}, 0.001f, 0.12f, 0.15f, 0.4f}},
    {"brush", {{0}, 0.004f, 0.05f, 1}},
    {"wind", {{0.05f}, 0.15f, 0, 1}},
};

// Half tones above C0, from a text such as "F#3".
float Pitch(std::string_view name) {
  constexpr std::string_view Keys = "C D EF G A B";
  const size_t key = name.empty() || name[0] == ' ' ? Keys.npos : Keys.find(name[0]);
  const int black = name.size() == 3 ? (name[1] == '#') - (name[1] == 'b') : 0;
  if (key == Keys.npos || name.size() != 2u + (black != 0) || name.back() < '0' || name.back() > '9')
    throw std::runtime_error("there is no note " + std::string(name));
  return static_cast<float>(static_cast<int>(key) + black + 12 * (name.back() - '0'));
}
float Frequency(float pitch) { return 16.3516f * std::exp2(pitch / 12); }

class Track {
 public:
  // Sounds on for a while after its length when the instrument fades.
  void Play(const Instrument& instrument, float loudness, float from, float to, double start, double length) {
    const double rest = instrument.fade > 0 ? instrument.fade * 5 : 0.06;
    const auto begin = static_cast<size_t>(start * Rate), count = static_cast<size_t>((length + rest) * Rate);
    if (samples_.size() < begin + count) samples_.resize(begin + count);
    const float fading = instrument.fade > 0 ? std::exp(-1 / (instrument.fade * Rate)) : 1;
    double phase = 0;
    float faded = 1, frequency = Frequency(from);
    for (size_t i = 0; i < count; ++i, faded *= fading) {
      const auto time = static_cast<float>(i) / Rate;
      float volume = faded * std::min(1.f, time / instrument.attack);
      if (instrument.fade == 0)
        volume *= std::clamp(1 - (time - static_cast<float>(length)) / static_cast<float>(rest), 0.f, 1.f);
      if (from != to) frequency = Frequency(from + (to - from) * std::min(1.f, time / static_cast<float>(length)));
      phase += frequency * (instrument.bend + (1 - instrument.bend) * faded) / Rate;
      noise_state_ = noise_state_ * 1664525 + 1013904223;
      smooth_noise_ += (static_cast<float>(noise_state_ >> 8) / 8388608.f - 1 - smooth_noise_) * 0.5f;
      samples_[begin + i] += loudness * volume * (instrument.wave.At(phase) + smooth_noise_ * instrument.noise);
    }
  }

  std::string Finish(size_t loop) {
    // What sounds on past the end of a piece belongs to its beginning, where a loop goes on.
    if (loop > 0 && samples_.size() > loop) {
      for (size_t i = loop; i < samples_.size(); ++i) samples_[i % loop] += samples_[i];
      samples_.resize(loop);
    }
    float loudest = 0.001f;
    for (const float sample : samples_) loudest = std::max(loudest, std::abs(sample));
    engine::ByteWriter wav;
    const auto size = static_cast<std::uint32_t>(samples_.size() * 2);
    wav.bytes = "RIFF";
    wav.Number(size + 36);
    wav.bytes += "WAVEfmt ";
    wav.Number(std::uint32_t{16}), wav.Number(std::uint16_t{1}), wav.Number(std::uint16_t{1});
    wav.Number(std::uint32_t{Rate}), wav.Number(std::uint32_t{Rate * 2});
    wav.Number(std::uint16_t{2}), wav.Number(std::uint16_t{16});
    wav.bytes += "data";
    wav.Number(size);
    for (const float sample : samples_) wav.Number(static_cast<std::int16_t>(sample / loudest * 26000));
    return std::move(wav.bytes);
  }

 private:
  std::vector<float> samples_;
  std::uint32_t noise_state_ = 1;
  float smooth_noise_ = 0;
};

// Takes the number behind the mark off the note's end.
int TakeNumber(std::string& note, char mark) {
  const size_t at = note.rfind(mark);
  if (at == note.npos) return 1;
  const int number = std::stoi(note.substr(at + 1));
  note.resize(at);
  if (number < 1) throw std::runtime_error("a note can't last so long");
  return number;
}

// "(C3 C3/2)x8" as the notes that it stands for.
std::string Unfold(std::string line) {
  for (size_t begin = line.find('('); begin != line.npos; begin = line.find('(', begin)) {
    const size_t end = line.find(")x", begin);
    if (end == line.npos) throw std::runtime_error("a group ends in )x and how often it is played");
    const std::string notes = line.substr(begin + 1, end - begin - 1) + " ";
    size_t digits = 0;
    std::string all;
    for (int times = std::stoi(line.substr(end + 2), &digits); times > 0; --times) all += notes;
    line.replace(begin, end + 2 + digits - begin, all);
  }
  return line;
}

}  // namespace

std::string ToWav(const std::string& line) {
  Track track;
  std::istringstream words(Unfold(line));
  double beats = 0, longest = 0;
  if (!(words >> beats) || beats < 20) throw std::runtime_error("a sound begins with its beats per minute");
  const double beat = 60 / beats;
  const Instrument* instrument = nullptr;
  float loudness = 1;
  double time = 0;
  bool loops = false;
  for (std::string word; words >> word;) {
    if (word == "|") {
      instrument = nullptr, loudness = 1, time = 0;
    } else if (word == "loop") {
      loops = true;
    } else if (!instrument && word.size() == 1 && word[0] >= '1' && word[0] <= '9') {
      loudness = static_cast<float>(word[0] - '0') / 5;
    } else if (!instrument) {
      const auto found = Instruments.find(word);
      if (found == Instruments.end()) throw std::runtime_error("there is no instrument " + word);
      instrument = &found->second;
    } else {
      const int times = TakeNumber(word, 'x'), parts = TakeNumber(word, '/'), long_beats = TakeNumber(word, '*');
      const double length = beat * long_beats / parts;
      for (int i = 0; i < times; ++i, time += length) {
        if (word.find('~') != word.npos) {
          std::vector<float> broken;
          std::istringstream tones(word);
          for (std::string tone; std::getline(tones, tone, '~');) broken.push_back(Pitch(tone));
          for (size_t step = 0; static_cast<double>(step) * beat / 2 < length - 0.001; ++step) {
            const float pitch = broken[step % broken.size()];
            track.Play(*instrument, loudness, pitch, pitch, time + static_cast<double>(step) * beat / 2, beat / 2);
          }
          continue;
        }
        std::istringstream tones(word);
        for (std::string tone; word != "-" && std::getline(tones, tone, '+');) {
          const size_t slide = tone.find('>');
          const float from = Pitch(tone.substr(0, slide)),
                      to = slide == tone.npos ? from : Pitch(tone.substr(slide + 1));
          track.Play(*instrument, loudness, from, to, time, length);
        }
      }
      longest = std::max(longest, time);
    }
  }
  return track.Finish(loops ? static_cast<size_t>(longest * Rate) : 0);
}

}  // namespace content
