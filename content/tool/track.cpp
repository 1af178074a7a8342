#include "content/tool/track.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace content {

struct Instrument {
  struct Partial {
    float ratio;  // its frequency, divided by that of the note
    float loudness;
  };
  std::vector<Partial> partials = {};  // the tones that sound together as one note: the base tone and its overtones
  float attack = 0.002f;               // seconds until full volume
  // Seconds until the volume has fallen to about a third, for the note A4. Higher notes decay faster, and lower notes
  // more slowly. 0 if the instrument holds a note for its whole length.
  float decay = 0;
  float knock = 0;    // loudness of the short noise that a finger or a stick makes at the start of a note
  float noise = 0;    // loudness of breath and similar noise around the note's pitch
  float drop = 0;     // half tones by which the pitch falls at the start
  float vibrato = 0;  // how far the pitch of long notes swings, in half tones
  float pan = 0;      // from -1 (left) to 1 (right); only used in music
  // Factors for the note's frequency. The note is played with all of them at the same time, which sounds like several
  // musicians who are slightly out of tune.
  std::vector<float> tunings = {1};
};

namespace {

// Instruments for low notes have strong overtones, since a phone plays nothing below 300 Hz.
const std::map<std::string, Instrument, std::less<>> Instruments{
    // struck and plucked
    {"bell", {.partials = {{1, 1}, {2, 0.1f}, {3, 0.12f}, {4, 0.16f}, {6.3f, 0.05f}},
                 .decay = 0.38f,
                 .knock = 0.03f,
                 .pan = 0.4f}},
    {"box", {.partials = {{1, 1}, {2, 0.3f}, {3, 0.05f}, {5.4f, 0.14f}, {8.9f, 0.05f}},
                .decay = 0.3f,
                .knock = 0.1f,
                .pan = 0.2f}},
    {"harp", {.partials = {{1, 1}, {2, 0.5f}, {3, 0.3f}, {4, 0.12f}, {5, 0.09f}, {6, 0.05f}, {7, 0.03f}},
                 .attack = 0.003f,
                 .decay = 0.34f,
                 .knock = 0.05f,
                 .pan = -0.45f}},
    {"pizz", {.partials = {{1, 1}, {2, 0.7f}, {3, 0.45f}, {4, 0.3f}, {5, 0.14f}, {6, 0.12f}, {7, 0.06f}, {8, 0.04f}},
                 .attack = 0.003f,
                 .decay = 0.11f,
                 .knock = 0.16f,
                 .pan = -0.35f}},
    {"bass", {.partials = {{1, 0.8f}, {2, 1}, {3, 0.8f}, {4, 0.5f}, {5, 0.3f}, {6, 0.2f}, {7, 0.1f}},
                 .attack = 0.004f,
                 .decay = 0.26f,
                 .knock = 0.1f}},
    {"wood", {.partials = {{1, 1}, {3.9f, 0.22f}, {9.2f, 0.05f}}, .decay = 0.06f, .knock = 0.12f, .pan = 0.5f}},
    {"drum", {.partials = {{1, 1}, {1.6f, 0.5f}, {2.2f, 0.35f}, {3.5f, 0.25f}, {5.1f, 0.12f}},
                 .decay = 0.09f,
                 .knock = 0.5f,
                 .noise = 0.5f,
                 .drop = 7}},
    {"snap", {.partials = {{1, 0.5f}, {2.7f, 0.3f}},
                 .attack = 0.001f,
                 .decay = 0.035f,
                 .knock = 0.3f,
                 .noise = 2,
                 .drop = 5,
                 .pan = -0.2f}},
    {"brush", {.attack = 0.003f, .decay = 0.04f, .noise = 1, .pan = 0.5f}},
    // blown and bowed
    {"flute", {.partials = {{1, 1}, {2, 0.28f}, {3, 0.1f}, {4, 0.03f}},
                  .attack = 0.045f,
                  .knock = 0.03f,
                  .noise = 0.09f,
                  .vibrato = 0.14f,
                  .pan = 0.2f}},
    {"reed", {.partials = {{1, 1}, {2, 0.06f}, {3, 0.5f}, {4, 0.07f}, {5, 0.2f}, {6, 0.05f}, {7, 0.08f}, {9, 0.03f}},
                 .attack = 0.025f,
                 .knock = 0.03f,
                 .noise = 0.02f,
                 .vibrato = 0.07f,
                 .pan = -0.1f}},
    {"bassoon", {.partials = {{1, 0.7f}, {2, 1}, {3, 0.85f}, {4, 0.6f}, {5, 0.3f}, {6, 0.2f}, {7, 0.1f}, {8, 0.06f}},
                    .attack = 0.025f,
                    .knock = 0.05f,
                    .vibrato = 0.06f,
                    .pan = 0.3f}},
    {"horn", {.partials = {{1, 1}, {2, 0.8f}, {3, 0.5f}, {4, 0.3f}, {5, 0.16f}, {6, 0.08f}, {7, 0.04f}},
                 .attack = 0.035f,
                 .knock = 0.04f,
                 .vibrato = 0.05f,
                 .pan = 0.3f,
                 .tunings = {0.9985f, 1.0015f}}},
    {"organ", {.partials = {{1, 1}, {2, 0.55f}, {3, 0.35f}, {4, 0.3f}, {6, 0.1f}, {8, 0.08f}},
                  .attack = 0.012f,
                  .knock = 0.04f,
                  .noise = 0.03f,
                  .pan = 0.1f,
                  .tunings = {0.998f, 1.0025f}}},
    {"strings", {.partials = {{1, 1}, {2, 0.5f}, {3, 0.35f}, {4, 0.2f}, {5, 0.14f}, {6, 0.08f}, {7, 0.05f}},
                    .attack = 0.12f,
                    .vibrato = 0.08f,
                    .pan = -0.5f,
                    .tunings = {0.9965f, 1, 1.004f}}},
    {"wind", {.attack = 0.12f, .noise = 1}},
};

// Returns the frequency in Hz. `pitch` is in half tones above C0, which has 16.35 Hz.
float Frequency(float pitch) { return 16.3516f * std::exp2(pitch / 12); }

float Sine(double turns) {  // 1 turn is a whole period
  static const std::array<float, 8192> table = [] {
    std::array<float, 8192> sine{};
    for (size_t i = 0; i < sine.size(); ++i)
      sine[i] = static_cast<float>(std::sin(2 * std::numbers::pi * static_cast<double>(i) / 8192));
    return sine;
  }();
  return table[static_cast<size_t>(turns * 8192) % table.size()];
}

float Noise(unsigned& random_state) {  // returns a random number from -1 to 1
  random_state = random_state * 1664525 + 1013904223;
  return static_cast<float>(random_state >> 8) / 8388608.f - 1;
}

// Divides the samples into windows of `window_size`, and returns the root mean square of the loudest window.
float PeakLoudness(const Samples& samples, size_t window_size) {
  float energy = 0, max_energy = 0;
  for (size_t i = 0; i < samples.size(); ++i) {
    energy += samples[i] * samples[i];
    if ((i + 1) % window_size == 0 || i + 1 == samples.size()) {
      max_energy = std::max(max_energy, energy);
      energy = 0;
    }
  }
  return std::sqrt(max_energy / static_cast<float>(window_size));
}

// A decaying note ends after 5 * `decay` seconds, when this fraction of its initial volume is left. This remainder is
// subtracted from the volume of the whole note, so that the note ends in silence.
constexpr float FinalVolumeFraction = 0.0067f;

// Values from which AddPartials calculates each partial of a note.
struct NoteCurves {
  float decay = 0;             // seconds until the base tone has fallen to about a third; 0 for a held note
  Samples volume;              // without the decay, since high partials decay faster than low ones
  Samples brightness;          // relative volume of the overtones
  std::vector<double> phases;  // number of periods of the base tone since the start
};

// Generates the two kinds of noise in a note: the knock at its start, and the breath.
class NoteNoise {
 public:
  void Advance(float frequency) {  // by one sample; `frequency` is that of the note
    const float noise = Noise(random_state_);
    knock += (noise - knock) * 0.35f;
    const float cutoff = 2 * Sine(std::min(frequency / Track::Rate, 0.2f) / 2);
    low_ += cutoff * breath;
    breath += cutoff * (noise - low_ - 0.8f * breath);
  }

