#pragma once
// The file format of pictures.
#include <array>

#include "engine/window.h"

namespace engine {

// A picture file, either PNG or prepared. A prepared file holds the picture in several sizes, each half as large as the
// one before, so that a frame that shows it for the first time reads no more than it needs. Large sizes are divided
// into strips, which several threads can read at once.
class PictureFile {
 public:
  explicit PictureFile(std::string_view bytes);  // `bytes` must outlive this object; throws when they are no picture

  Vector2 size() const { return size_; }    // in pixels
  float border() const { return border_; }  // pixels at each side that keep their size when it is stretched
  const Rect& visible_area() const {
    return visible_area_;
  }  // the part that isn't empty, in fractions from the lower left

  // The stored size to use for drawing at that scale, as a power of 2: 0 is the full size, -1 half of it, and so on.
  int PowerFor(float scale) const;
  std::pair<int, int> SizeAt(int power) const;
  int Strips(int power) const;
  Pixels ReadStrip(int power, int strip) const;  // can be called on any thread; strip 0 is at the top
  Pixels Read(int power) const;

  static constexpr int StripHeight = 256;

  std::string Prepare() const;

 private:
  static constexpr int SmallestPower = -5;

  std::string_view bytes_;
  Vector2 size_;
  float border_ = 0;
  Rect visible_area_;
  std::array<std::vector<std::string_view>, 1 - SmallestPower>
      sizes_;  // strips of each size, largest first; empty for PNG
};

}  // namespace engine
