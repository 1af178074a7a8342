#pragma once
// A picture as its asset holds it.
#include <array>

#include "engine/window.h"

namespace engine {

// In PNG, or prepared: the content holds its pictures in all sizes in which they are drawn, each half as large
// as the one before, so that a frame that shows one for the first time reads no more of it than it needs. Large ones
// are cut into strips, which several processors can read at once.
class PictureFile {
 public:
  explicit PictureFile(std::string_view bytes);  // which stay as long as it does; throws when they are no picture

  Vector2 size() const { return size_; }    // in pixels
  float border() const { return border_; }  // pixels at each side that keep their size when it is stretched
  const Rect& ink() const { return ink_; }  // the part that isn't empty, in fractions from the lower left

  // Which stored size to take for drawing at that scale, as a power of 2: 0 is the full one, -1 half of it, and so on.
  int PowerFor(float scale) const;
  std::pair<int, int> SizeAt(int power) const;
  int Strips(int power) const;
  Pixels ReadStrip(int power, int strip) const;  // from any thread; the first is the highest
  Pixels Read(int power) const;

  static constexpr int StripHeight = 256;

  std::string Prepare() const;

 private:
  static constexpr int Smallest = -5;

  std::string_view bytes_;
  Vector2 size_;
  float border_ = 0;
  Rect ink_;
  std::array<std::vector<std::string_view>, 1 - Smallest> sizes_;  // strips; when it is prepared, the largest first
};

}  // namespace engine
