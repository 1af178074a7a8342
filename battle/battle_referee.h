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
  using Masteries = std::map<int, List<int>>;      // MASTERYDETAILDATA ids of each unit's owner, by CharacterID
  static constexpr int RedSide = 0, BlueSide = 1;  // account ids of the two participants

  // Loads an empty scene, and prepares the fight of these units in it. `map` is a BATTLEMAPCOMMONDATA id, `time_limit`
  // is in seconds.
  static BattleReferee& Prepare(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, int map,
      float time_limit, const Masteries& masteries = {});
  // Both create the pools from which the fight takes its units, which are not displayed.
  static void FillPools(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);
  static void FillPools(const List<int>& cards);
  BattleResultType Decide();  // runs the whole fight

  // The messages about the fight, in their order. Each is to be sent when the fight has lasted as many seconds as the
  // message's PlayTime says.
  List<NetworkVeltrane::Packet> events;

  void OnFixedStep() override;
  Shared<BattleUserInfo> GetMasteryOwner(const BattleCharacter& unit) const override;
  void CharacterDie(int characterID, int cellIndex, bool suicideBombing, int soulPoint, int uaid) override;

 private:
  void CountGenders(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);

  std::map<int, Shared<BattleUserInfo>> owners_;  // by CharacterID; only for the units in Prepare's `masteries`
  BattleResultType result_{};
  bool is_running_ = false;
};