  float knock = 0;   // noise without its high tones
  float breath = 0;  // noise around the note's pitch

 private:
  float low_ = 0;  // state of the band-pass filter for `breath`
  unsigned random_state_ = 1;
};

void AddPartials(Samples& samples, const Instrument& instrument, const Track::Note& note, const NoteCurves& curves) {
  constexpr auto Rate = static_cast<float>(Track::Rate);
  const bool decays = curves.decay > 0;
  const float highest = Frequency(std::max(note.start_pitch, note.end_pitch) + instrument.drop);
  for (const auto& [ratio, loudness] : instrument.partials) {
    // Tones that are too high for the sample rate would be heard as other, wrong tones (aliasing).
    if (highest * ratio > Rate * 0.45f) continue;
    const float decay_per_sample = decays ? std::exp(-std::pow(ratio, 0.8f) / (curves.decay * Rate)) : 1;
    // Loud notes have stronger overtones.
    const float emphasis = std::pow(std::min(note.loudness, 1.5f), 0.2f * (std::min(ratio, 6.f) - 1));
    for (const float tuning : instrument.tunings) {
      float volume = loudness * emphasis / static_cast<float>(instrument.tunings.size());
      const float final_volume = decays ? volume * FinalVolumeFraction : 0;
      for (size_t i = 0; i < samples.size() && volume > final_volume; ++i, volume *= decay_per_sample)
        samples[i] += curves.volume[i] * (ratio > 1 ? curves.brightness[i] : 1) * (volume - final_volume) *
                      Sine(curves.phases[i] * ratio * tuning);
    }
  }
}

// Returns the note's pitch in half tones above C0. `time` is in seconds since the start of the note.
float PitchAt(float time, const Instrument& instrument, const Track::Note& note) {
  const float slide = (note.end_pitch - note.start_pitch) * std::min(1.f, time / static_cast<float>(note.length));
  const float drop = instrument.drop * std::exp(-time * 30);
  const float vibrato = instrument.vibrato * Sine(time * 5.1) * std::clamp(time * 2 - 0.5f, 0.f, 1.f);
  return note.start_pitch + slide + drop + vibrato;
}

Samples MakeNote(const Instrument& instrument, const Track::Note& note) {
  constexpr auto Rate = static_cast<float>(Track::Rate);
  constexpr float ReleaseTime = 0.1f;  // seconds in which a held note fades out
  const auto length = static_cast<float>(note.length);
  const float decay = instrument.decay * std::exp2((57 - note.start_pitch) / 30);  // high notes decay faster
  const auto count = static_cast<size_t>((decay > 0 ? decay * 5 : length + ReleaseTime) * Rate);
  Samples samples(count);
  NoteCurves curves{decay, Samples(count), Samples(count, 1), std::vector<double>(count)};
  NoteNoise noise;
  double phase = 0;
  for (size_t i = 0; i < count; ++i) {
    const float time = static_cast<float>(i) / Rate, rise = std::min(1.f, time / instrument.attack);
    float& volume = curves.volume[i];
    volume = note.loudness * rise * rise * (3 - 2 * rise);
    if (decay == 0) {  // soon after its start, a held note gets a little quieter, and its overtones get louder
      const float release = std::clamp((length + ReleaseTime - time) / ReleaseTime, 0.f, 1.f);
      volume *= release * release * (0.8f + 0.2f * std::exp(-time * 5));
      curves.brightness[i] = 1 - 0.5f * std::exp(-time / (2 * instrument.attack));
    }
    const float frequency = Frequency(PitchAt(time, instrument, note));
    phase += frequency / Rate;
    curves.phases[i] = phase;
    noise.Advance(frequency);
    samples[i] = instrument.knock * note.loudness * noise.knock * std::min(1.f, time * 2000) * std::exp(-time * 220);
    const float noise_volume =
        decay > 0 ? (std::exp(-time / decay) - FinalVolumeFraction) / (1 - FinalVolumeFraction) : 1;
    samples[i] += instrument.noise * volume * noise_volume * noise.breath * 0.3f;
  }
  AddPartials(samples, instrument, note, curves);
  // Makes notes of the same `note.loudness` equally loud on all instruments.
  const float gain = 0.3f * note.loudness / std::max(PeakLoudness(samples, Track::Rate / 20), 0.001f);
  for (float& sample : samples) sample *= gain;
  return samples;
}

// Adds the echoes of a small room. `delays` are in samples.
void AddEchoes(Samples& samples, const std::array<size_t, 6>& delays, float volume, bool is_loop) {
  Samples echoes(samples.size());
  float signed_volume = volume;
  for (const size_t delay : delays) {
    Samples buffer(delay);  // the last `delay` samples of the input, with their echoes
    size_t position = 0;
    float muffled = 0;  // the echo without its high tones
    // For a loop, round 0 only fills the buffer, so that the loop's beginning has the echoes of its end.
    for (int round = is_loop ? 0 : 1; round < 2; ++round)
      for (size_t i = 0; i < samples.size(); ++i, position = (position + 1) % delay) {
        if (round == 1) echoes[i] += signed_volume * buffer[position];
        muffled += (buffer[position] - muffled) * 0.45f;
        buffer[position] = samples[i] + muffled * (is_loop ? 0.76f : 0.6f);
      }
    signed_volume = -signed_volume;
  }
  for (size_t i = 0; i < samples.size(); ++i) samples[i] += echoes[i];
}

// Like PeakLoudness, but for both channels together, and without the low tones, which a phone doesn't play.
float PeakLoudnessOnPhone(const std::array<Samples, 2>& channels, size_t window_size) {
  float energy = 0, max_energy = 0;
  // Two filters in a row remove the low tones, since a single filter would leave too much of them. These variables hold
  // what each filter removes from each channel.
  std::array<float, 2> first_removed{}, second_removed{};
  const size_t count = channels[0].size();
  for (size_t i = 0; i < count; ++i) {
    for (size_t channel = 0; channel < 2; ++channel) {
      first_removed[channel] += (channels[channel][i] - first_removed[channel]) * 0.08f;
      const float filtered_once = channels[channel][i] - first_removed[channel];
      second_removed[channel] += (filtered_once - second_removed[channel]) * 0.08f;
      const float filtered_twice = filtered_once - second_removed[channel];
      energy += filtered_twice * filtered_twice / 2;
    }
    if ((i + 1) % window_size == 0 || i + 1 == count) {
      max_energy = std::max(max_energy, energy);
      energy = 0;
    }
  }
  return std::sqrt(max_energy / static_cast<float>(window_size));
}

// Limits a sample to `max`. Samples above three quarters of `max` are compressed, since cutting off the peaks would be
// heard.
float Limit(float sample, float max) {
  const float threshold = 0.75f * max, excess = (std::abs(sample) - threshold) / (max - threshold);
  return excess <= 0 ? sample : std::copysign(threshold + (max - threshold) * std::tanh(excess), sample);
}

// Makes the samples exactly as long as the loop. Notes that are still heard at its end go on at its beginning.
void FoldIntoLoop(Samples& samples, size_t loop_size) {
  samples.resize(std::max(samples.size(), loop_size));
  for (size_t i = loop_size; i < samples.size(); ++i) samples[i % loop_size] += samples[i];
  samples.resize(loop_size);
}

// Cuts off the silence at the end, and fades out the last samples before it.
void CutSilence(std::array<Samples, 2>& channels) {
  constexpr float Silence = 0.002f;
  constexpr size_t MinSize = Track::Rate / 20, FadeOut = Track::Rate / 50;
  size_t end = channels[0].size();
  while (end > MinSize && std::max(std::abs(channels[0][end - 1]), std::abs(channels[1][end - 1])) < Silence) --end;
  for (Samples& channel : channels) {
    channel.resize(end);
    for (size_t i = 0; i < FadeOut; ++i) channel[end - 1 - i] *= static_cast<float>(i) / FadeOut;
  }
}

// How loud Track::Mix makes a kind of sound.
struct Levels {
  float echo_volume;
  float loudness;    // the wanted result of PeakLoudnessOnPhone
  float max_sample;  // the highest value of a sample
};

Levels LevelsOf(Track::Kind kind) {
  if (kind == Track::Kind::Music) return {.echo_volume = 0.09f, .loudness = 0.04f, .max_sample = 0.45f};
  if (kind == Track::Kind::Sound) return {.echo_volume = 0.05f, .loudness = 0.11f, .max_sample = 0.45f};
  return {.echo_volume = 0.03f, .loudness = 0.07f, .max_sample = 0.3f};  // SoftSound
}

}  // namespace

