#include "content/tool/track.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace content {

struct Instrument {
  struct Overtone {
    float ratio, loudness;  // compared with the note itself
  };
  std::vector<Overtone> overtones = {};
  float attack = 0.002f;             // seconds until full volume
  float fade = 0;                    // seconds until an A4 has lost two thirds; 0 holds for the note's length
  float knock = 0;                   // loudness of the finger, stick or tongue that begins a note
  float noise = 0;                   // loudness of noise around the note's pitch
  float drop = 0;                    // half tones by which the pitch falls at the start
  float vibrato = 0;                 // of long notes, in half tones
  float pan = 0;                     // place in music: -1 is left, 1 is right
  std::vector<float> players = {1};  // tuning of each player, as a factor
};

namespace {

// Low instruments have strong overtones: a phone's loudspeaker plays nothing below 300 Hz, and the ear adds the missing
// base tone.
const std::map<std::string, Instrument, std::less<>> Instruments{
    // struck and plucked
    {"bell", {.overtones = {{1, 1}, {2, 0.1f}, {3, 0.12f}, {4, 0.16f}, {6.3f, 0.05f}},
                 .fade = 0.38f,
                 .knock = 0.03f,
                 .pan = 0.4f}},
    {"box", {.overtones = {{1, 1}, {2, 0.3f}, {3, 0.05f}, {5.4f, 0.14f}, {8.9f, 0.05f}},
                .fade = 0.3f,
                .knock = 0.1f,
                .pan = 0.2f}},
    {"harp", {.overtones = {{1, 1}, {2, 0.5f}, {3, 0.3f}, {4, 0.12f}, {5, 0.09f}, {6, 0.05f}, {7, 0.03f}},
                 .attack = 0.003f,
                 .fade = 0.34f,
                 .knock = 0.05f,
                 .pan = -0.45f}},
    {"pizz", {.overtones = {{1, 1}, {2, 0.7f}, {3, 0.45f}, {4, 0.3f}, {5, 0.14f}, {6, 0.12f}, {7, 0.06f}, {8, 0.04f}},
                 .attack = 0.003f,
                 .fade = 0.11f,
                 .knock = 0.16f,
                 .pan = -0.35f}},
    {"bass", {.overtones = {{1, 0.8f}, {2, 1}, {3, 0.8f}, {4, 0.5f}, {5, 0.3f}, {6, 0.2f}, {7, 0.1f}},
                 .attack = 0.004f,
                 .fade = 0.26f,
                 .knock = 0.1f}},
    {"wood", {.overtones = {{1, 1}, {3.9f, 0.22f}, {9.2f, 0.05f}}, .fade = 0.06f, .knock = 0.12f, .pan = 0.5f}},
    {"drum", {.overtones = {{1, 1}, {1.6f, 0.5f}, {2.2f, 0.35f}, {3.5f, 0.25f}, {5.1f, 0.12f}},
                 .fade = 0.09f,
                 .knock = 0.5f,
                 .noise = 0.5f,
                 .drop = 7}},
    {"snap", {.overtones = {{1, 0.5f}, {2.7f, 0.3f}},
                 .attack = 0.001f,
                 .fade = 0.035f,
                 .knock = 0.3f,
                 .noise = 2,
                 .drop = 5,
                 .pan = -0.2f}},
    {"brush", {.attack = 0.003f, .fade = 0.04f, .noise = 1, .pan = 0.5f}},
    // blown and bowed
    {"flute", {.overtones = {{1, 1}, {2, 0.28f}, {3, 0.1f}, {4, 0.03f}},
                  .attack = 0.045f,
                  .knock = 0.03f,
                  .noise = 0.09f,
                  .vibrato = 0.14f,
                  .pan = 0.2f}},
    {"reed", {.overtones = {{1, 1}, {2, 0.06f}, {3, 0.5f}, {4, 0.07f}, {5, 0.2f}, {6, 0.05f}, {7, 0.08f}, {9, 0.03f}},
                 .attack = 0.025f,
                 .knock = 0.03f,
                 .noise = 0.02f,
                 .vibrato = 0.07f,
                 .pan = -0.1f}},
    {"bassoon", {.overtones = {{1, 0.7f}, {2, 1}, {3, 0.85f}, {4, 0.6f}, {5, 0.3f}, {6, 0.2f}, {7, 0.1f}, {8, 0.06f}},
                    .attack = 0.025f,
                    .knock = 0.05f,
                    .vibrato = 0.06f,
                    .pan = 0.3f}},
    {"horn", {.overtones = {{1, 1}, {2, 0.8f}, {3, 0.5f}, {4, 0.3f}, {5, 0.16f}, {6, 0.08f}, {7, 0.04f}},
                 .attack = 0.035f,
                 .knock = 0.04f,
                 .vibrato = 0.05f,
                 .pan = 0.3f,
                 .players = {0.9985f, 1.0015f}}},
    {"organ", {.overtones = {{1, 1}, {2, 0.55f}, {3, 0.35f}, {4, 0.3f}, {6, 0.1f}, {8, 0.08f}},
                  .attack = 0.012f,
                  .knock = 0.04f,
                  .noise = 0.03f,
                  .pan = 0.1f,
                  .players = {0.998f, 1.0025f}}},
    {"strings", {.overtones = {{1, 1}, {2, 0.5f}, {3, 0.35f}, {4, 0.2f}, {5, 0.14f}, {6, 0.08f}, {7, 0.05f}},
                    .attack = 0.12f,
                    .vibrato = 0.08f,
                    .pan = -0.5f,
                    .players = {0.9965f, 1, 1.004f}}},
    {"wind", {.attack = 0.12f, .noise = 1}},
};

float Frequency(float pitch) { return 16.3516f * std::exp2(pitch / 12); }

float Sine(double turns) {
  static const std::array<float, 8192> table = [] {
    std::array<float, 8192> sine{};
    for (size_t i = 0; i < sine.size(); ++i)
      sine[i] = static_cast<float>(std::sin(2 * std::numbers::pi * static_cast<double>(i) / 8192));
    return sine;
  }();
  return table[static_cast<size_t>(turns * 8192) % table.size()];
}

float Noise(unsigned& random_state) {  // -1 ... 1
  random_state = random_state * 1664525 + 1013904223;
  return static_cast<float>(random_state >> 8) / 8388608.f - 1;
}

float PeakLoudness(const Samples& samples, size_t window) {
  float energy = 0, max_energy = 0;
  for (size_t i = 0; i < samples.size(); ++i) {
    energy += samples[i] * samples[i];
    if ((i + 1) % window == 0 || i + 1 == samples.size()) {
      max_energy = std::max(max_energy, energy);
      energy = 0;
    }
  }
  return std::sqrt(max_energy / static_cast<float>(window));
}

Samples Make(const Instrument& instrument, const Track::Note& note) {
  constexpr auto Rate = static_cast<float>(Track::Rate);
  constexpr float ReleaseTime = 0.1f;   // seconds that a held note takes to end
  constexpr float Remainder = 0.0067f;  // part of the volume that is left after five times the fade
  const auto length = static_cast<float>(note.length);
  const float fade = instrument.fade * std::exp2((57 - note.from) / 30);  // high notes are shorter
  const auto count = static_cast<size_t>((fade > 0 ? fade * 5 : length + ReleaseTime) * Rate);
  Samples samples(count), volume(count);
  Samples bloom(count);  // relative volume of the overtones
  std::vector<double> phases(count);
  double phase = 0;
  float low = 0, band = 0;  // state of the band-pass filter for the noise
  float dull = 0;           // the noise without its high tones
  unsigned random_state = 1;
  for (size_t i = 0; i < count; ++i) {
    const float time = static_cast<float>(i) / Rate, rise = std::min(1.f, time / instrument.attack);
    volume[i] = note.loudness * rise * rise * (3 - 2 * rise);
    if (fade == 0) {  // held notes get a little quieter, and their overtones grow
      const float left = std::clamp((length + ReleaseTime - time) / ReleaseTime, 0.f, 1.f);
      volume[i] *= left * left * (0.8f + 0.2f * std::exp(-time * 5));
      bloom[i] = 1 - 0.5f * std::exp(-time / (2 * instrument.attack));
    } else {
      bloom[i] = 1;
    }
    const float pitch = note.from + (note.to - note.from) * std::min(1.f, time / length) +
                        instrument.drop * std::exp(-time * 30) +
                        instrument.vibrato * Sine(time * 5.1) * std::clamp(time * 2 - 0.5f, 0.f, 1.f);
    const float frequency = Frequency(pitch);
    phase += frequency / Rate;
    phases[i] = phase;
    const float noise = Noise(random_state);
    dull += (noise - dull) * 0.35f;
    samples[i] = instrument.knock * note.loudness * dull * std::min(1.f, time * 2000) * std::exp(-time * 220);
    const float cutoff = 2 * Sine(std::min(frequency / Rate, 0.2f) / 2);
    low += cutoff * band;
    band += cutoff * (noise - low - 0.8f * band);
    const float faded = fade > 0 ? (std::exp(-time / fade) - Remainder) / (1 - Remainder) : 1;
    samples[i] += instrument.noise * volume[i] * faded * band * 0.3f;
  }
  const float highest = Frequency(std::max(note.from, note.to) + instrument.drop);
  for (const auto& [ratio, part] : instrument.overtones) {
    if (highest * ratio > Rate * 0.45f) continue;  // aliasing would turn it into another tone
    const float fading = fade > 0 ? std::exp(-std::pow(ratio, 0.8f) / (fade * Rate)) : 1;
    const float brightness = std::pow(std::min(note.loudness, 1.5f), 0.2f * (std::min(ratio, 6.f) - 1));
    for (const float tuning : instrument.players) {
      float faded = part * brightness / static_cast<float>(instrument.players.size());
      const float end = fade > 0 ? faded * Remainder : 0;
      for (size_t i = 0; i < count && faded > end; ++i, faded *= fading)
        samples[i] += volume[i] * (ratio > 1 ? bloom[i] : 1) * (faded - end) * Sine(phases[i] * ratio * tuning);
    }
  }
  // Gives all instruments the same peak loudness.
  const float gain = 0.3f * note.loudness / std::max(PeakLoudness(samples, Track::Rate / 20), 0.001f);
  for (float& sample : samples) sample *= gain;
  return samples;
}

// Adds the echoes of a small room, which lose their high tones. A loop is played twice, so that its beginning has the
// echoes of its end.
void AddRoom(Samples& samples, const std::array<size_t, 6>& delays, float share, bool loops) {
  Samples room(samples.size());
  float sign = share;
  for (const size_t delay : delays) {
    Samples echo(delay);
    size_t position = 0;
    float dull = 0;
    for (int round = loops ? 0 : 1; round < 2; ++round)
      for (size_t i = 0; i < samples.size(); ++i, position = (position + 1) % delay) {
        if (round == 1) room[i] += sign * echo[position];
        dull += (echo[position] - dull) * 0.45f;
        echo[position] = samples[i] + dull * (loops ? 0.76f : 0.6f);
      }
    sign = -sign;
  }
  for (size_t i = 0; i < samples.size(); ++i) samples[i] += room[i];
}

// Peak loudness through a phone's loudspeaker, which leaves out the low tones.
float HeardLoudness(const std::array<Samples, 2>& channels, size_t window) {
  float energy = 0, max_energy = 0;
  std::array<float, 2> low{}, lower{};
  const size_t count = channels[0].size();
  for (size_t i = 0; i < count; ++i) {
    for (size_t channel = 0; channel < 2; ++channel) {
      low[channel] += (channels[channel][i] - low[channel]) * 0.08f;
      const float high = channels[channel][i] - low[channel];
      lower[channel] += (high - lower[channel]) * 0.08f;
      energy += (high - lower[channel]) * (high - lower[channel]) / 2;
    }
    if ((i + 1) % window == 0 || i + 1 == count) {
      max_energy = std::max(max_energy, energy);
      energy = 0;
    }
  }
  return std::sqrt(max_energy / static_cast<float>(window));
}

// Compresses samples above three quarters of `max`, instead of cutting them off.
float Limit(float sample, float max) {
  const float knee = 0.75f * max, over = (std::abs(sample) - knee) / (max - knee);
  return over <= 0 ? sample : std::copysign(knee + (max - knee) * std::tanh(over), sample);
}

}  // namespace

