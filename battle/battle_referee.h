#pragma once
#include "battle/fight.h"
#include "protocol/packet.h"

namespace NetworkVeltrane {
struct S2C_Battle_Zone_Create_Character;
}

// Fights a round ahead of time, and writes down what a server streams of it. Its units have no figures.
class BattleReferee : public Fight {
 public:
  using Masteries = std::map<int, List<int>>;      // of a unit's owner, by its id
  static constexpr int RedSide = 0, BlueSide = 1;  // the only accounts that it knows

  // The fight of these units, in a scene of its own.
  static BattleReferee& Prepare(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units, int map, float limit,
      const Masteries& masteries = {});
  static void FillPools(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);
  static void FillPools(const List<int>& cards);  // units without figures, for whoever fights unseen
  BattleResultType Decide();

  List<NetworkVeltrane::Packet> events;  // in order, each with its second

  void OnFixedStep() override;
  Shared<BattleUserInfo> GetMasteryOwner(const BattleCharacter& unit) const override;
  void CharacterDie(int characterID, int cellIndex, bool suicideBombing, int soulPoint, int uaid) override;

 private:
  void CountPeople(const NetworkVeltrane::S2C_Battle_Zone_Create_Character& units);

  std::map<int, Shared<BattleUserInfo>> owners_;
  BattleResultType result_{};
  bool decides_ = false;
};
