#include "backend/game/refusals.h"

#include <algorithm>
#include <array>

#include "protocol/account_generated.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/collection_generated.h"
#include "protocol/event_mode_generated.h"
#include "protocol/login_generated.h"
#include "protocol/mail_generated.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"
#include "protocol/quest_generated.h"
#include "protocol/shop_generated.h"

using namespace NetworkVeltrane;

namespace backend {
namespace {

struct MessageType {
  std::uint16_t id;
  std::string_view name;
  bool has_result;  // the first field is a result code
};

template <class Message>
constexpr MessageType TypeOf(std::uint16_t id, std::string_view name) {
  bool has_result = false;
  if constexpr (Message::Traits::fields_number > 0)
    has_result = std::string_view(Message::Traits::field_names[0]).ends_with("Result");
  return {id, name, has_result};
}

constexpr std::array MessageTypes = {
#define PACKET(main_command, sub_command, Message) TypeOf<Message>(MAKEWORD(main_command, sub_command), #Message),
#include "protocol/packet_ids.inc"
#undef PACKET
};

}  // namespace

Packet Refusal(std::uint16_t answer_id, int result) {
  constexpr flatbuffers::voffset_t FirstField = 4;  // FlatBuffers numbers the fields 4, 6, 8 and so on
  flatbuffers::FlatBufferBuilder builder;
  const auto start = builder.StartTable();
  builder.AddElement(FirstField, result, 0);
  builder.Finish(flatbuffers::Offset<void>(builder.EndTable(start)));
  return Packet(answer_id, {builder.GetBufferPointer(), builder.GetSize()});
}

std::optional<Packet> RefusalForFailedRequest(const Packet& request) {
  const auto type = std::ranges::find(MessageTypes, request.Id(), &MessageType::id);
  if (type == MessageTypes.end() || !type->name.starts_with("C2S_")) return std::nullopt;
  const auto answer = std::ranges::find(MessageTypes, "S2C" + std::string(type->name.substr(3)), &MessageType::name);
  if (answer == MessageTypes.end()) return std::nullopt;
  constexpr int Failed = 1;
  // If the answer has no result field, passes 0. This makes the answer empty, since FlatBuffers doesn't store zeros.
  return Refusal(answer->id, answer->has_result ? Failed : 0);
}

}  // namespace backend
