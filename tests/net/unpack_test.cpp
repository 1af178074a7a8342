#include "net/unpack.h"

#include "protocol/packet.h"
#include "protocol/profile_generated.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

TEST(Unpack, ShowsTheRecordsAndListsOfAMessage) {
  const Record<PlayerRecordInfo> mine(7, nullptr, 0, 3, -5, 0, std::vector{11, 12}, nullptr, 0);
  const std::vector records{Record<BattleRecordInfo>(1, BattleZoneType::PVE, 2, 1, 0, mine, nullptr)};
  std::string text;
  UnpackDataString(text, *Build<S2C_User_BattleRecord_Load>(records).Read<S2C_User_BattleRecord_Load>());
  EXPECT_EQ(text,
      "\n\t (NRecordDate: 1) (EBattleZoneType: 3) (NRound: 2) (NWin: 1) (NMazeID: 0)"
      "\n\t\t (NUAID: 7) (NAvatarID: 0) (NLevel: 3) (NTrophy: -5) (NRewardTrophy: 0) (NPerfectCount: 0)"
      "\n\t\t\t [11, 12]");
}
