#pragma once
#include "backend/game/course.h"
#include "backend/game/round_rules.h"
#include "backend/game/zone_board.h"
#include "backend/game/zone_fight.h"
#include "backend/game/zone_wait.h"
#include "protocol/battle_round_generated.h"

namespace NetworkVeltrane {
struct C2S_Time_Sync;
struct C2S_User_MazeMonster_Kill;
}  // namespace NetworkVeltrane

namespace backend {

class BattleZone;

// Delivers a battle's messages to the players, and adds the outcome to their accounts.
class ZoneHost {
 public:
  virtual ~ZoneHost() = default;
  virtual void Deliver(int uaid, const NetworkVeltrane::Packet& message) = 0;
  virtual void CreditCoopRounds(ZonePlayer&) {}  // adds to the account the rounds that were won since the last call
  // Adds the outcome to the player's account. Called once for each player, when the battle ends for that player.
  virtual Winnings Credit(BattleZone& zone, const ZonePlayer& player) = 0;
};

// A running battle: its players, cards, rounds and life points. It handles the players' requests, and answers through
// the ZoneHost. Derived classes decide how a round is fought and what losing it costs.
class BattleZone : public engine::Object {
 public:
  BattleZone(int id, BattleZoneType type, int map, int board_layout, List<ZonePlayer> all_players, Schedule& schedule,
      ZoneHost& host);

  const int id;
  const int key;  // random; clients must send it to enter the battle
  const BattleZoneType type;
  const int map;                  // id in MAZEMAPDATA, COOPMAPDATA or, for duels, BATTLEMAPCOMMONDATA
  const int board_layout;         // the size of the board: id in BATTLEMAPCOMMONDATA; in duels, equal to `map`
  const std::int64_t created_at;  // Unix seconds
  List<ZonePlayer> players;
  BattleTeamType winner{};  // set when the battle is over; None if nobody has won
  double started_at = 0;    // Unix seconds when the first round began

  ZonePlayer* Find(int uaid);
  ZonePlayer* Other(const ZonePlayer& player);  // the opponent or partner; null in a maze
  bool IsOver() const { return state_ == BattleGameState::Result; }
  bool HaveAllLeftForGood() const;
  int round() const { return round_; }
  const ZoneBoard& board() const { return board_; }
  const ZoneBoard& last_board() const { return last_board_; }  // the board at the start of the last fight
  const RoundRules& rules() const { return rules_; }
  const List<ZoneUnit>& monsters() const { return monsters_; }
  int columns() const { return columns_; }

  // ---- entering and leaving (battle_zone_players.cpp) ----
  void Open();  // begins to wait for the players
  // Called when the player's client begins to load the battle, for the first time or in order to return to it.
  void BeginLoading(ZonePlayer& player);
  void Leave(ZonePlayer& player);  // the client no longer takes part, for example after a lost connection
  void GiveUp(ZonePlayer& player);
  // Sends the messages that the client gets only after the player has closed the result.
  void SendLaterMessages(ZonePlayer& player);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Load_Complete& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Giveup& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Exit& request);

