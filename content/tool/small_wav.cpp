#include "content/tool/small_wav.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "engine/bytes.h"

namespace content {
namespace {

constexpr int HeaderSize = 44, BlockSize = 512, BlockSamples = (BlockSize - 7) * 2 + 2;

// How the next sample is foretold from the last two, and how the steps grow with what was written: both as the format
// has them.
constexpr std::array<std::array<int, 2>, 7> Predictors{
    {{256, 0}, {512, -256}, {0, 0}, {192, 64}, {240, 0}, {460, -208}, {392, -232}}};
constexpr std::array Growth{230, 230, 230, 230, 307, 409, 512, 614, 768, 614, 512, 409, 307, 230, 230, 230};

struct Block {
  std::string bytes;
  double error = 0;
};

Block Encode(const std::int16_t* samples, size_t predictor, int step) {
  int before = samples[0], last = samples[1];
  engine::ByteWriter block;
  block.Number(static_cast<std::uint8_t>(predictor)), block.Number(static_cast<std::int16_t>(step));
  block.Number(samples[1]), block.Number(samples[0]);
  double error = 0;
  int high = 0;
  for (int i = 2; i < BlockSamples; ++i) {
    const int foretold = (last * Predictors[predictor][0] + before * Predictors[predictor][1]) / 256;
    const int off = samples[i] - foretold;
    const int steps = std::clamp((off + (off > 0 ? step : -step) / 2) / step, -8, 7), code = steps & 15;
    before = std::exchange(last, std::clamp(foretold + steps * step, -32768, 32767));
    step = std::max(16, step * Growth[code] / 256);
    error += static_cast<double>(samples[i] - last) * (samples[i] - last);
    if (i % 2 == 0)
      high = code * 16;
    else
      block.Number(static_cast<std::uint8_t>(high + code));
  }
  return {std::move(block.bytes), error};
}

}  // namespace

std::string ToSmallWav(const std::string& wav) {
  engine::ByteReader reader(wav);
  reader.Take(24);
  const auto rate = reader.Number<std::uint32_t>();
  reader.Take(HeaderSize - 28);
  std::vector<std::int16_t> samples(reader.left().size() / 2);
  for (std::int16_t& sample : samples) sample = reader.Number<std::int16_t>();
  const size_t count = samples.size();
  samples.resize((count + BlockSamples - 1) / BlockSamples * BlockSamples);

  std::string blocks;
  for (size_t at = 0; at < samples.size(); at += BlockSamples) {
    Block best;
    for (size_t predictor = 0; predictor < Predictors.size(); ++predictor)
      for (const int step : {16, 40, 100, 250, 600}) {
        Block block = Encode(&samples[at], predictor, step);
        if (best.bytes.empty() || block.error < best.error) best = std::move(block);
      }
    blocks += best.bytes;
  }

  engine::ByteWriter small;
  small.bytes = "RIFF";
  small.Number(static_cast<std::uint32_t>(blocks.size() + 82));
  small.bytes += "WAVEfmt ";
  small.Number(std::uint32_t{50}), small.Number(std::uint16_t{2}), small.Number(std::uint16_t{1});
  small.Number(rate), small.Number(rate * BlockSize / BlockSamples);
  small.Number(std::uint16_t{BlockSize}), small.Number(std::uint16_t{4}), small.Number(std::uint16_t{32});
  small.Number(std::uint16_t{BlockSamples}), small.Number(static_cast<std::uint16_t>(Predictors.size()));
  for (const auto& [last, before] : Predictors)
    small.Number(static_cast<std::int16_t>(last)), small.Number(static_cast<std::int16_t>(before));
  small.bytes += "fact";  // where the last block ends
  small.Number(std::uint32_t{4}), small.Number(static_cast<std::uint32_t>(count));
  small.bytes += "data";
  small.Number(static_cast<std::uint32_t>(blocks.size()));
  return small.bytes + blocks;
}

}  // namespace content
