#include "engine/picture_file.h"

#include <webp/decode.h>
#include <webp/encode.h>

#include <charconv>

#include "engine/bytes.h"

namespace engine {

static constexpr std::string_view Signature = "picture 2";

// Reads PictureFile::border from a text chunk near the start of a PNG file.
static float ReadBorder(std::string_view png) {
  using namespace std::string_view_literals;
  constexpr std::string_view Key = "tEXtBorder\0"sv;
  const size_t key_position = png.substr(0, 100).find(Key);
  int border = 0;
  if (key_position != png.npos)
    std::from_chars(png.data() + key_position + Key.size(), png.data() + png.size(), border);
  return static_cast<float>(std::max(border, 0));
}

// Returns the part of the picture that isn't fully transparent, in fractions of the picture's size. Adds a small
// margin, since the edges get blurred when the picture is made smaller.
static Rect VisibleAreaOf(const Pixels& pixels) {
  constexpr float Margin = 0.02f;
  int left = pixels.width, right = 0, top = pixels.height, bottom = 0;
  for (int y = 0; y < pixels.height; ++y)
    for (int x = 0; x < pixels.width; ++x)
      if (pixels.colors[y * pixels.width + x] >> 24) {
        left = std::min(left, x);
        right = std::max(right, x + 1);
        top = std::min(top, y);
        bottom = y + 1;
      }
  const auto fraction = [](int part, int whole, float margin) {
    return std::clamp(static_cast<float>(part) / static_cast<float>(whole) + margin, 0.f, 1.f);
  };
  const float min_x = fraction(left, pixels.width, -Margin), max_x = fraction(right, pixels.width, Margin);
  // In the result, y counts from the bottom of the picture.
  const float min_y = fraction(pixels.height - bottom, pixels.height, -Margin);
  const float max_y = fraction(pixels.height - top, pixels.height, Margin);
  return {min_x, min_y, std::max(max_x - min_x, 0.f), std::max(max_y - min_y, 0.f)};
}

// Returns the average of four colours, weighted by their alpha.
static std::uint32_t Average(const std::array<std::uint32_t, 4>& colors) {
  std::uint32_t sums[3] = {}, alpha_sum = 0;
  for (const std::uint32_t color : colors) {
    const std::uint32_t alpha = color >> 24;
    alpha_sum += alpha;
    for (int channel = 0; channel < 3; ++channel) sums[channel] += (color >> channel * 8 & 0xFF) * alpha;
  }
  std::uint32_t average = (alpha_sum + 2) / 4 << 24;
  if (alpha_sum == 0) return average;
  for (int channel = 0; channel < 3; ++channel) average |= (sums[channel] + alpha_sum / 2) / alpha_sum << channel * 8;
  return average;
}

static Pixels Halved(const Pixels& from) {
  Pixels to{std::max(from.width / 2, 1), std::max(from.height / 2, 1), {}};
  const auto color_at = [&](int x, int y) {
    return from.colors[std::min(y, from.height - 1) * from.width + std::min(x, from.width - 1)];
  };
  for (int y = 0; y < to.height; ++y)
    for (int x = 0; x < to.width; ++x) {
      const int left = 2 * x, top = 2 * y;
      to.colors.push_back(Average(
          {color_at(left, top), color_at(left + 1, top), color_at(left, top + 1), color_at(left + 1, top + 1)}));
    }
  return to;
}

// ---- prepared files, which hold a picture in several sizes, cut into strips ----

// Compresses without loss.
static std::string Compress(const Pixels& pixels) {
  WebPConfig config;
  WebPPicture picture;
  WebPMemoryWriter written;
  WebPConfigInit(&config);
  WebPPictureInit(&picture);
  WebPMemoryWriterInit(&written);
  WebPConfigLosslessPreset(&config, 3);  // 0 is the fastest level, 9 gives the smallest files
  // Keeps the colours of transparent pixels. They get mixed with the colours of neighbouring pixels when the picture is
  // drawn at another size.
  config.exact = true;
  picture.use_argb = true;
  picture.width = pixels.width;
  picture.height = pixels.height;
  picture.writer = WebPMemoryWrite;
  picture.custom_ptr = &written;
  const bool succeeded =
      WebPPictureImportBGRA(&picture, reinterpret_cast<const std::uint8_t*>(pixels.colors.data()), pixels.width * 4) &&
      WebPEncode(&config, &picture);
  std::string bytes(reinterpret_cast<const char*>(written.mem), written.size);
  WebPPictureFree(&picture);
  WebPMemoryWriterClear(&written);
  return succeeded ? bytes : throw std::runtime_error("the picture can't be packed");
}

static Pixels Decompress(std::string_view compressed, int width, int height) {
  Pixels pixels{width, height, {}};
  pixels.colors.resize(static_cast<size_t>(width) * static_cast<size_t>(height));
  if (!WebPDecodeBGRAInto(reinterpret_cast<const std::uint8_t*>(compressed.data()), compressed.size(),
          reinterpret_cast<std::uint8_t*>(pixels.colors.data()), pixels.colors.size() * 4, width * 4))
    throw std::runtime_error("the picture is damaged");
  return pixels;
}

std::string PictureFile::MakePreparedFile() const {
  ByteWriter out;
  out.bytes = Signature;
  out.Number(static_cast<std::uint16_t>(border_));
  for (const float number : {visible_area_.x, visible_area_.y, visible_area_.width, visible_area_.height})
    out.Number(std::bit_cast<std::uint32_t>(number));
  Pixels pixels = Read(0);
  out.Number(static_cast<std::uint16_t>(pixels.width));
  out.Number(static_cast<std::uint16_t>(pixels.height));
  for (int size_exponent = 0; size_exponent >= SmallestExponent; --size_exponent, pixels = Halved(pixels))
    for (int row = 0; row < pixels.height; row += StripHeight) {
      const auto begin = pixels.colors.begin() + row * pixels.width;
      const int height = std::min(StripHeight, pixels.height - row);
      out.Text(Compress({pixels.width, height, {begin, begin + height * pixels.width}}));
    }
  return std::move(out.bytes);
}

// ---- reading PNG and prepared files ----

PictureFile::PictureFile(std::string_view bytes) : bytes_(bytes) {
  if (bytes.starts_with(Signature)) {
    ByteReader reader(bytes.substr(Signature.size()));
    border_ = reader.Number<std::uint16_t>();
    for (float* number : {&visible_area_.x, &visible_area_.y, &visible_area_.width, &visible_area_.height})
      *number = std::bit_cast<float>(reader.Number<std::uint32_t>());
    size_.x = reader.Number<std::uint16_t>();
    size_.y = reader.Number<std::uint16_t>();
    for (int size_exponent = 0; size_exponent >= SmallestExponent; --size_exponent)
      for (int row = 0; row < SizeAt(size_exponent).second; row += StripHeight)
        strips_[-size_exponent].push_back(reader.Text());
  } else {
    const Pixels pixels = ReadPicture(bytes);
    border_ = ReadBorder(bytes);
    visible_area_ = VisibleAreaOf(pixels);
    size_ = {static_cast<float>(pixels.width), static_cast<float>(pixels.height)};
  }
}

int PictureFile::SizeExponentFor(float scale) const {
  // The 0.2 allows a stored picture to be enlarged by up to 15% when it is drawn, which is hardly visible.
  return std::clamp(static_cast<int>(std::ceil(std::log2(std::max(scale, 0.01f)) - 0.2f)), SmallestExponent, 0);
}

std::pair<int, int> PictureFile::SizeAt(int size_exponent) const {
  const auto [width, height] = size_;
  return {
      std::max(static_cast<int>(width) >> -size_exponent, 1), std::max(static_cast<int>(height) >> -size_exponent, 1)};
}

int PictureFile::StripCount(int size_exponent) const {
  return std::max(static_cast<int>(strips_[-size_exponent].size()), 1);
}

Pixels PictureFile::ReadStrip(int size_exponent, int strip) const {
  if (!strips_[0].empty()) {
    const auto [width, height] = SizeAt(size_exponent);
    return Decompress(strips_[-size_exponent].at(static_cast<size_t>(strip)), width,
        std::min(StripHeight, height - strip * StripHeight));
  }
  Pixels pixels = ReadPicture(bytes_);  // PNG files have only one strip
  for (; size_exponent < 0; ++size_exponent) pixels = Halved(pixels);
  return pixels;
}

Pixels PictureFile::Read(int size_exponent) const {
  Pixels all = ReadStrip(size_exponent, 0);
  for (int strip = 1; strip < StripCount(size_exponent); ++strip) {
    const Pixels next = ReadStrip(size_exponent, strip);
    all.height += next.height;
    all.colors.insert(all.colors.end(), next.colors.begin(), next.colors.end());
  }
  return all;
}

}  // namespace engine
