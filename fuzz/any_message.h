#pragma once
#include <random>

#include "protocol/packet.h"

namespace tests {

// Makes whole messages with any contents: what a broken or hostile peer may say. All follows from SEED in the
// environment.
class AnyMessage {
 public:
  // Of one side, "C2S_" or "S2C_". Rare ones are those that end what the others are for.
  AnyMessage(std::string_view side, std::vector<std::uint16_t> rare);

  struct Made {
    NetworkVeltrane::Packet packet;
    std::string code;  // that builds it, for a test
  };
  Made Next();
  void Hear(const NetworkVeltrane::Packet& packet);  // what the other side says holds numbers that mean something to it
  std::vector<int> about{0};                         // the players and the place that the next ones are mostly about
  int Number(int end) { return static_cast<int>(chance_() % static_cast<unsigned>(end)); }

 private:
  template <class Message>
  Made Make();
  template <class T>
  flatbuffers::Offset<T> Table();
  template <class T, class... Fields>
  flatbuffers::Offset<T> Call(flatbuffers::Offset<T> (*create)(flatbuffers::FlatBufferBuilder&, Fields...));

  template <class T>
  struct Kind {};
  template <class T>
  T Value(Kind<T>);
  template <class T>
  flatbuffers::Offset<T> Value(Kind<flatbuffers::Offset<T>>);
  template <class T>
  flatbuffers::Offset<flatbuffers::Vector<T>> Value(Kind<flatbuffers::Offset<flatbuffers::Vector<T>>>);
  flatbuffers::Offset<flatbuffers::String> Value(Kind<flatbuffers::Offset<flatbuffers::String>>);

  struct Maker {
    std::uint16_t id;
    Made (AnyMessage::*make)();
  };
  std::vector<Maker> makers_;
  const std::vector<std::uint16_t> rare_;
  std::mt19937 chance_;
  std::vector<int> known_{0, 1, 2, 3};
  flatbuffers::FlatBufferBuilder builder_;
  std::string code_;
  int depth_ = 0;
};

}  // namespace tests
