#include "fuzz/any_message.h"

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

// The type's name in code that builds a message.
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

AnyMessage::AnyMessage(std::string_view side, std::vector<std::uint16_t> rare)
    : rare_(std::move(rare)), chance_(std::getenv("SEED") ? std::stoul(std::getenv("SEED")) : std::random_device{}()) {
#define PACKET(main_command, sub_command, Message) \
  if (std::string_view(#Message).starts_with(side)) makers_.push_back({PacketId<Message>, &AnyMessage::Make<Message>});
#include "protocol/packet_ids.inc"
#undef PACKET
}

AnyMessage::Made AnyMessage::Next() {
  const Maker& maker = makers_[RandomBelow(static_cast<int>(makers_.size()))];
  return std::ranges::count(rare_, maker.id) && RandomBelow(100) ? Next() : (this->*maker.make)();
}

void AnyMessage::CollectNumbers(const Packet& packet) {
  const std::uint16_t Keys[] = {PacketId<S2C_Login>, PacketId<S2C_ReLogin>, PacketId<S2C_Battle_Zone_Create>,
      PacketId<S2C_Battle_Zone_Get_Room_Info>};
  if (std::ranges::count(Keys, packet.Id())) return;
  constexpr size_t Most = 4000;
  const auto* words = reinterpret_cast<const int*>(packet.Body().data());
  for (size_t i = 0; i < packet.Body().size() / sizeof(int); ++i)
    if (words[i] > 0) {
      if (known_.size() < Most) {
        known_.push_back(words[i]);
      } else {
        known_[RandomBelow(Most)] = words[i];
      }
    }
}

template <class Message>
AnyMessage::Made AnyMessage::Make() {
  builder_.Clear();
  code_ = fmt::format("Build<{}>", Message::Traits::name);
  builder_.Finish(Table<Message>());
  return {{PacketId<Message>, {builder_.GetBufferPointer(), builder_.GetSize()}}, std::move(code_)};
}

template <class T>
flatbuffers::Offset<T> AnyMessage::Table() {
  return Call(T::Traits::Create);
}

template <class T, class... Fields>
flatbuffers::Offset<T> AnyMessage::Call(flatbuffers::Offset<T> (*create)(flatbuffers::FlatBufferBuilder&, Fields...)) {
  ++depth_;
  code_ += '(';
  const std::tuple<Fields...> fields{(code_ += code_.back() == '(' ? "" : ", ", Value(Kind<Fields>()))...};
  --depth_;
  code_ += ')';
  return std::apply([&](auto... all) { return create(builder_, all...); }, fields);
}

template <class T>
T AnyMessage::Value(Kind<T>) {
  using Limits = std::numeric_limits<T>;
  T value{};
  if constexpr (std::is_same_v<T, bool>) {
    value = RandomBelow(2);
  } else if constexpr (std::is_enum_v<T>) {
    value = static_cast<T>(RandomBelow(12) ? RandomBelow(24) : RandomBelow(255) - 128);
    code_ += NameOf<T>();
  } else if constexpr (std::is_floating_point_v<T>) {
    constexpr T all[] = {0, 1, -1, 10, T(1e30), T(-1e30), Limits::quiet_NaN(), Limits::infinity()};
    value = RandomBelow(3) ? static_cast<T>(RandomBelow(100)) / 10 : all[RandomBelow(std::size(all))];
  } else {
    constexpr T all[] = {T(-1), 100, T(1'000'000), Limits::max(), Limits::min()};
    const auto any_of = [&](const auto& list) {
      return static_cast<T>(list[RandomBelow(static_cast<int>(std::size(list)))]);
    };
    const int how = RandomBelow(10);
    value = how < 2   ? any_of(about)
            : how < 5 ? any_of(known_)
            : how < 8 ? static_cast<T>(RandomBelow(12))
                      : any_of(all);
  }
  if constexpr (std::is_enum_v<T>)
    code_ += fmt::format("({})", static_cast<int>(value));
  else
    code_ += fmt::format("{}", value);
  return value;
}

flatbuffers::Offset<flatbuffers::String> AnyMessage::Value(Kind<flatbuffers::Offset<flatbuffers::String>>) {
  static const std::string all[] = {"", "a", "Q0001001", "\xff\xfe", "<size=9>{0}", "GIFT", "%s%n", {"a\0b", 3},
      std::string(300, 'W'), std::string(2000, '\xea')};
  if (RandomBelow(6) == 0) return code_ += "nullptr", 0;
  const std::string& text = all[RandomBelow(std::size(all))];
  code_ += text.size() < 100 ? fmt::format("{:?}", text) : fmt::format("std::string({}, {:?})", text.size(), text[0]);
  return builder_.CreateString(text);
}

template <class T>
flatbuffers::Offset<T> AnyMessage::Value(Kind<flatbuffers::Offset<T>>) {
  if (RandomBelow(12) == 0) return code_ += "nullptr", 0;
  code_ += NameOf<T>();
  return Table<T>();
}

template <class T>
flatbuffers::Offset<flatbuffers::Vector<T>> AnyMessage::Value(Kind<flatbuffers::Offset<flatbuffers::Vector<T>>>) {
  if (RandomBelow(5) == 0) return code_ += "nullptr", 0;
  const int count = depth_ > 3 ? RandomBelow(2) : RandomBelow(40) ? RandomBelow(8) : RandomBelow(300);
  std::vector<std::conditional_t<std::is_same_v<T, bool>, std::uint8_t, T>> all;
  code_ += fmt::format("List<{}>{{", NameOf(T()));
  for (int i = 0; i < count; ++i) {
    const size_t before = code_.size();
    if (code_.back() != '{') code_ += ", ";
    const T one = Value(Kind<T>());
    if constexpr (requires { one.IsNull(); })
      if (one.IsNull()) {  // a list can't hold missing records
        code_.resize(before);
        continue;
      }
    all.push_back(one);
  }
  code_ += '}';
  return builder_.CreateVector(all).o;
}

}  // namespace tests
