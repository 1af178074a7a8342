#pragma once
#include "battle/fight.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {
struct S2C_Battle_Zone_Create_Character;
}

// Runs the fight of a round ahead of time, without display, and collects the messages that a server then sends about
// it.
class BattleReferee : public Fight {
 public:
  using Masteries = std::map<int, List<int>>;      // MASTERYDETAILDATA ids of a unit's owner, by CharacterID
  static constexpr int RedSide = 0, BlueSide = 1;  // UAIDs of the two users in such a fight

  // Loads an empty scene, and prepares the fight of these units in it. `limit` is in seconds.
  static BattleReferee& Prepare(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, int map, float limit,
      const Masteries& masteries = {});
  static void FillPools(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);
  static void FillPools(const List<int>& cards);  // with units that are not displayed
  BattleResultType Decide();                      // runs the whole fight

  List<NetworkVeltrane::Packet> events;  // in order; the PlayTime of each is the second of the fight

  void OnFixedStep() override;
  Shared<BattleUserInfo> GetMasteryOwner(const BattleCharacter& unit) const override;
  void CharacterDie(int characterID, int cellIndex, bool suicideBombing, int soulPoint, int uaid) override;

 private:
  void CountGenders(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);

  std::map<int, Shared<BattleUserInfo>> owners_;  // by CharacterID; only for units whose owner has masteries
  BattleResultType result_{};
  bool is_running_ = false;
};
