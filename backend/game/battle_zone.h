#pragma once
#include "backend/game/round_rules.h"
#include "backend/game/schedule.h"
#include "backend/game/zone_board.h"
#include "backend/game/zone_fight.h"
#include "protocol/battle_round_generated.h"

namespace NetworkVeltrane {
struct C2S_Time_Sync;
struct C2S_User_MazeMonster_Kill;
}  // namespace NetworkVeltrane

namespace backend {

class BattleZone;

// What a player got in a battle.
struct Winnings {
  List<Item> items, event_items;  // as the result shows them
  std::vector<Record<NetworkVeltrane::QuestInfo>> quests;
  List<NetworkVeltrane::Packet> news;                       // sent when the player has seen the result
  std::function<List<NetworkVeltrane::Packet>()> progress;  // called then, for messages about the state at that time
  int best_coop_round = 0, coop_rounds = 0;
};

// Delivers a battle's messages to the players, and adds the outcome to their accounts.
class ZoneHost {
 public:
  virtual ~ZoneHost() = default;
  virtual void Deliver(int uaid, const NetworkVeltrane::Packet& message) = 0;
  virtual void CountCoopRounds(ZonePlayer&) {}                              // adds the won rounds to the account
  virtual Winnings Credit(BattleZone& zone, const ZonePlayer& player) = 0;  // called once, as the player's battle ends
};

// A running battle: its players, cards, rounds and life points. It handles the players' requests, takes the time from
// the schedule, and answers through the host. Derived classes decide how a round is fought and what losing it costs.
class BattleZone : public engine::Object {
 public:
  BattleZone(int id, BattleZoneType type, int map, int scene, List<ZonePlayer> all, Schedule& schedule, ZoneHost& host);

  const int id, key;
  const BattleZoneType type;
  const int map;              // map id that players are told: row of MAZEMAPDATA, COOPMAPDATA or BATTLEMAPCOMMONDATA
  const int scene;            // row of BATTLEMAPCOMMONDATA
  const std::int64_t opened;  // Unix seconds when the battle was created
  List<ZonePlayer> players;
  BattleTeamType winner{};  // set when the battle is over; None if both lost
  double began = 0;

  ZonePlayer* Find(int uaid);
  ZonePlayer* Other(const ZonePlayer& player);  // null in a maze
  bool IsOver() const { return state_ == BattleGameState::Result; }
  bool IsLeft() const;  // whether all players have left for good
  int round() const { return round_; }
  const ZoneBoard& board() const { return board_; }
  const ZoneBoard& last_board() const { return last_board_; }  // as it was when the last fight began
  const RoundRules& rules() const { return rules_; }
  const List<ZoneUnit>& monsters() const { return monsters_; }
  int columns() const { return columns_; }

  // ---- coming and going (battle_zone_players.cpp) ----
  void Open();                     // waits for the players, then begins the first round
  void Admit(ZonePlayer& player);  // the client begins to load the battle, for the first time or again
  void Leave(ZonePlayer& player);  // the player's connection has ended
  void GiveUp(ZonePlayer& player);
  void TellNews(ZonePlayer& player);  // sends what was held back until the player has seen the result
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
  // Moves of players and computers. Each answers, except a refused Charge, and returns whether it was accepted.
  bool Swap(ZonePlayer& player, Place to, Place from);
  bool AddSupport(ZonePlayer& player, Place to, Place from);
  bool Combine(ZonePlayer& player, Place to, Place from);
  bool Delete(ZonePlayer& player, Place place);
  bool SetTrap(ZonePlayer& player, Place from, int cell);
  bool UseUtility(ZonePlayer& player, Place from, int cell);
  bool BuyCard(ZonePlayer& player);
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
  template <class Message, class... Fields>
  void Send(const ZonePlayer& to, const Fields&... fields) {
    if (to.present && !to.finished) host_.Deliver(to.uaid, NetworkVeltrane::Build<Message>(fields...));
  }
  template <class Message, class... Fields>
  void SendAll(const Fields&... fields) {
    SendAll(NetworkVeltrane::Build<Message>(fields...));
  }
  void SendAll(const NetworkVeltrane::Packet& message);

