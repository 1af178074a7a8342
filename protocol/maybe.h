#pragma once
// What a message holds only if its sender put it there. The accessors of messages return these in place of pointers,
// so that nothing a sender leaves out can end the program.
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/letters.h"
#include "engine/object.h"
#include "flatbuffers/flatbuffers.h"

namespace NetworkVeltrane {

// A nested record. Using one that was left out throws.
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

// A text. One that was left out reads as empty, and is false where an empty one is true.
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

// A list of numbers, or of pointers to records. One that was left out is empty; an index outside it throws.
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
  // Some names travel as UTF-16.
  operator std::string() const
  requires std::same_as<T, std::uint16_t>
  {
    return engine::FromUtf16(std::u16string(begin(), end()));
  }

 private:
  const List* part_;
};

}  // namespace NetworkVeltrane
