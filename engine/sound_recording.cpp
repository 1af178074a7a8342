#include "engine/sound_recording.h"

#include <fmt/format.h>

#include "engine/bytes.h"

namespace engine {

SoundRecording::SoundRecording(const std::string& file) : wav_(file, std::ios::binary), list_file_(file + ".txt") {
  if (!wav_ || !list_file_) throw std::runtime_error("nothing can be written to " + file);
  WriteHeader();
  Audio::sounds_updating.Add({this, [this] {
    WriteSamples();
    ListCutOffSounds();
  }});
  Audio::started.Add({this, [this](Audio::Sound sound) { ListSound("", sound); }});
}

SoundRecording::~SoundRecording() {
  wav_.seekp(0);
  WriteHeader();
}

void SoundRecording::WriteHeader() {
  constexpr std::uint16_t Channels = 2, BytesPerSample = 2;
  const std::uint32_t size = samples_per_channel_ * Channels * BytesPerSample;
  ByteWriter header;
  header.bytes = "RIFF";
  header.Number(size + 36);  // size of the rest of the file
  header.bytes += "WAVEfmt ";
  header.Number(std::uint32_t{16});  // size of the following format description
  header.Number(std::uint16_t{1});   // uncompressed samples
  header.Number(Channels);
  header.Number(std::uint32_t{Audio::Rate});
  header.Number(std::uint32_t{Audio::Rate * Channels * BytesPerSample});
  header.Number(std::uint16_t{Channels * BytesPerSample});
  header.Number(std::uint16_t{BytesPerSample * 8});
  header.bytes += "data";
  header.Number(size);
  wav_ << header.bytes;
}

void SoundRecording::ListSound(std::string_view prefix, const Audio::Sound& sound) {
  list_file_ << fmt::format(
      "{:9.3f} {}{} {:.2f}\n", Clock::real - start_, prefix, sound.clip->path, sound.Volume() * sound.volume_factor);
}

// Writes what was heard since the last call. Audio::Playing() still contains the sounds that have ended since the last
// call, so they are written to their end.
void SoundRecording::WriteSamples() {
  const auto sample_index_at = [this](double time) { return std::llround((time - start_) * Audio::Rate); };
  // block_begin and sound_begin are sample indices in the whole recording. `i` counts from block_begin.
  const long long block_begin = samples_per_channel_;
  const long long count = std::max(sample_index_at(Clock::real) - block_begin, 0LL);
  std::vector<float> mixed(count * 2);
  for (const Audio::Sound& sound : Audio::Playing()) {
    const std::span<const std::int16_t> samples = Audio::Samples(sound);
    const auto length = static_cast<long long>(samples.size() / 2);
    const long long sound_begin = sample_index_at(sound.ends) - length;
    const float volume = sound.Volume() * sound.volume_factor;
    for (long long i = std::max(sound_begin - block_begin, 0LL); i < count; ++i) {
      const long long index_in_sound = block_begin + i - sound_begin;
      if (index_in_sound >= length && !sound.loops) break;
      for (const int side : {0, 1}) mixed[i * 2 + side] += volume * samples[index_in_sound % length * 2 + side];
    }
  }
  std::vector<std::int16_t> output;
  for (const float sample : mixed) output.push_back(static_cast<std::int16_t>(std::clamp(sample, -32768.f, 32767.f)));
  Audio::AmplifyAndLimit(output);  // restores the full volume, since Audio::Samples returns samples at half volume
  ByteWriter bytes;
  for (const std::int16_t sample : output) bytes.Number(sample);
  wav_ << bytes.bytes;
  samples_per_channel_ += static_cast<std::uint32_t>(count);
}

void SoundRecording::ListCutOffSounds() {
  const List<Audio::Sound> previously_playing = std::exchange(playing_, Audio::Playing());
  const auto still_plays = [this](const Audio::Sound& sound) {
    return std::ranges::any_of(playing_,
        [&](const Audio::Sound& other) { return other.channel == sound.channel && other.ends == sound.ends; });
  };
  for (const Audio::Sound& sound : previously_playing) {
    const bool has_ended = !sound.loops && sound.ends <= Clock::real;
    if (!has_ended && !still_plays(sound)) ListSound("cut off: ", sound);
  }
}

}  // namespace engine
