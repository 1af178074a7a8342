#pragma once
#include <random>

#include "protocol/packet.h"

namespace tests {

// Makes messages as a broken or hostile program could send them: their format is valid, but their values are random.
// Two runs with the same number in the environment variable SEED make the same messages.
class MessageGenerator {
 public:
  // `prefix` is "C2S_" for messages of the client, and "S2C_" for those of the server. `rare_ids` are the ids of
  // messages that are made seldom, since they can end the session or the battle.
  MessageGenerator(std::string_view prefix, std::vector<std::uint16_t> rare_ids);

  struct Message {
    NetworkVeltrane::Packet packet;
    std::string cpp_code;  // C++ code that builds the packet, for a test
  };
  Message Next();
  // Remembers the numbers in the packet, so that later messages can contain them. Ignores packets with a random key,
  // such as the key of a session: this key is different in each run, but runs with the same SEED must make the same
  // messages.
  void CollectNumbers(const NetworkVeltrane::Packet& packet);
  std::vector<int> frequent_numbers{0};  // numbers that the next messages should contain often, such as account ids
  int RandomBelow(int end) { return static_cast<int>(random_() % static_cast<unsigned>(end)); }

 private:
  template <class T>
  Message Generate();
  template <class T>
  flatbuffers::Offset<T> GenerateTable();
  template <class T, class... Fields>
  flatbuffers::Offset<T> CallWithRandomFields(
      flatbuffers::Offset<T> (*create)(flatbuffers::FlatBufferBuilder&, Fields...));

  template <class T>
  struct Type {};  // selects the overload of GenerateValue
  template <class T>
  T GenerateValue(Type<T>);
  template <class T>
  flatbuffers::Offset<T> GenerateValue(Type<flatbuffers::Offset<T>>);
  template <class T>
  flatbuffers::Offset<flatbuffers::Vector<T>> GenerateValue(Type<flatbuffers::Offset<flatbuffers::Vector<T>>>);
  flatbuffers::Offset<flatbuffers::String> GenerateValue(Type<flatbuffers::Offset<flatbuffers::String>>);

  flatbuffers::uoffset_t GenerateNull() {  // for a field that the message does not contain
    code_ += "nullptr";
    return 0;
  }

  struct MessageType {
    std::uint16_t id;
    Message (MessageGenerator::*generate)();
  };
  std::vector<MessageType> types_;
  const std::vector<std::uint16_t> rare_ids_;
  std::mt19937 random_;
  std::vector<int> collected_numbers_{0, 1, 2, 3};
  // The current message:
  flatbuffers::FlatBufferBuilder builder_;
  std::string code_;
  int depth_ = 0;  // how many tables enclose the current field
};

}  // namespace tests
