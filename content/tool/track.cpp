#include "content/tool/track.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>
#include <utility>

#include "engine/bytes.h"

namespace content {

struct Instrument {
  struct Overtone {
    float ratio, loudness;  // compared with the note itself
  };
  std::vector<Overtone> overtones;
  float attack;                      // seconds until full
  float fade = 0;                    // seconds until an A4 has lost two thirds; 0 holds for the note's length
  float noise = 0;                   // around the note's pitch
  float drop = 0;                    // half tones that it sinks when struck
  float sway = 0;                    // half tones up and down, of a long note
  std::vector<float> players = {1};  // how they are tuned
};

namespace {

const std::map<std::string, Instrument, std::less<>> Instruments{
    {"bell", {{{1, 1}, {2, 0.12f}, {3, 0.22f}, {5.4f, 0.08f}}, 0.003f, 0.42f}},
    {"pluck", {{{1, 1}, {2, 0.55f}, {3, 0.28f}, {4, 0.16f}, {5, 0.08f}, {6, 0.04f}}, 0.004f, 0.34f}},
    {"flute", {{{1, 1}, {2, 0.2f}, {3, 0.07f}, {4, 0.02f}}, 0.06f, 0, 0.05f, 0, 0.14f}},
    {"reed", {{{1, 1}, {2, 0.08f}, {3, 0.32f}, {4, 0.04f}, {5, 0.09f}, {7, 0.02f}}, 0.04f, 0, 0.02f, 0, 0.09f}},
    {"strings", {{{1, 1}, {2, 0.45f}, {3, 0.25f}, {4, 0.14f}, {5, 0.08f}, {6, 0.04f}}, 0.16f, 0, 0, 0, 0.08f,
                    {0.9965f, 1, 1.004f}}},
    {"horn", {{{1, 1}, {2, 0.6f}, {3, 0.36f}, {4, 0.18f}, {5, 0.08f}}, 0.045f, 0, 0, 0, 0.06f, {0.9985f, 1.0015f}}},
    {"bass", {{{1, 1}, {2, 0.5f}, {3, 0.2f}, {4, 0.06f}}, 0.006f, 0.22f}},
    {"wood", {{{1, 1}, {3.9f, 0.25f}, {9.2f, 0.06f}}, 0.002f, 0.075f}},
    {"drum", {{{1, 1}, {1.6f, 0.35f}, {2.2f, 0.15f}}, 0.002f, 0.045f, 0.5f, 7}},
    {"brush", {{}, 0.006f, 0.045f, 3}},
    {"wind", {{}, 0.15f, 0, 3}},
};

float Frequency(float pitch) { return 16.3516f * std::exp2(pitch / 12); }

float Sine(double turns) {
  static const std::array<float, 4096> table = [] {
    std::array<float, 4096> sine{};
    for (size_t i = 0; i < sine.size(); ++i)
      sine[i] = static_cast<float>(std::sin(2 * std::numbers::pi * static_cast<double>(i) / 4096));
    return sine;
  }();
  return table[static_cast<size_t>(turns * 4096) % table.size()];
}

// The echoes of a small room, which lose their high tones. A loop is heard twice, so that its end sounds on in its
// beginning.
void AddRoom(std::vector<float>& samples, float share, int rounds) {
  std::vector<float> room(samples.size());
  float sign = share;
  for (const size_t way : {509, 601, 683, 773, 857, 947, 1031, 1117}) {
    std::vector<float> echo(way);
    size_t at = 0;
    float dull = 0;
    for (int round = 0; round < rounds; ++round)
      for (size_t i = 0; i < samples.size(); ++i, at = (at + 1) % way) {
        if (round == rounds - 1) room[i] += sign * echo[at];
        dull += (echo[at] - dull) * 0.5f;
        echo[at] = samples[i] + dull * 0.74f;
      }
    sign = -sign;
  }
  for (size_t i = 0; i < samples.size(); ++i) samples[i] += room[i];
}

// How loud it seems at its loudest, through a phone's loudspeaker, which leaves out the low tones.
float Loudness(const std::vector<float>& samples, size_t window) {
  float low = 0, energy = 0, most = 0;
  for (size_t i = 0; i < samples.size(); ++i) {
    low += (samples[i] - low) * 0.07f;
    energy += (samples[i] - low) * (samples[i] - low);
    if ((i + 1) % window == 0 || i + 1 == samples.size()) most = std::max(most, std::exchange(energy, 0.f));
  }
  return std::sqrt(most / static_cast<float>(window));
}

}  // namespace

const Instrument* FindInstrument(std::string_view name) {
  const auto found = Instruments.find(name);
  return found == Instruments.end() ? nullptr : &found->second;
}

float Track::Noise() {
  noise_ = noise_ * 1664525 + 1013904223;
  return static_cast<float>(noise_ >> 8) / 8388608.f - 1;
}

void Track::Play(const Instrument& instrument, const Note& note) {
  constexpr float Held = 0.14f, End = 0.0067f;  // seconds that a held note takes to end; what is left after five fades
  const auto length = static_cast<float>(note.length);
  const float fade = instrument.fade * std::exp2((57 - note.from) / 30);  // high notes are shorter
  const auto begin = static_cast<size_t>(note.start * Rate);
  const auto count = static_cast<size_t>((fade > 0 ? fade * 5 : length + Held) * Rate);
  if (samples_.size() < begin + count) samples_.resize(begin + count);
  const float loudness = note.loudness * (1 + 0.07f * Noise());  // no two notes of a player are alike

  std::vector<double> turns(count);
  std::vector<float> volume(count);
  double turned = 0;
  float low = 0, band = 0;
  for (size_t i = 0; i < count; ++i) {
    const float time = static_cast<float>(i) / Rate, rise = std::min(1.f, time / instrument.attack);
    volume[i] = loudness * rise * rise * (3 - 2 * rise);
    if (fade == 0) {
      const float left = std::clamp((length + Held - time) / Held, 0.f, 1.f);
      volume[i] *= left * left;
    }
    const float pitch = note.from + (note.to - note.from) * std::min(1.f, time / length) +
                        instrument.drop * std::exp(-time * 30) +
                        instrument.sway * Sine(time * 5.1) * std::clamp(time * 2 - 0.3f, 0.f, 1.f);
    const float frequency = Frequency(pitch);
    turned += frequency / Rate;
    turns[i] = turned;
    if (instrument.noise == 0) continue;
    const float reach = 2 * Sine(std::min(frequency / Rate, 0.2f) / 2);
    low += reach * band;
    band += reach * (Noise() - low - 0.8f * band);
    const float faded = fade > 0 ? (std::exp(-time / fade) - End) / (1 - End) : 1;
    samples_[begin + i] += instrument.noise * volume[i] * faded * band * 0.3f;
  }
  const float highest = Frequency(std::max(note.from, note.to) + instrument.drop);
  for (const auto& [ratio, part] : instrument.overtones) {
    if (highest * ratio > Rate * 0.45f) continue;  // it would come back as another tone
    const float fading = fade > 0 ? std::exp(-std::pow(ratio, 0.8f) / (fade * Rate)) : 1;
    for (const float tuning : instrument.players) {
      float faded = part / static_cast<float>(instrument.players.size());
      const float end = fade > 0 ? faded * End : 0;
      for (size_t i = 0; i < count; ++i, faded *= fading)
        samples_[begin + i] += volume[i] * std::max(0.f, faded - end) * Sine(turns[i] * ratio * tuning);
    }
  }
}

std::string Track::ToWav(Kind kind, double length) {
  const bool loops = kind == Kind::Music;
  if (loops) {
    // What sounds on past the end belongs to the beginning.
    const auto loop = static_cast<size_t>(length * Rate);
    for (size_t i = loop; i < samples_.size(); ++i) samples_[i % loop] += samples_[i];
    samples_.resize(loop);
  } else {
    samples_.resize(samples_.size() + Rate / 2);
  }
  AddRoom(samples_, loops ? 0.09f : 0.05f, loops ? 2 : 1);

  // All of a kind are equally loud, and the music stays below what is done.
  const float wanted = loops ? 0.06f : kind == Kind::Soft ? 0.09f : 0.17f;
  float peak = 0.001f;
  for (const float sample : samples_) peak = std::max(peak, std::abs(sample));
  const float heard = Loudness(samples_, loops ? samples_.size() : Rate / 10);
  const float gain = std::min(wanted / std::max(heard, 0.001f), (kind == Kind::Soft ? 0.4f : 0.65f) / peak);
  if (!loops) {
    while (samples_.size() > Rate / 20 && std::abs(samples_.back()) * gain < 0.002f) samples_.pop_back();
    const size_t end = std::min<size_t>(samples_.size(), Rate / 50);
    for (size_t i = 0; i < end; ++i)
      samples_[samples_.size() - 1 - i] *= static_cast<float>(i) / static_cast<float>(end);
  }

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
  for (const float sample : samples_) wav.Number(static_cast<std::int16_t>(std::lround(sample * gain * 32767)));
  return std::move(wav.bytes);
}

}  // namespace content