  // ---- rounds ----
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_DrawCard_Effect_Complete& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Skip_Waittime& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Time_Sync& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_CharacterLoad_Complete& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Round_End_Complete& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Round_Result_Complete& request);
  virtual void Handle(ZonePlayer&, const NetworkVeltrane::C2S_Battle_Zone_Pve_Round_End&) {}
  virtual void Handle(ZonePlayer&, const NetworkVeltrane::C2S_Battle_Zone_GetSoulPoint&) {}
  virtual void Handle(ZonePlayer&, const NetworkVeltrane::C2S_User_MazeMonster_Kill&) {}

  // ---- cards (battle_zone_cards.cpp) ----
  // The functions that return bool make a move for a player, who may be a person or a computer. They send the player an
  // answer, and return whether the move was accepted.
  bool Swap(ZonePlayer& player, Place to, Place from);
  bool AddSupport(ZonePlayer& player, Place to, Place from);
  bool Combine(ZonePlayer& player, Place to, Place from);
  bool Delete(ZonePlayer& player, Place place);
  bool SetTrap(ZonePlayer& player, Place from, int cell);
  bool UseUtility(ZonePlayer& player, Place from, int cell);
  bool BuyCard(ZonePlayer& player);
  // Spends soul points. In co-op, the partner gets them. In other battles, they buy a soul charge. In some rounds, the
  // winner's soul charges increase the damage to the loser. Unlike the moves above, a refused Charge sends no answer.
  bool Charge(ZonePlayer& player);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Card_Swap& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Card_AddSupport& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Card_Combine& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Card_Delete& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Placement_BattleTrap& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Placement_UtilCard& request);
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Card_Create&) { BuyCard(player); }
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_SoulPoint_Charge&) { Charge(player); }
  void Handle(ZonePlayer& player, const NetworkVeltrane::C2S_Battle_Zone_Emoticon_Use& request);

 protected:
  template <class Message, class First = typename Message::Fields, class... Rest>
  void Send(const ZonePlayer& to, const First& first = {}, const Rest&... rest) {
    Send(to, NetworkVeltrane::Build<Message>(first, rest...));
  }
  void Send(const ZonePlayer& to, const NetworkVeltrane::Packet& message);  // only if the player is in the battle now
  template <class Message, class First = typename Message::Fields, class... Rest>
  void SendToAll(const First& first = {}, const Rest&... rest) {
    SendToAll(NetworkVeltrane::Build<Message>(first, rest...));
  }
  void SendToAll(const NetworkVeltrane::Packet& message);

  // ---- what derived classes decide ----
  virtual List<ZoneUnit> CreateMonsters() { return {}; }  // for the current round
  // Sends the players' units to the clients, which then announce the fight.
  virtual void PrepareFight(List<ZoneUnit> units);
  virtual Course Fight();  // waits until the fight is over, and sets `fight_result_`
  virtual void ApplyRoundResult(BattleResultType result) = 0;  // changes the players' life points, and sends the result
  // Sets `round_` to the round that is fought next, and returns nullopt. If the battle is over, returns the winner
  // instead (None if nobody has won).
  virtual std::optional<BattleTeamType> AdvanceRoundOrGetWinner() = 0;
  // Seconds for which the battle waits after a round while clients show how the players lose life.
  virtual double LossAnimationSeconds() const { return 0; }
  // Called by GiveUp. Ends the battle for all players or, in co-op, only for this player.
  virtual void Surrender(ZonePlayer& player) = 0;
  // Called by Charge if the player has enough soul points. Buys the soul charge, or gives the soul points to the
  // partner. Returns false if this is not possible now.
  virtual bool BuyChargeOrGivePoints(ZonePlayer& player);
  virtual NetworkVeltrane::Packet ResultFor(const ZonePlayer& player) const;
  virtual void CreditWonRounds(ZonePlayer&) {}         // for co-op: adds the won rounds to the player's account
  virtual void SendOutcomeSoFar(const ZonePlayer&) {}  // sends a returning player the outcome of earlier rounds

  virtual const List<ZoneUnit>& Units() const { return fight_->units; }  // current state of all units in the fight

  void SendGenderCounts(const List<ZoneUnit>& units);  // of both teams' units; the effects of some cards depend on them
  void EndRound(BattleResultType result);
  void CreditAndSendResult(ZonePlayer& player);
  void End(BattleTeamType winning_team);  // None if nobody has won
  // Counts the current round as won for all players who have not given up, and gives them the gold for it. `round_ids`
  // lists the ids of all rounds of this battle in BATTLEROUNDDATA, which contains the amounts of gold.
  void RewardRound(const List<int>& round_ids);
  // `giver_uaid` identifies the co-op partner who gave the player the soul points. It is 0 if they are not a gift.
  void SetSoulPointsAndCharges(ZonePlayer& player, int points, int charges, int giver_uaid = 0);
  int NextUnitId();
  std::vector<Record<NetworkVeltrane::BattleTrapInfo>> TrapRecords() const;

  Schedule& schedule_;
  ZoneHost& host_;
  const int columns_;  // number of columns of the board
  ZoneBoard board_, last_board_;
  BattleGameState state_{};
  RoundRules rules_;
  int round_ = 0;
  List<ZoneUnit> monsters_;
  std::optional<ZoneFight> fight_;
  BattleResultType fight_result_{};  // of the last fight
  ZoneWait wait_;

 private:
  Course Run();
  Course PlayRound();

  // ---- the steps of a round ----
  void StartRound();
  void StartPlacing();
  double LastCardsDelay() const;
  void StartFight();
  void SendNextEvent();
  void EndFight();
  void ClearBoardsOfClients();

  void SendState(ZonePlayer& player);
  void SendFight(const ZonePlayer& player);
  void SendHealthAndShield(const ZonePlayer& player, const ZoneUnit& unit);
  void SendResult(const ZonePlayer& player);
  float FightSeconds() const;

  void AllowPlacing(const ZonePlayer& player);
  void SendSkipRequests(const ZonePlayer& player);
  void SendMonsters(const ZonePlayer& player);
  ZonePlayer& KillerOf(const ZoneUnit& monster);
  void SendAndRewardDeath(const ZoneUnit& fallen, const NetworkVeltrane::Packet& event);

  std::vector<Record<NetworkVeltrane::RandomCardDeckInfo>> DrawCards(ZonePlayer& player);
  void UpdateCardCountsShownToOthers();
  // The number of cards in the other player's hand, as `player` sees it.
  int ShownCardCountOfOther(const ZonePlayer& player);
  void SendChangesToPartner(ZonePlayer& player, std::initializer_list<Place> places);
  template <class Answer, class... More>
  bool AnswerAndCountMove(SERVER_ERROR result, ZonePlayer& player, Place to, Place from, const More&... more);

  double fight_began_at_ = Never;  // Unix seconds; infinite until the fight has begun
  int last_unit_id_ = 0, last_trap_id_ = 0;
  Course course_;  // the last member, since the coroutine uses the others until it is destroyed
};

}  // namespace backend