const Instrument* FindInstrument(std::string_view name) {
  const auto found = Instruments.find(name);
  return found == Instruments.end() ? nullptr : &found->second;
}

void Track::AddNote(const Instrument& instrument, const Note& note) {
  const auto [cached, is_new] = samples_by_note_.try_emplace(
      {&instrument, note.start_pitch, note.end_pitch, std::round(note.length * 1000), note.loudness});
  if (is_new) cached->second = MakeNote(instrument, note);
  const Samples& samples = cached->second;
  const bool is_music = kind_ == Kind::Music;
  // Small differences in loudness and time, as if a person played the notes.
  const float loudness = 1 + 0.08f * Noise(random_state_);
  const double delay = is_music ? 0.004 * (1 + Noise(random_state_)) : 0;
  const auto begin = static_cast<size_t>((note.start + delay) * Rate);
  for (const int side : {0, 1}) {  // left and right
    const float volume = loudness * std::sqrt(1 + (side ? 1 : -1) * (is_music ? instrument.pan : 0));
    Samples& channel = channels_[static_cast<size_t>(side)];
    if (channel.size() < begin + samples.size()) channel.resize(begin + samples.size());
    for (size_t i = 0; i < samples.size(); ++i) channel[begin + i] += volume * samples[i];
  }
}

