#include "net/unpack.h"

#include "protocol/packet.h"
#include "protocol/profile_generated.h"
#include "tests/support.h"

using namespace NetworkVeltrane;

TEST(Unpack, ShowsTheRecordsAndListsOfAMessage) {
  const Record<PlayerRecordInfo> mine({.NUAID = 7, .NLevel = 3, .NTrophy = -5, .NDeckList = std::vector{11, 12}});
  const std::vector records{Record<BattleRecordInfo>({.NRecordDate = 1,
      .EBattleZoneType = BattleZoneType::PVE,
      .NRound = 2,
      .NWin = 1,
      .StMyPlayerRecordInfo = mine})};
  std::string text;
  UnpackDataString(text, *Build<S2C_User_BattleRecord_Load>(records).Read<S2C_User_BattleRecord_Load>());
  EXPECT_EQ(text,
      "\n\t (NRecordDate: 1) (EBattleZoneType: 3) (NRound: 2) (NWin: 1) (NMazeID: 0)"
      "\n\t\t (NUAID: 7) (NAvatarID: 0) (NLevel: 3) (NTrophy: -5) (NRewardTrophy: 0) (NPerfectCount: 0)"
      "\n\t\t\t [11, 12]");
}
