#include "net/network_manager.h"

#include "account/reward_card_info.h"
#include "account/user_item_info.h"
#include "net/net_utils.h"
#include "net/receive_queue.h"
#include "protocol/battle_card_generated.h"
#include "protocol/records_generated.h"
#include "tests/net/network_fixture.h"

using tests::NetworkTest;

namespace NetworkVeltrane {
namespace {

// Puts the packets into the queue of received packets, as a connection does.
void Deliver(const std::vector<Packet>& packets) {
  FrameReader reader;
  for (const Packet& packet : packets) {
    std::ranges::copy(Frame(packet), reader.PrepareSpace().begin());
    reader.Received(Frame(packet).size());
  }
  SessionManager::Instance().Login.Received->TakeFrom(reader);
}

std::string handled;
void HandleKeyLogin(const S2C_KeyLogin& packet) { handled += std::to_string(packet.NResult()); }
void HandleShared(Shared<const S2C_Transfer_Set> packet) { handled += packet->SCode(); }
void HandleFrameEnding(const S2C_Transfer_Get& packet) { handled += "R" + std::to_string(packet.NResult()); }
void Fail(const S2C_CreateGuest&) { throw std::runtime_error("a handler failed"); }

std::string HandledInNextFrame() {
  handled.clear();
  tests::RunFrames(1);
  return handled;
}

struct DispatchTest : NetworkTest {
  void SetUp() override {
    NetworkTest::SetUp();
    PacketHandler::Instance().AddAction(HandleKeyLogin, HandleShared, Fail);
    PacketHandler::Instance().AddFrameEndingAction(HandleFrameEnding);
  }
  const Packet first = Build<S2C_KeyLogin>(1), second = Build<S2C_KeyLogin>(2),
               frame_ending = Build<S2C_Transfer_Get>(3, AuthType::None, nullptr, nullptr),
               failing = Build<S2C_CreateGuest>(0, nullptr, nullptr), unknown = Build<S2C_KeepAlive>(0);
};

TEST_F(DispatchTest, AFrameEndingActionDelaysFurtherPacketsToTheNextFrame) {
  Deliver({first, second, Build<S2C_Transfer_Set>(0, "x"), frame_ending, frame_ending, first, unknown, second});
  EXPECT_EQ(HandledInNextFrame(), "12xR3");
  EXPECT_EQ(HandledInNextFrame(), "R3");
  EXPECT_EQ(HandledInNextFrame(), "12");
  EXPECT_EQ(HandledInNextFrame(), "");
}

TEST_F(DispatchTest, PacketsAfterAFailingHandlerWaitForTheNextFrame) {
  tests::ExpectFault("S2C_CreateGuest 2/7");  // the packet whose handler fails
  Deliver({first, failing, second});
  EXPECT_EQ(HandledInNextFrame(), "1");
  EXPECT_EQ(HandledInNextFrame(), "2");
}

TEST_F(DispatchTest, AnEndlessStreamOfPacketsDoesNotBlockTheFrame) {
  engine::Clock::simulated = false;  // with a simulated clock, there is no time limit for handling packets
  const engine::Finally done{[] { engine::Clock::simulated = true; }};
  static int count;
  count = 0;
  PacketHandler::Instance().SetAddPacketFunc<S2C_KeyLogin>({&Network(), [this](const S2C_KeyLogin&) {
    if (++count < 2'000'000) Deliver({first});
  }});
  Deliver({first});
  tests::RunFrames(1);
  const int count_after_first_frame = count;
  EXPECT_LT(count_after_first_frame, 2'000'000);
  tests::RunFrames(1);
  EXPECT_GT(count, count_after_first_frame) << "the next frame handles further packets";
}

TEST_F(DispatchTest, ADamagedMessageReachesNoHandler) {
  std::vector<std::string> errors;
  const Action<engine::LogKind, std::string> listener{&Network(), [&](engine::LogKind kind, std::string line) {
    if (kind == engine::LogKind::Error) errors.push_back(line);
  }};
  engine::logged.Add(listener);
  Deliver({Packet(first.Id(), first.Body().first(first.Body().size() - 4)), second});
  EXPECT_EQ(HandledInNextFrame(), "2");
  engine::logged.Remove(listener);
  EXPECT_THAT(errors, testing::ElementsAre("damaged: S2C_KeyLogin 2/5, 16 bytes"));
}

TEST_F(DispatchTest, AnAddedCallbackRunsAfterTheHandler) {
  PacketHandler::Instance().SetAddPacketFunc<S2C_KeyLogin>(
      {&Network(), [](const S2C_KeyLogin& packet) { handled += "also" + std::to_string(packet.NResult()); }});
  Deliver({first, second});
  EXPECT_EQ(HandledInNextFrame(), "1also12also2");
}

TEST_F(DispatchTest, PacketsFromBeforeARestartOrWithoutAHandlerAreIgnored) {
  Deliver({first});
  tests::ResetProgram();
  SetUp();
  EXPECT_EQ(HandledInNextFrame(), "");
  PacketHandler::Instance().RemoveAllAction();
  Deliver({first});
  EXPECT_EQ(HandledInNextFrame(), "");
}

TEST_F(NetworkTest, TheSessionsClockFollowsTheServer) {
  const tests::FakeServer server;
  Connect(server);
  // The client asked for the time at 12 s and gets the answer at 12.12 s. So the latency is half of 120 ms.
  tests::RunFrames(1, 12.12f);
  sessions().TimeSync(12'000, 1'700'000'000);
  EXPECT_EQ(sessions().Latency, 60);
  const DateTime expected(2023, 11, 14, 22, 13, 20);
  EXPECT_EQ((sessions().AccessedTime - expected).ticks, TimeSpan::FromSeconds(0.06).ticks);
  EXPECT_EQ((sessions().TimeInSession() - expected).ticks, TimeSpan::FromSeconds(0.06).ticks);

  int call_count = 0;
  Network().TimeCounter->WaitSecond(0.9f, {&Network(), [&] { ++call_count; }});
  tests::RunFrames(1, 0.5f);
  EXPECT_EQ(call_count, 0);
  tests::RunFrames(1, 0.5f);
  EXPECT_EQ(call_count, 1);
  EXPECT_EQ((sessions().TimeInSession() - expected).ticks, TimeSpan::FromSeconds(1.06).ticks);

  ASSERT_TRUE(WaitUntil([&] { return server.Received().size() == 2; }, 0.1f))
      << "the client asks for the server's time again";
  const auto request = server.Received()[1].Read<C2S_Time_Sync>();
  EXPECT_EQ(request->Latency(), 60);
  EXPECT_GE(request->Timestamp(), 13'120);
  tests::RunFrames(100);
  EXPECT_EQ(server.Received().size(), 2) << "the client waits for the answer before it asks for the time again";
  Network().DisconnectLoginServer();
  EXPECT_LT(DateTime::UtcNow() - sessions().TimeInSession(), TimeSpan::FromSeconds(1))
      << "without a connection, the client uses the device's clock";
}

TEST_F(NetworkTest, TheServersTimeAdvancesBetweenItsMessages) {
  EXPECT_EQ(Network().NowServerTime(), 0);
  Deliver({Build<S2C_User_Now>(1'700'000'000)});
  tests::RunFrames(1);
  tests::RunFrames(1, 10.9f);
  EXPECT_EQ(Network().NowServerTime(), 1'700'000'010);
  // dtNowServerTime is the time in the server's last message, in UTC+9. Unlike NowServerTime, it does not advance.
  EXPECT_EQ(Network().dtNowServerTime, DateTime(2023, 11, 15, 7, 13, 20));
  EXPECT_EQ(Network().AppStartDateTime.AddSeconds(engine::Clock::real).ToString("HH:mm:ss"), "07:13:30");
}

TEST_F(NetworkTest, ImpossibleTimesFromTheServerAreClamped) {
  for (const std::int64_t absurd : {std::numeric_limits<std::int64_t>::min(), std::numeric_limits<std::int64_t>::max()})
    Deliver({Build<S2C_User_Now>(absurd), Build<S2C_Time_Sync>(0, absurd, absurd)});
  tests::RunFrames(2);
  EXPECT_EQ(Network().dtNowServerTime.Year(), 9999);
}

TEST(PacketHandler, ARewardContainsTheReplacementForSurplusCopies) {
  TBL::ITEMDATA_TABLE::LoadFromJson(R"([{"ItemID": 1, "ItemType": 1}, {"ItemID": 1001, "ItemType": 101}])");
  const struct {
    int id, replacement, replacement_count;
    UserItemType type, replacement_type;
  } cases[] = {
      {1001, 1, 50, UserItemType::Card, UserItemType::Gold},
      {1001, 1, 0, UserItemType::Card, UserItemType::None},   // the replacement has the count 0
      {1001, 0, 50, UserItemType::Card, UserItemType::None},  // no replacement
      {1001, 9, 50, UserItemType::Card, UserItemType::None},  // the replacement is an unknown item
      {9, 0, 0, UserItemType::None, UserItemType::None},      // the reward is an unknown item
  };
  List<UserItemInfo> items;
  List<RewardCardInfo> cards;
  for (const auto& [id, replacement, replacement_count, type, replacement_type] : cases) {
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(CreateItemInfo_CountOver(builder, id, 4, 2, replacement, replacement_count));
    const auto& reward = *flatbuffers::GetRoot<ItemInfo_CountOver>(builder.GetBufferPointer());
    PacketHandler::AddCountOverItemInfo(reward, items);
    PacketHandler::AddCountOverCardInfo(reward, cards);
    EXPECT_EQ(PacketHandler::GetItemType(id), type);
    EXPECT_EQ(items.back().ItemType, type);
    EXPECT_EQ(items.back().ItemCount, 2);
    EXPECT_EQ(items.back().CountOverRewardItemType, replacement_type);
    EXPECT_EQ(cards.back().CardID, id);
    EXPECT_EQ(cards.back().CardLevel, 4);
    EXPECT_EQ(cards.back().CountOverRewardItemType, replacement_type);
    EXPECT_EQ(cards.back().CountOverRewardItemCount, replacement_type == UserItemType::None ? 0 : 50);
  }
  TBL::ITEMDATA_TABLE::Clear();
}

TEST(NetUtils, ConvertsVectorsFromMessages) {
  EXPECT_EQ(NetUtils::ToVector3({}), Vector3());
  flatbuffers::FlatBufferBuilder builder;
  builder.Finish(CreateVec3(builder, 1, 0, 0));
  const Vec3* east = flatbuffers::GetRoot<Vec3>(builder.GetBufferPointer());
  EXPECT_EQ(NetUtils::ToVector3(east), (Vector3{1, 0, 0}));
  EXPECT_NEAR((NetUtils::ToQuaternion(east) * Vector3{0, 0, 1}).x, 1, 1e-6);
}

TEST(DataVerifier, RecognisesARepeatedPacketForHalfASecond) {
  Session::DataVerifier verifier;
  const Packet first = Build<S2C_KeyLogin>(1), second = Build<S2C_KeyLogin>(2);
  verifier.TimerStart();
  EXPECT_FALSE(verifier.IsSkip(first));
  verifier.SetData(first);
  EXPECT_TRUE(verifier.IsSkip(first));
  EXPECT_FALSE(verifier.IsSkip(second));
  tests::RunFrames(1, 0.6f);
  EXPECT_FALSE(verifier.IsSkip(first));
  EXPECT_TRUE(verifier.IsSame(first));
  verifier.Reset();
  EXPECT_FALSE(verifier.IsSame(first));
}

}  // namespace
}  // namespace NetworkVeltrane