std::array<Samples, 2> Track::Mix(double length) && {
  const bool is_loop = kind_ == Kind::Music;
  const Levels levels = LevelsOf(kind_);
  for (Samples& channel : channels_) {
    if (is_loop)
      FoldIntoLoop(channel, static_cast<size_t>(std::lround(length * Rate)));
    else
      channel.resize(channel.size() + Rate / 4);  // silence in which the echoes fade out
  }
  AddEchoes(channels_[0], {743, 887, 1063, 1249, 1423, 1609}, levels.echo_volume, is_loop);
  AddEchoes(channels_[1], {773, 919, 1031, 1213, 1459, 1571}, levels.echo_volume, is_loop);

  // All tracks of a kind get the same loudness. Only a track whose peaks would become too high stays quieter.
  float peak = 0.001f;
  for (const Samples& channel : channels_)
    for (const float sample : channel) peak = std::max(peak, std::abs(sample));
  const float loudness = std::max(PeakLoudnessOnPhone(channels_, is_loop ? channels_[0].size() : Rate / 10), 0.001f);
  // Before Limit compresses them, peaks may exceed `max_sample` by up to 40%.
  const float gain = std::min(levels.loudness / loudness, 1.4f * levels.max_sample / peak);
  for (Samples& channel : channels_)
    for (float& sample : channel) sample = Limit(sample * gain, levels.max_sample);
  if (!is_loop) CutSilence(channels_);
  return std::move(channels_);
}

}  // namespace content
