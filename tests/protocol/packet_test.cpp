#include "protocol/packet.h"

#include <fmt/format.h>

#include "protocol/account_generated.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "protocol/collection_generated.h"
#include "protocol/commands_generated.h"
#include "protocol/enums.h"
#include "protocol/login_generated.h"
#include "protocol/profile_generated.h"
#include "protocol/progression_generated.h"
#include "tests/support.h"

namespace NetworkVeltrane {
namespace {

std::vector<std::uint8_t> Bytes(std::string_view hex) {
  std::vector<std::uint8_t> bytes;
  std::string digits;
  for (char c : hex) {
    if (std::isxdigit(c)) digits += c;
    if (digits.size() == 2) {
      bytes.push_back(std::stoi(digits, nullptr, 16));
      digits.clear();
    }
  }
  return bytes;
}

std::string Hex(std::span<const std::uint8_t> bytes) { return fmt::format("{:02X}", fmt::join(bytes, " ")); }

// The expected body of the packet that BattleRecord() builds below, in the format of FlatBuffers. Before each table
// stands its vtable: the size of the vtable, the size of the table, and the offset of each field in the table, or 0 if
// the field was left out. The table itself begins with the distance back to its vtable.
const char* battle_record_hex =
    "0C000000 0000"                            // the outermost table begins at byte 12
    "0600 0800 0400  06000000 04000000"        // its only field is a list, 4 bytes further on
    "01000000 14000000"                        // the list has one table, 20 bytes further on
    "1000 0A00 0000 0000 0000 0000 0000 0400"  // only the sixth field of this table has a value
    "10000000 1C000000 0000"                   // this value is another table, 0x1C (28) bytes further on
    "1600 2800 0800 0C00 1000 0700 1400 1800 1C00 2000 2400"
    "16000000 000000 04"  // 04 is the player's level, a field of one byte
    "01000000 2C000000 03000000 05000000 06000000 14000000 08000000 09000000"
    "01000000 05000000"              // levels
    "01000000 E9030000"              // deck
    "03000000 00AC 3DD8 00DE 0000";  // name: 3 UTF-16 units, since the second character needs two

Packet BattleRecord() {
  const Record<PlayerRecordInfo> player({.NUAID = 1,
      .SNickname = std::u16string(u"가😀"),
      .NAvatarID = 3,
      .NLevel = 4,
      .NTrophy = 5,
      .NRewardTrophy = 6,
      .NDeckList = std::vector{1001},
      .NLevelList = std::vector{5},
      .NPerfectCount = 9});
  return Build<S2C_User_BattleRecord_Load>(std::vector{Record<BattleRecordInfo>({.StMyPlayerRecordInfo = player})});
}

TEST(PacketTest, MessagesHaveTheExpectedBytes) {
  const std::pair<Packet, const char*> cases[] = {
      // A table without any field, since the value 0 is never written.
      {Build<C2S_User_Now>(0), "08000000  0400 0400  04000000"},
      {Build<C2S_Time_Sync>(12000, 60), "10000000 00000000  0800 1000 0800 0400  08000000 3C000000 E02E000000000000"},
      // The two slot types (02 and 01) have one byte each. They are written before the larger fields, although UAID is
      // the first field.
      {Build<C2S_Battle_Zone_Card_Swap>({.UAID = 7,
           .DestCardSlotType = CardSlotType::Battle,
           .DestCardSlotIndex = 5,
           .SrcCardSlotType = CardSlotType::Deck,
           .SrcCardSlotIndex = 3}),
          "14000000 0000  0E00 1400 0800 0600 0C00 0700 1000  0E000000 0000 02 01 07000000 05000000 03000000"},
      {Build<S2C_Battle_Zone_Character_Damage>({.PlayTime = 1.5f,
           .CharID = 7,
           .Damage = 100,
           .AttackCharID = 8,
           .Critical = true,
           .DamageType = CharacterDamageType::Chain,
           .SP = -1}),
          "18000000 0000  1200 1C00 0800 0C00 1000 1400 0600 0700 1800"
          "12000000 0000 01 03 0000C03F 07000000 64000000 08000000 FFFFFFFF"},
      // The last field is left out, so the vtable does not contain it.
      {Build<C2S_Login>({.AccountID = "ab",
           .Password = "1234",
           .OsType = OSType::android,
           .EProtocolVersion = ProtocolVersion::Current}),
          "10000000  0C00 1400 0800 0C00 0700 1000  0C000000 000000 01 18000000 08000000 02000000"
          "04000000 3132333400 000000  02000000 616200 00"},
      // Unlike the number 0, an empty text is written. It consists of the length 0 and the terminating 0.
      {Build<C2S_User_InviteFriend_GetReward>("", 400),
          "0C000000  0800 0C00 0400 0800  08000000 08000000 90010000  00000000 00 000000"},
      {Build<C2S_User_Deck_Name_Update>(Record<UserDeckNameInfo>(2, "A")),
          "0C000000 0000  0600 0800 0400  06000000 0C000000"
          "0800 0C00 0700 0800  08000000 000000 02 04000000  01000000 4100 0000"},
      // The second record comes first in the packet. It has only one field, since its other value is 0.
      {Build<C2S_User_Setting_Change>(
           std::vector{Record<SettingInfo>(PushType::Event, 1), Record<SettingInfo>(PushType::Night, 0)}),
          "0C000000 0000  0600 0800 0400  06000000 04000000  02000000 20000000 0C000000 0000"
          "0600 0800 0700  06000000 000000 02  0800 0800 0600 0700  08000000 0000 01 01"},
      {BattleRecord(), battle_record_hex},
  };
  for (const auto& [packet, expected] : cases) EXPECT_EQ(Hex(packet.Body()), Hex(Bytes(expected))) << Describe(packet);
}

TEST(PacketTest, ReadsNestedRecordsAndLists) {
  const auto load =
      Packet(PacketId<S2C_User_BattleRecord_Load>, Bytes(battle_record_hex)).Read<S2C_User_BattleRecord_Load>();
  ASSERT_EQ(load->StBattleRecordInfoList().size(), 1);
  for (const BattleRecordInfo* record : load->StBattleRecordInfoList()) {
    const PlayerRecordInfo& player = *record->StMyPlayerRecordInfo();
    EXPECT_EQ(std::string(player.SNickname()), "가😀");
    EXPECT_EQ(player.NUAID(), 1);
    EXPECT_EQ(player.NLevel(), 4);
    EXPECT_EQ(player.NPerfectCount(), 9);
    EXPECT_EQ(engine::List<int>(player.NDeckList()), engine::List<int>{1001});
    EXPECT_EQ(player.NLevelList()[0], 5);
    EXPECT_THROW(player.NLevelList()[1], std::out_of_range);
    EXPECT_FALSE(record->StYrPlayerRecordInfo());
    EXPECT_THROW(record->StYrPlayerRecordInfo()->NLevel(), std::runtime_error);
  }
}

TEST(PacketTest, MissingFieldsReadAsEmpty) {
  const auto data =
      Packet(PacketId<S2C_User_Load_SubData>, Bytes("08000000 04000400 04000000")).Read<S2C_User_Load_SubData>();
  for (const PostInfo* mail : data->StPostInfoList()) FAIL() << mail;
  EXPECT_EQ(data->TAccountCreateTime(), 0);
  const std::string inviter = data->SInviteUID();
  EXPECT_EQ(inviter, "");
  EXPECT_FALSE(data->SInviteUID());
  EXPECT_THROW(data->StUserShopPack()->StSeasonPass(), std::runtime_error);

  const auto login = Build<S2C_Login>({.UAID = 7, .SServerIP = "", .SGuestID = "token"}).Read<S2C_Login>();
  EXPECT_TRUE(login->SServerIP());
  EXPECT_TRUE(login->SServerIP().empty());
  EXPECT_TRUE(login->SGuestID() == "token");
}

TEST(PacketTest, AMessageKeepsItsBodyAlive) {
  engine::Shared<const S2C_Time_Sync> kept;
  {
    // The body follows a header of 6 bytes, so its 8-byte fields are not aligned. Reading them must work nevertheless.
    auto frame = Bytes("0000 2600 0308");
    const auto body = Build<S2C_Time_Sync>(0, 12000, 1'700'000'000);
    frame.insert(frame.end(), body.Body().begin(), body.Body().end());
    kept = Packet(MAKEWORD(3, 8), std::span(frame).subspan(6)).Read<S2C_Time_Sync>();
  }
  EXPECT_EQ(kept->Oldtimestamp(), 12000);
  EXPECT_EQ(kept->Servertimestamp(), 1'700'000'000);
}

// Reading a damaged body must never access memory outside of it. The build with sanitizers reports such an access.
TEST(PacketTest, DamagedBodiesAreRefusedOrReadSafely) {
  const auto read = [](std::span<const std::uint8_t> body) {
    const auto load = Packet(PacketId<S2C_User_BattleRecord_Load>, body).Read<S2C_User_BattleRecord_Load>();
    if (!load) return false;
    for (const BattleRecordInfo* record : load->StBattleRecordInfoList()) {
      if (const auto player = record->StMyPlayerRecordInfo()) {
        (void)std::string(player->SNickname());
        for (int card : player->NDeckList()) (void)card;
      }
    }
    return true;
  };
  const auto whole = Bytes(battle_record_hex);
  EXPECT_TRUE(read(whole));
  for (size_t length = 0; length < whole.size() - 2; ++length) {  // the last two bytes are padding
    EXPECT_FALSE(read(std::span(whole).first(length))) << length;
  }
  for (size_t position = 0; position < whole.size(); ++position) {
    for (int bit = 0; bit < 8; ++bit) {
      auto damaged = whole;
      damaged[position] ^= 1 << bit;
      read(damaged);
    }
  }
  EXPECT_FALSE(Build<S2C_User_Now>(5).Read<S2C_User_Ranking_Set>()) << "a packet of another type";
}

TEST(PacketTest, IdsMatchTheCommandsOfTheSchema) {
  const auto command = [](int main, int sub) -> std::string {
    switch (MAIN_COMMAND(main)) {
      case MAIN_COMMAND::SYSTEM: return EnumNameSUB_CMD_SYSTEM(SUB_CMD_SYSTEM(sub));
      case MAIN_COMMAND::LOGIN: return EnumNameSUB_CMD_LOGIN(SUB_CMD_LOGIN(sub));
      case MAIN_COMMAND::USER: return EnumNameSUB_CMD_USER(SUB_CMD_USER(sub));
      case MAIN_COMMAND::MATCHING: return EnumNameSUB_CMD_MATCHING(SUB_CMD_MATCHING(sub));
      case MAIN_COMMAND::BATTLE: return EnumNameSUB_CMD_BATTLE(SUB_CMD_BATTLE(sub));
      default: return "";
    }
  };
#define PACKET(main, sub, Message) EXPECT_STRCASEEQ(command(main, sub).c_str(), #Message) << "in protocol/commands.fbs";
#include "protocol/packet_ids.inc"
#undef PACKET
  EXPECT_EQ(PacketId<S2C_User_Ranking_Load>, 0x8203);
}

TEST(PacketTest, TheDescriptionLeavesOutTheContents) {
  EXPECT_EQ(Describe(Build<S2C_User_Now>(1'700'000'000)), "S2C_User_Now 3/145, 24 bytes");
  EXPECT_EQ(Describe(Packet(MAKEWORD(3, 255), {})), "unknown message 3/255, 0 bytes");
}

}  // namespace
}  // namespace NetworkVeltrane