  // ---- what derived classes decide ----
  virtual List<ZoneUnit> Monsters() { return {}; }      // of the current round
  virtual void Fight(List<ZoneUnit> units);             // with the players' units
  virtual void Judge(BattleResultType result) = 0;      // applies a round's result to the players, and sends it
  virtual std::optional<BattleTeamType> Verdict() = 0;  // the winner if the battle is over, else sets the next round
  virtual double SecondsOfLoss() const { return 0; }    // how long clients still show a loss after reporting the end
  virtual void Surrender(ZonePlayer& player) = 0;
  virtual bool Spend(ZonePlayer& player);  // spends a cell of soul points; on a charge, unless overridden
  virtual void TellResult(const ZonePlayer& player, const Winnings& won);
  virtual void CountRounds(ZonePlayer&) {}     // adds the rounds won so far to the player's account
  virtual void TellPast(const ZonePlayer&) {}  // sends a returning player the outcome of earlier rounds
  virtual bool IsNeeded(const ZonePlayer& player) const;
  virtual double Patience() const { return 60; }  // seconds to wait for a player to return when all are gone
  virtual void LosePatience();

  virtual const List<ZoneUnit>& Units() const { return fight_->units; }  // current state of all units in the fight

  void TellPeople(const List<ZoneUnit>& units);
  void EndRound(BattleResultType result);
  void Finish(ZonePlayer& player);
  void End(BattleTeamType team);                  // `team` has won; None if both lost
  void RewardRound(const List<int>& round_data);  // gives all players the gold for a won round
  void SetSoul(ZonePlayer& player, int points, int charges, int giver = 0);
  int NextUnitId();
  std::vector<Record<NetworkVeltrane::BattleTrapInfo>> Traps() const;

  Schedule& schedule_;
  ZoneHost& host_;
  const int columns_;  // of the board
  ZoneBoard board_, last_board_;
  BattleGameState state_{};
  RoundRules rules_;
  int round_ = 0;
  List<ZoneUnit> monsters_;
  std::optional<ZoneFight> fight_;

 private:
  // What the battle waits for. All but Time end early when every player who is needed agrees.
  enum class Step { Time, Draw, Placing, Fight, Result, Clearing };
  void Await(Step step, double seconds, std::function<void()> then);
  void Agree(ZonePlayer& player, Step step);
  void GoOnIfAgreed();
  void GoOn();

  void ExpectFor(ZonePlayer& player, double seconds);
  void StartWhenComplete();
  void StandStill();
  void WakeUp(ZonePlayer& player);
  void Restore(ZonePlayer& player);
  void ShowFight(const ZonePlayer& player);
  float FightTime() const;

  void StartRound();
  void OpenBoard(const ZonePlayer& player);
  void StartPlacing();
  void AwaitPlacing(double seconds);
  void AwaitLastCards();
  void StartFight();
  void Stream();
  void TellDeath(const ZoneUnit& fallen, const NetworkVeltrane::Packet& event);
  void EndFight();
  void ClearBoard();
  void CloseRound();

  std::vector<Record<NetworkVeltrane::RandomCardDeckInfo>> Draw(ZonePlayer& player);
  void ShowHands();
  int CardsOfOther(const ZonePlayer& player);
  void Played(ZonePlayer& player, std::initializer_list<Place> places);
  template <class Answer, class... More>
  bool AnswerBoth(SERVER_ERROR result, ZonePlayer& player, Place to, Place from, const More&... more);

  Step step_{};
  std::function<void()> then_;
  int turn_ = 0;  // number of the current wait; timers of earlier ones see that it has changed, and do nothing
  static constexpr double Never = std::numeric_limits<double>::infinity();
  double step_ends_ = 0, fight_began_ = Never;
  bool stands_still_ = false;  // the battle waits for its last player to return; the time to place cards is stopped
  double to_place_ = 0;        // seconds that are left to place cards when a player returns
  int absence_ = 0;
  int last_unit_ = 0, last_trap_ = 0;
};

}  // namespace backend
