#pragma once
#include <random>

#include "protocol/packet.h"

namespace tests {

// Makes valid messages with random contents, as a broken or hostile peer may send them. The environment variable SEED
// makes them the same each time.
class AnyMessage {
 public:
  // `side` is "C2S_" or "S2C_". Messages in `rare` come seldom, since they end the state that the others need.
  AnyMessage(std::string_view side, std::vector<std::uint16_t> rare);

  struct Made {
    NetworkVeltrane::Packet packet;
    std::string code;  // C++ code that builds the packet, for a test
  };
  Made Next();
  // Keeps the packet's numbers, to use them in messages. Leaves out packets with keys, which differ in each run.
  void CollectNumbers(const NetworkVeltrane::Packet& packet);
  std::vector<int> about{0};  // ids that the next messages should often contain
  int RandomBelow(int end) { return static_cast<int>(chance_() % static_cast<unsigned>(end)); }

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
