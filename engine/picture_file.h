#pragma once
#include <array>

#include "engine/window.h"

namespace engine {

// Reads a picture from a PNG file, or from a prepared file, which the build makes from a PNG file. A prepared file
// holds the picture in several sizes, so that a picture that is drawn small can be read faster. Each size is cut into
// strips, which several threads can read at the same time.
class PictureFile {
 public:
  explicit PictureFile(std::string_view bytes);  // `bytes` must outlive this object; throws if they are not a picture

  Vector2 size() const { return size_; }    // in pixels
  float border() const { return border_; }  // pixels at each edge that keep their size when the picture is stretched
  // The rectangle around all visible pixels, as fractions of the picture's size. (0, 0) is the lower left corner.
  const Rect& visible_area() const { return visible_area_; }

  // Returns which size to read for drawing at `scale`. The result 0 is the full size, -1 is half of it, and so on.
  int SizeExponentFor(float scale) const;
  std::pair<int, int> SizeAt(int size_exponent) const;
  int StripCount(int size_exponent) const;
  Pixels ReadStrip(int size_exponent, int strip) const;  // can be called on any thread; strip 0 is at the top
  Pixels Read(int size_exponent) const;

  static constexpr int StripHeight = 256;

  std::string MakePreparedFile() const;  // returns the bytes of a prepared file with this picture

 private:
  static constexpr int SmallestExponent = -5;

  std::string_view bytes_;
  Vector2 size_;
  float border_ = 0;
  Rect visible_area_;
  // The compressed strips of each size in a prepared file, the full size first. For a PNG file, the lists are empty.
  std::array<std::vector<std::string_view>, 1 - SmallestExponent> strips_;
};

}  // namespace engine