const Instrument* FindInstrument(std::string_view name) {
  const auto found = Instruments.find(name);
  return found == Instruments.end() ? nullptr : &found->second;
}

void Track::Play(const Instrument& instrument, const Note& note) {
  const auto [made, is_new] =
      notes_.try_emplace({&instrument, note.from, note.to, std::round(note.length * 1000), note.loudness});
  if (is_new) made->second = Make(instrument, note);
  const Samples& samples = made->second;
  const bool music = kind_ == Kind::Music;
  const float loudness = 1 + 0.08f * Noise(random_state_);  // no two notes of a player are alike
  const double delay = music ? 0.004 * (1 + Noise(random_state_)) : 0;
  const auto begin = static_cast<size_t>((note.start + delay) * Rate);
  for (const int side : {0, 1}) {
    const float share = loudness * std::sqrt(1 + (side ? 1 : -1) * (music ? instrument.pan : 0));
    Samples& channel = channels_[static_cast<size_t>(side)];
    if (channel.size() < begin + samples.size()) channel.resize(begin + samples.size());
    for (size_t i = 0; i < samples.size(); ++i) channel[begin + i] += share * samples[i];
  }
}

std::array<Samples, 2> Track::Mix(double length) && {
  const bool loops = kind_ == Kind::Music;
  for (Samples& channel : channels_) {
    if (loops) {
      // Notes that last longer than the loop go on in its beginning.
      const auto loop = static_cast<size_t>(std::lround(length * Rate));
      channel.resize(std::max(channel.size(), loop));
      for (size_t i = loop; i < channel.size(); ++i) channel[i % loop] += channel[i];
      channel.resize(loop);
    } else {
      channel.resize(channel.size() + Rate / 4);
    }
  }
  const float share = loops ? 0.09f : kind_ == Kind::Sound ? 0.05f : 0.03f;
  AddRoom(channels_[0], {743, 887, 1063, 1249, 1423, 1609}, share, loops);
  AddRoom(channels_[1], {773, 919, 1031, 1213, 1459, 1571}, share, loops);

  // All sounds of a kind are equally loud, and music is quieter than effects.
  const float target = loops ? 0.04f : kind_ == Kind::Soft ? 0.07f : 0.11f;
  const float max = kind_ == Kind::Soft ? 0.3f : 0.45f;
  float peak = 0.001f;
  for (const Samples& channel : channels_)
    for (const float sample : channel) peak = std::max(peak, std::abs(sample));
  const float loudness = std::max(HeardLoudness(channels_, loops ? channels_[0].size() : Rate / 10), 0.001f);
  const float gain = std::min(target / loudness, 1.4f * max / peak);
  for (Samples& channel : channels_)
    for (float& sample : channel) sample = Limit(sample * gain, max);
  if (!loops) {
    size_t end = channels_[0].size();
    while (end > Rate / 20 && std::max(std::abs(channels_[0][end - 1]), std::abs(channels_[1][end - 1])) < 0.002f)
      --end;
    constexpr size_t FadeOut = Rate / 50;  // samples
    for (Samples& channel : channels_) {
      channel.resize(end);
      for (size_t i = 0; i < FadeOut; ++i) channel[end - 1 - i] *= static_cast<float>(i) / FadeOut;
    }
  }
  return std::move(channels_);
}

}  // namespace content
