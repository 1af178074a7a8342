#pragma once
// The functions that read a text, list or record from a message return a Maybe. If the sender has left the field out, a
// text or list reads as empty, and access to a record throws an exception.
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/object.h"
#include "engine/unicode.h"
#include "flatbuffers/flatbuffers.h"

namespace NetworkVeltrane {

// A nested record.
template <class T>
class Maybe {
 public:
  Maybe(const T* field = nullptr) : field_(field) {}
  const T* get() const { return field_; }
  explicit operator bool() const { return field_; }
  const T* operator->() const { return field_ ? field_ : throw std::runtime_error(__PRETTY_FUNCTION__); }
  const T& operator*() const { return *operator->(); }

 private:
  const T* field_;
};

// A text.
template <>
class Maybe<flatbuffers::String> {
 public:
  Maybe(const flatbuffers::String* field = nullptr) : field_(field) {}
  const flatbuffers::String* get() const { return field_; }
  explicit operator bool() const { return field_; }  // false for a missing text, true for an empty one
  operator std::string_view() const { return flatbuffers::GetStringView(field_); }
  operator std::string() const { return flatbuffers::GetString(field_); }
  bool empty() const { return !field_ || field_->size() == 0; }
  friend bool operator==(Maybe text, std::string_view other) { return std::string_view(text) == other; }

 private:
  const flatbuffers::String* field_;
};

// A list of numbers, or of pointers to records. An index out of range throws.
template <class T>
class Maybe<flatbuffers::Vector<T>> {
 public:
  using List = flatbuffers::Vector<T>;
  Maybe(const List* field = nullptr) : field_(field) {}
  const List* get() const { return field_; }
  size_t size() const { return field_ ? field_->size() : 0; }
  bool empty() const { return size() == 0; }
  typename List::const_iterator begin() const { return field_ ? field_->begin() : typename List::const_iterator(); }
  typename List::const_iterator end() const { return field_ ? field_->end() : typename List::const_iterator(); }
  typename List::return_type operator[](size_t index) const {
    return index < size() ? field_->Get(index) : throw std::out_of_range(__PRETTY_FUNCTION__);
  }
  operator engine::List<T>() const
  requires std::is_arithmetic_v<T>
  {
    return {begin(), end()};
  }
  // Converts a text that was sent in UTF-16, as a list of 16-bit numbers, to UTF-8.
  operator std::string() const
  requires std::same_as<T, std::uint16_t>
  {
    return engine::FromUtf16(std::u16string(begin(), end()));
  }

 private:
  const List* field_;
};

}  // namespace NetworkVeltrane
