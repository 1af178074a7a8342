#include "fuzz/message_generator.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

#include "protocol/account_generated.h"
#include "protocol/battle_card_generated.h"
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

namespace tests {

// Returns the type's name as it is written in C++ code.
template <class T>
static std::string NameOf() {
  if constexpr (requires { typename T::Traits; }) return fmt::format("Record<{}>", T::Traits::name);
  std::string_view name = __PRETTY_FUNCTION__;  // "... [T = NetworkVeltrane::Type]"
  name.remove_suffix(1);
  return std::string(name.substr(name.find_last_of(" :") + 1));
}
template <class T>
static std::string NameOf(flatbuffers::Offset<T>) {
  return std::is_same_v<T, flatbuffers::String> ? "std::string" : NameOf<T>();
}
template <class T>
static std::string NameOf(T) {
  return NameOf<T>();
}

MessageGenerator::MessageGenerator(std::string_view prefix, std::vector<std::uint16_t> rare_ids)
    : rare_ids_(std::move(rare_ids)),
      random_(std::getenv("SEED") ? std::stoul(std::getenv("SEED")) : std::random_device{}()) {
#define PACKET(main_command, sub_command, Message)    \
  if (std::string_view(#Message).starts_with(prefix)) \
    types_.push_back({PacketId<Message>, &MessageGenerator::Generate<Message>});
#include "protocol/packet_ids.inc"
#undef PACKET
}

MessageGenerator::Message MessageGenerator::Next() {
  while (true) {
    const MessageType& type = types_[RandomBelow(static_cast<int>(types_.size()))];
    const bool is_rare = std::ranges::count(rare_ids_, type.id);
    if (!is_rare || RandomBelow(100) == 0) return (this->*type.generate)();
  }
}

void MessageGenerator::CollectNumbers(const Packet& packet) {
  const std::uint16_t with_random_keys[] = {PacketId<S2C_Login>, PacketId<S2C_ReLogin>,
      PacketId<S2C_Battle_Zone_Create>, PacketId<S2C_Battle_Zone_Get_Room_Info>};
  if (std::ranges::count(with_random_keys, packet.Id())) return;
  constexpr size_t MaxNumbers = 4000;
  const auto* words = reinterpret_cast<const int*>(packet.Body().data());
  for (size_t i = 0; i < packet.Body().size() / sizeof(int); ++i) {
    if (words[i] <= 0) continue;
    if (collected_numbers_.size() < MaxNumbers)
      collected_numbers_.push_back(words[i]);
    else
      collected_numbers_[RandomBelow(MaxNumbers)] = words[i];
  }
}

template <class T>
MessageGenerator::Message MessageGenerator::Generate() {
  builder_.Clear();
  code_ = fmt::format("Build<{}>", T::Traits::name);
  builder_.Finish(GenerateTable<T>());
  return {{PacketId<T>, {builder_.GetBufferPointer(), builder_.GetSize()}}, std::move(code_)};
}

template <class T>
flatbuffers::Offset<T> MessageGenerator::GenerateTable() {
  return CallWithRandomFields(T::Traits::Create);
}

template <class T, class... Fields>
flatbuffers::Offset<T> MessageGenerator::CallWithRandomFields(
    flatbuffers::Offset<T> (*create)(flatbuffers::FlatBufferBuilder&, Fields...)) {
  ++depth_;
  code_ += '(';
  const auto separate = [this] { code_ += code_.back() == '(' ? "" : ", "; };
  // With braces, the values are generated from left to right, so `code_` lists them in the right order. With
  // parentheses, the compiler could choose any order.
  const std::tuple<Fields...> fields{(separate(), GenerateValue(Type<Fields>()))...};
  --depth_;
  code_ += ')';
  return std::apply([&](auto... values) { return create(builder_, values...); }, fields);
}

template <class T>
T MessageGenerator::GenerateValue(Type<T>) {
  using Limits = std::numeric_limits<T>;
  T value{};
  if constexpr (std::is_same_v<T, bool>) {
    value = RandomBelow(2);
  } else if constexpr (std::is_enum_v<T>) {
    // Usually a low number, which is often valid, and rarely any number from -128 to 126.
    value = static_cast<T>(RandomBelow(12) ? RandomBelow(24) : RandomBelow(255) - 128);
    code_ += NameOf<T>();
  } else if constexpr (std::is_floating_point_v<T>) {
    constexpr T edge_cases[] = {0, 1, -1, 10, T(1e30), T(-1e30), Limits::quiet_NaN(), Limits::infinity()};
    value = RandomBelow(3) ? static_cast<T>(RandomBelow(100)) / 10 : edge_cases[RandomBelow(std::size(edge_cases))];
  } else {
    constexpr T edge_cases[] = {T(-1), 100, T(1'000'000), Limits::max(), Limits::min()};
    const auto one_of = [&](const auto& list) {
      return static_cast<T>(list[RandomBelow(static_cast<int>(std::size(list)))]);
    };
    const int choice = RandomBelow(10);
    if (choice < 2)
      value = one_of(frequent_numbers);
    else if (choice < 5)
      value = one_of(collected_numbers_);
    else if (choice < 8)
      value = static_cast<T>(RandomBelow(12));
    else
      value = one_of(edge_cases);
  }
  if constexpr (std::is_enum_v<T>)
    code_ += fmt::format("({})", static_cast<int>(value));
  else
    code_ += fmt::format("{}", value);
  return value;
}

flatbuffers::Offset<flatbuffers::String> MessageGenerator::GenerateValue(
    Type<flatbuffers::Offset<flatbuffers::String>>) {
  static const std::string texts[] = {"", "a", "Q0001001", "\xff\xfe", "<size=9>{0}", "GIFT", "%s%n", {"a\0b", 3},
      std::string(300, 'W'), std::string(2000, '\xea')};
  if (RandomBelow(6) == 0) return GenerateNull();
  const std::string& text = texts[RandomBelow(std::size(texts))];
  code_ += text.size() < 100 ? fmt::format("{:?}", text) : fmt::format("std::string({}, {:?})", text.size(), text[0]);
  return builder_.CreateString(text);
}

template <class T>
flatbuffers::Offset<T> MessageGenerator::GenerateValue(Type<flatbuffers::Offset<T>>) {
  if (RandomBelow(12) == 0) return GenerateNull();
  code_ += NameOf<T>();
  return GenerateTable<T>();
}

template <class T>
flatbuffers::Offset<flatbuffers::Vector<T>> MessageGenerator::GenerateValue(
    Type<flatbuffers::Offset<flatbuffers::Vector<T>>>) {
  if (RandomBelow(5) == 0) return GenerateNull();
  const int max_count = depth_ > 3 ? 1 : RandomBelow(40) == 0 ? 299 : 7;
  const int count = RandomBelow(max_count + 1);
  std::vector<std::conditional_t<std::is_same_v<T, bool>, std::uint8_t, T>> values;
  code_ += fmt::format("List<{}>{{", NameOf(T()));
  for (int i = 0; i < count; ++i) {
    const size_t previous_size = code_.size();
    if (code_.back() != '{') code_ += ", ";
    const T value = GenerateValue(Type<T>());
    if constexpr (requires { value.IsNull(); })
      if (value.IsNull()) {  // a list can't contain null, so this item is skipped
        code_.resize(previous_size);
        continue;
      }
    values.push_back(value);
  }
  code_ += '}';
  return builder_.CreateVector(values).o;
}

}  // namespace tests
