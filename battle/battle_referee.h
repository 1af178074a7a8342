#pragma once
#include "battle/fight.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {
struct S2C_Battle_Zone_Create_Character;
}

// Calculates the whole fight of a round at once, without display. The server then sends the messages in `events` to the
// clients, which show the fight.
class BattleReferee : public Fight {
 public:
  struct Owner {
    List<int> units;      // CharacterIDs of the player's units
    List<int> masteries;  // MASTERYDETAILDATA ids; masteries strengthen the player's units
  };
  // Prepare expects one of these numbers as the UAID of each unit, in place of its owner's account id.
  static constexpr int RedSide = 0, BlueSide = 1;

  // Loads an empty scene, and prepares the fight of these units in it. `map` is a BATTLEMAPCOMMONDATA id, `time_limit`
  // is in seconds. `owners` has an entry for each player, by account id.
  static BattleReferee& Prepare(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, int map,
      float time_limit, const std::map<int, Owner>& owners = {});
  // These functions create the pools from which the fight takes its units. Only Prepare and tests call them.
  static void FillPools(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);
  static void FillPools(const List<int>& cards);
  BattleResultType Decide();  // runs the whole fight

  // The messages about the fight, in their order. The field PlayTime of each message says how many seconds after the
  // fight's start the server must send it.
  List<NetworkVeltrane::Packet> events;

  void OnFixedStep() override;
  Shared<BattleUserInfo> GetMasteryOwner(const BattleCharacter& unit) const override;
  void CharacterDie(int character_id, int cell_index, bool is_suicide_bombing, int soul_point, int uaid) override;

 private:
  void CountGenders(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);

  // Maps the CharacterID of a unit to the player who owns it. Prepare fills this map from its parameter `owners`.
  std::map<int, Shared<BattleUserInfo>> owners_;
  BattleResultType result_{};
  bool is_running_ = false;
};
