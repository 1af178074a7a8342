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
  List<NetworkVeltrane::Packet> news;                       // for when he has seen the result
  std::function<List<NetworkVeltrane::Packet>()> progress;  // likewise, of what goes on, as it stands by then
  int best_coop_round = 0, coop_rounds = 0;
};

// Where a battle takes place.
class ZoneHost {
 public:
  virtual ~ZoneHost() = default;
  virtual void Deliver(int uaid, const NetworkVeltrane::Packet& message) = 0;
  virtual void CountCoopRounds(ZonePlayer&) {}                              // those he has won
  virtual Winnings Credit(BattleZone& zone, const ZonePlayer& player) = 0;  // once, when it is decided for him
};

// A running battle: its players, cards, rounds and life. It takes what players ask for, and the time from the schedule;
// what they get goes to the host. Kinds of battles differ in how a round is fought and what it costs.
class BattleZone : public engine::Object {
 public:
  BattleZone(int id, BattleZoneType type, int map, int scene, List<ZonePlayer> all, Schedule& schedule, ZoneHost& host);

  const int id, key;
  const BattleZoneType type;
  const int map;              // as players are told: of MAZEMAPDATA, COOPMAPDATA or BATTLEMAPCOMMONDATA
  const int scene;            // BATTLEMAPCOMMONDATA
  const std::int64_t opened;  // when it was made
  List<ZonePlayer> players;
  BattleTeamType winner{};  // once it is over
  double began = 0;

  ZonePlayer* Find(int uaid);
  ZonePlayer* Other(const ZonePlayer& player);  // null in a maze
  bool IsOver() const { return state_ == BattleGameState::Result; }
  bool IsLeft() const;  // by everybody, and for good
  int round() const { return round_; }
  const ZoneBoard& board() const { return board_; }
  const ZoneBoard& last_board() const { return last_board_; }  // as the last fight began
  const RoundRules& rules() const { return rules_; }
  const List<ZoneUnit>& monsters() const { return monsters_; }
  int columns() const { return columns_; }

  // ---- coming and going (battle_zone_players.cpp) ----
  void Open();                     // waits for everybody
  void Admit(ZonePlayer& player);  // he loads the battle, for the first time or again
  void Leave(ZonePlayer& player);  // his connection has ended
  void GiveUp(ZonePlayer& player);
  void TellNews(ZonePlayer& player);  // of what he got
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
  // What players and computers do, with the answer to it. Whether it was accepted.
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

  // ---- what kinds of battles decide ----
  virtual List<ZoneUnit> Monsters() { return {}; }      // of this round
  virtual void Fight(List<ZoneUnit> units);             // of players
  virtual void Judge(BattleResultType result) = 0;      // tells what the round cost and brought
  virtual std::optional<BattleTeamType> Verdict() = 0;  // who has won, when that was the last round
  virtual double SecondsOfLoss() const { return 0; }    // for which players still see it after they have told its end
  virtual void Surrender(ZonePlayer& player) = 0;
  virtual bool Spend(ZonePlayer& player);  // a cell of soul points: for a charge, unless there is a better use
  virtual void TellResult(const ZonePlayer& player, const Winnings& won);
  virtual void CountRounds(ZonePlayer&) {}     // in his account, when he hears of them or signs in anew
  virtual void TellPast(const ZonePlayer&) {}  // what earlier rounds left, to who has not heard of this one yet
  virtual bool IsNeeded(const ZonePlayer& player) const;
  virtual double Patience() const { return 60; }  // seconds for which it waits when its last player has gone
  virtual void LosePatience();

  virtual const List<ZoneUnit>& Units() const { return fight_->units; }  // of the fight, as they are now

  void TellPeople(const List<ZoneUnit>& units);
  void EndRound(BattleResultType result);
  void Finish(ZonePlayer& player);
  void End(BattleTeamType team);                  // which has won; none when both lost
  void RewardRound(const List<int>& round_data);  // it was won: its gold, to all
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
  // What the battle waits for: that time passes, or that everybody who is needed agrees before.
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
  int turn_ = 0;  // counts the waits, so that what was planned for an earlier one does nothing
  static constexpr double Never = std::numeric_limits<double>::infinity();
  double step_ends_ = 0, fight_began_ = Never;
  // Since its last player has gone. So much of the set-up is left for him.
  bool stands_still_ = false;
  double to_place_ = 0;
  int absence_ = 0;
  int last_unit_ = 0, last_trap_ = 0;
};

}  // namespace backend
