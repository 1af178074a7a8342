#pragma once
// Fields that the sender of a message may have left out. The accessors of messages return a Maybe instead of a pointer,
// so that a missing field can't crash the program.
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/object.h"
#include "engine/unicode.h"
#include "flatbuffers/flatbuffers.h"

namespace NetworkVeltrane {

// A nested record. Access to a missing one throws.
template <class T>
class Maybe {
 public:
  Maybe(const T* part = nullptr) : part_(part) {}
  const T* get() const { return part_; }
  explicit operator bool() const { return part_; }
  const T* operator->() const { return part_ ? part_ : throw std::runtime_error(__PRETTY_FUNCTION__); }
  const T& operator*() const { return *operator->(); }

 private:
  const T* part_;
};

// A text. A missing one reads as empty, but converts to false, while an empty one converts to true.
template <>
class Maybe<flatbuffers::String> {
 public:
  Maybe(const flatbuffers::String* part = nullptr) : part_(part) {}
  const flatbuffers::String* get() const { return part_; }
  explicit operator bool() const { return part_; }
  operator std::string_view() const { return flatbuffers::GetStringView(part_); }
  operator std::string() const { return flatbuffers::GetString(part_); }
  bool empty() const { return !part_ || part_->size() == 0; }
  friend bool operator==(Maybe text, std::string_view other) { return std::string_view(text) == other; }

 private:
  const flatbuffers::String* part_;
};

// A list of numbers, or of pointers to records. A missing one reads as empty; an index out of range throws.
template <class T>
class Maybe<flatbuffers::Vector<T>> {
 public:
  using List = flatbuffers::Vector<T>;
  Maybe(const List* part = nullptr) : part_(part) {}
  const List* get() const { return part_; }
  size_t size() const { return part_ ? part_->size() : 0; }
  bool empty() const { return size() == 0; }
  typename List::const_iterator begin() const { return part_ ? part_->begin() : typename List::const_iterator(); }
  typename List::const_iterator end() const { return part_ ? part_->end() : typename List::const_iterator(); }
  typename List::return_type operator[](size_t index) const {
    return index < size() ? part_->Get(index) : throw std::out_of_range(__PRETTY_FUNCTION__);
  }
  operator engine::List<T>() const
  requires std::is_arithmetic_v<T>
  {
    return {begin(), end()};
  }
  // Some names are sent as UTF-16.
  operator std::string() const
  requires std::same_as<T, std::uint16_t>
  {
    return engine::FromUtf16(std::u16string(begin(), end()));
  }

 private:
  const List* part_;
};

}  // namespace NetworkVeltrane
