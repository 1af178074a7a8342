#include "protocol/frame.h"

#include "protocol/login_generated.h"
#include "tests/support.h"

namespace NetworkVeltrane {
namespace {

using Bytes = std::vector<std::uint8_t>;

// Passes the stream to the reader in pieces of `piece_size` bytes, and returns the packets.
std::vector<Packet> Read(FrameReader& reader, std::span<const std::uint8_t> stream, size_t piece_size) {
  std::vector<Packet> packets;
  while (!stream.empty()) {
    const auto space = reader.PrepareSpace();
    const size_t count = std::min({piece_size, stream.size(), space.size()});
    std::copy_n(stream.begin(), count, space.begin());
    stream = stream.subspan(count);
    reader.Received(count);
    while (auto packet = reader.Next()) packets.push_back(*packet);
  }
  return packets;
}

TEST(FrameTest, AFrameHasTheExpectedBytesAndAMaximumSize) {
  EXPECT_EQ(Frame(Build<C2S_User_Now>(0)), Bytes({0, 0, 0x12, 0, 3, 0x90, 8, 0, 0, 0, 4, 0, 4, 0, 4, 0, 0, 0}));
  EXPECT_EQ(Frame(Packet(1, Bytes(MaxFrameSize - FrameHeaderSize))).size(), MaxFrameSize);
  EXPECT_EQ(Frame(Packet(1, Bytes(MaxFrameSize - FrameHeaderSize + 1))), Bytes());
}

TEST(FrameTest, PacketsAreReadFromPiecesOfAnySize) {
  Bytes stream;
  const size_t sizes[] = {12, 0, 1, MaxFrameSize - FrameHeaderSize, 300, MaxFrameSize - FrameHeaderSize, 7};
  for (size_t i = 0; i < std::size(sizes); ++i) {
    const Bytes frame = Frame(Packet(i + 1, Bytes(sizes[i], i + 1)));
    stream.insert(stream.end(), frame.begin(), frame.end());
  }
  for (const size_t piece_size : {size_t{1}, size_t{5}, size_t{7}, size_t{4096}, FrameReader::BuffSize}) {
    FrameReader reader;
    const auto packets = Read(reader, stream, piece_size);
    ASSERT_EQ(packets.size(), std::size(sizes)) << piece_size;
    for (size_t i = 0; i < std::size(sizes); ++i) {
      EXPECT_EQ(packets[i].Id(), i + 1);
      EXPECT_TRUE(std::ranges::equal(packets[i].Body(), Bytes(sizes[i], i + 1)));
    }
  }
}

TEST(FrameTest, AFrameWithoutABodyIsReturnedWhenTheNextFrameBegins) {
  FrameReader reader;
  EXPECT_TRUE(Read(reader, Bytes{0, 0, 6, 0, 3, 7}, 6).empty());
  EXPECT_EQ(Read(reader, Bytes{0}, 1).size(), 1);
}

TEST(FrameTest, InvalidHeadersAreRefused) {
  const Bytes shorter_than_header{0, 0, 5, 0, 3, 7, 0};
  const Bytes zero_length{0, 0, 0, 0, 3, 7, 0};
  const Bytes zero_id{0, 0, 8, 0, 0, 0, 0};
  for (const Bytes& start : {shorter_than_header, zero_length, zero_id}) {
    FrameReader reader;
    EXPECT_THROW(Read(reader, start, 7), std::runtime_error);
  }
}

}  // namespace
}  // namespace NetworkVeltrane
