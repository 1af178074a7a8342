#pragma once
// Building, storing and reading messages.
//
//   Build<C2S_User_Deck_Change>(deck_id)           returns a packet; needs all fields, in the .fbs file's order
//   Build<S2C_Login>({.UAID = 77, .SUID = "uid"})  does the same for messages with more than four fields
//   packet.Read<S2C_User_Shop_Buy>()               returns the message, or null if the packet contains no valid one
//   message->StChangedItemInfoList()               returns the value of a field
//
// Fields that such a list doesn't name are left out. If the sender has left a field out, a number reads as 0, and a
// text or list reads as empty. Access to a record that was left out throws an exception.
//
// If the compiler only says that it can't convert the list, write S2C_Login::Fields{…}. It then names the wrong field.
#include <span>

#include "engine/object.h"
#include "flatbuffers/flatbuffers.h"
#include "protocol/packet_ids.h"
#include "protocol/value.h"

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

// In these templates, `First` is the type of the first value. The compiler can't deduce a type from a list of named
// fields, such as {.UAID = 77}. It then uses the default, Message::Fields, which is the struct of all fields.
template <class Message, class First = typename Message::Fields, class... Rest>
Packet Build(const First& first = {}, const Rest&... rest) {
  flatbuffers::FlatBufferBuilder builder;
  builder.Finish(Write<Message>(builder, first, rest...));
  return {PacketId<Message>, {builder.GetBufferPointer(), builder.GetSize()}};
}

// The value for a field whose type is a table of the .fbs files. For example:
// Build<C2S_User_Deck_Name_Update>(Record<UserDeckNameInfo>(deck_id, name))
template <class Table>
class Record : public Value<Table> {
 public:
  template <class First = typename Table::Fields, class... Rest>
  explicit Record(First first = {}, Rest... rest)
      : Value<Table>([=](flatbuffers::FlatBufferBuilder& builder) { return Write<Table>(builder, first, rest...); }) {}
};

// The value for a list of such records, for example RecordList<ItemInfo>{{.ItemID = 1, .ItemCount = 500}}
template <class Table>
using RecordList = std::vector<typename Table::Fields>;

}  // namespace NetworkVeltrane
