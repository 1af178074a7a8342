#pragma once
// Building, storing and reading messages.
//
//   Build<C2S_User_Deck_Change>(deck_id)    returns a packet; needs the values of all fields, in the .fbs file's order
//   packet.Read<S2C_User_Shop_Buy>()        returns the message, or null if the packet has another type or is invalid
//   message->StChangedItemInfoList()        returns the value of a field
//
// If the sender has left a field out, a number reads as 0, and a text or list reads as empty. Access to a record that
// was left out throws an exception.
#include <functional>
#include <ranges>
#include <span>
#include <tuple>

#include "engine/object.h"
#include "flatbuffers/flatbuffers.h"
#include "protocol/packet_ids.h"

namespace NetworkVeltrane {

// The id and the serialized body of a message. Copies share the body, which never changes.
class Packet {
 public:
  Packet() = default;
  Packet(std::uint16_t id, std::span<const std::uint8_t> body);  // copies the body, which may be unaligned

  std::uint16_t Id() const { return id_; }
  std::span<const std::uint8_t> Body() const { return {reinterpret_cast<const std::uint8_t*>(words_.get()), size_}; }

  // Returns the body as a message of this type; null if the packet has another type or its body is invalid. The result
  // points into the body, and keeps the body alive.
  template <class Message>
  engine::Shared<const Message> Read() const {
    flatbuffers::Verifier verifier(Body().data(), size_);
    if (id_ != PacketId<Message> || !verifier.VerifyBuffer<Message>()) return {};
    return {words_, flatbuffers::GetRoot<Message>(words_.get())};
  }

 private:
  std::uint16_t id_ = 0;
  std::size_t size_ = 0;
  std::shared_ptr<const std::uint64_t[]> words_;  // the body, in 64-bit words, so that all fields are aligned
};

// Returns a text for the log, such as "S2C_User_Now 3/145, 24 bytes". 3 and 145 are the two bytes of the packet's id.
// The text must not contain the packet's body, which can include login tokens.
std::string Describe(const Packet& packet);

// ---- building ----

// Writes a record or message with these values for its fields. `nullptr` leaves a field out.
template <class Table, class... Fields>
flatbuffers::Offset<Table> Write(flatbuffers::FlatBufferBuilder& builder, const Fields&... fields);

// The value for a field whose type is a table of the .fbs files. For example:
// Build<C2S_User_Deck_Name_Update>(Record<UserDeckNameInfo>(deck_id, name))
template <class Table>
class Record {
 public:
  template <class... Fields>
  explicit Record(Fields... fields)
      : write_([=](flatbuffers::FlatBufferBuilder& builder) { return Write<Table>(builder, fields...); }) {}
  flatbuffers::Offset<Table> operator()(flatbuffers::FlatBufferBuilder& builder) const { return write_(builder); }

 private:
  std::function<flatbuffers::Offset<Table>(flatbuffers::FlatBufferBuilder&)> write_;
};

template <class T>
auto WriteField(flatbuffers::FlatBufferBuilder& builder, const T& value) {
  if constexpr (std::is_null_pointer_v<T>) {
    return 0;
  } else if constexpr (std::convertible_to<T, std::string_view>) {
    return builder.CreateString(std::string_view(value));
  } else if constexpr (std::invocable<T, flatbuffers::FlatBufferBuilder&>) {  // a Record
    return value(builder);
  } else if constexpr (std::ranges::range<const T>) {
    std::vector<decltype(WriteField(builder, *std::ranges::begin(value)))> elements;
    for (const auto& element : value) elements.push_back(WriteField(builder, element));
    return builder.CreateVector(elements);
  } else if constexpr (std::same_as<T, char16_t>) {
    return static_cast<std::uint16_t>(value);
  } else {
    return value;
  }
}

template <class Table, class... Fields>
flatbuffers::Offset<Table> Write(flatbuffers::FlatBufferBuilder& builder, const Fields&... fields) {
  // The format requires that texts, lists and nested records are written before the record that contains them.
  return std::apply([&](auto... written) { return Table::Traits::Create(builder, written...); },
      std::tuple{WriteField(builder, fields)...});
}

template <class Message, class... Fields>
Packet Build(const Fields&... fields) {
  flatbuffers::FlatBufferBuilder builder;
  builder.Finish(Write<Message>(builder, fields...));
  return {PacketId<Message>, {builder.GetBufferPointer(), builder.GetSize()}};
}

}  // namespace NetworkVeltrane
