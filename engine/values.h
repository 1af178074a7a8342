#pragma once
// Vectors, colours, rectangles, and a type for values that affect what the screen shows.
#include <algorithm>
#include <cmath>
#include <concepts>
#include <string>
#include <utility>

namespace engine {

struct Vector2 {
  float x = 0, y = 0;
  friend bool operator==(const Vector2&, const Vector2&) = default;
  friend Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
  friend Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
};

struct Vector3 {
  float x = 0, y = 0, z = 0;
  friend bool operator==(const Vector3&, const Vector3&) = default;
  friend Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend Vector3 operator*(const Vector3& a, float f) { return {a.x * f, a.y * f, a.z * f}; }
  friend Vector3 operator*(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
};

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  friend bool operator==(const Color&, const Color&) = default;
  friend Color operator+(const Color& a, const Color& b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
  friend Color operator-(const Color& a, const Color& b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }
  friend Color operator*(const Color& c, float f) { return {c.r * f, c.g * f, c.b * f, c.a * f}; }
  friend Color operator*(const Color& a, const Color& b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
};

// x and y are the coordinates of the lower left corner, or of the upper left one if the y axis points down.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;
  friend bool operator==(const Rect&, const Rect&) = default;
  bool Contains(Vector2 p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
  bool Overlaps(const Rect& o) const {
    return x < o.x + o.width && o.x < x + width && y < o.y + o.height && o.y < y + height;
  }
};

// Interpolates from a to b; t is clamped to 0 ... 1.
template <class T>
T Lerp(const T& a, const T& b, float t) {
  return a + (b - a) * std::clamp(t, 0.f, 1.f);
}

// Counts visible changes. A frame is only laid out and drawn if this number has changed since the previous frame.
inline unsigned visible_change_count = 0;
inline void RequestRedraw() { ++visible_change_count; }

// A value that affects what the screen shows. When a different value is assigned, the screen is drawn again.
// Converts implicitly to T. To use a member of T, write `text->size()`. If the compiler doesn't convert the value by
// itself, write `*text`.
template <class T>
class Drawn {
 public:
  using Value = T;
  Drawn() = default;
  Drawn(T value) : value_(std::move(value)) {}
  template <class U>
  requires std::convertible_to<U, T> && (!std::same_as<std::remove_cvref_t<U>, T>)
  Drawn(U&& value) : value_(std::forward<U>(value)) {}
  Drawn(const Drawn&) = default;
  Drawn& operator=(const Drawn& other) { return Set(other.value_); }
  Drawn& operator=(T value) { return Set(std::move(value)); }
  template <class U>
  requires std::convertible_to<U, T> && (!std::same_as<std::remove_cvref_t<U>, T>)
  Drawn& operator=(U&& value) {
    return Set(std::forward<U>(value));
  }

  operator const T&() const { return value_; }
  const T& operator*() const { return value_; }
  const T* operator->() const { return &value_; }
  friend bool operator==(const Drawn& a, const Drawn& b) { return a.value_ == b.value_; }
  friend bool operator==(const Drawn& a, const T& b) { return a.value_ == b; }

 private:
  Drawn& Set(T value) {
    if (!(value_ == value)) {
      value_ = std::move(value);
      RequestRedraw();
    }
    return *this;
  }
  T value_{};
};

}  // namespace engine
