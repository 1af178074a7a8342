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
  List<Item> items;        // the items that the client shows with the battle's result
  List<Item> bonus_items;  // extra items for a duel during a bonus event; the client shows them separately
  std::vector<Record<NetworkVeltrane::QuestInfo>> quests;  // those in which the player has made progress
  List<NetworkVeltrane::Packet> later_messages;            // sent when the player closes the result
  // Returns messages about the player's progress, for example in quests. Call this function just before you send the
  // messages, since the progress can change after the battle.
  std::function<List<NetworkVeltrane::Packet>()> build_progress_messages;
  int best_coop_round = 0;           // for co-op: the most rounds that the player has ever won in one battle
  int exchangeable_coop_rounds = 0;  // for co-op: all won rounds that the player has not exchanged for a reward yet
};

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
  void Open();  // waits for the players, then begins the first round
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
  template <class Message, class... Fields>
  void Send(const ZonePlayer& to, const Fields&... fields) {
    if (to.IsPlaying()) host_.Deliver(to.uaid, NetworkVeltrane::Build<Message>(fields...));
  }
  template <class Message, class... Fields>
  void SendToAll(const Fields&... fields) {
    SendToAll(NetworkVeltrane::Build<Message>(fields...));
  }
  void SendToAll(const NetworkVeltrane::Packet& message);

  // ---- what derived classes decide ----
  virtual List<ZoneUnit> CreateMonsters() { return {}; }  // for the current round
  // Sends the players' units to the clients, which then announce the fight.
  virtual void PrepareFight(List<ZoneUnit> units);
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
  virtual void SendResult(const ZonePlayer& player, const Winnings& winnings);
  virtual void CreditWonRounds(ZonePlayer&) {}            // for co-op: adds the won rounds to the player's account
  virtual void SendOutcomeSoFar(const ZonePlayer&) {}     // sends a returning player the outcome of earlier rounds
  virtual bool WaitsFor(const ZonePlayer& player) const;  // whether the battle waits until this player is ready
  virtual double ReturnTimeout() const { return 60; }  // seconds for which an empty battle waits for a player to return
  virtual void OnReturnTimeout();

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

 private:
  // What the battle waits for. A wait for `Time` has a fixed length. All other waits end as soon as all players are
  // ready, or after a maximum time.
  enum class Awaited { Time, DrawnCardsShown, CardsPlaced, FightBannerShown, ResultShown, BoardCleared };
  void Await(Awaited awaited, double seconds, std::function<void()> continuation);
  void SetReadyIfAwaited(ZonePlayer& player, Awaited reported);
  void ContinueIfAllReady();
  void Continue();

  void SetWaitTimeout(ZonePlayer& player, double seconds);
  void StartUnlessAwaitingPlayers();
  void PauseIfEmpty();
  void Pause();
  void Resume(ZonePlayer& player);
  void SendState(ZonePlayer& player);
  void SendFight(const ZonePlayer& player);
  float FightSeconds() const;

  void StartRound();
  void AllowPlacing(const ZonePlayer& player);
  void SendMonsters(const ZonePlayer& player);
  void StartPlacing();
  void AwaitPlacing(double seconds);
  void AwaitLastCards();
  void StartFight();
  void SendDueEvents();
  ZonePlayer& KillerOf(const ZoneUnit& monster);
  void SendAndRewardDeath(const ZoneUnit& fallen, const NetworkVeltrane::Packet& event);
  void EndFight();
  void ClearBoardsOfClients();
  void StartNextRoundOrEnd();

  std::vector<Record<NetworkVeltrane::RandomCardDeckInfo>> DrawCards(ZonePlayer& player);
  void UpdateCardCountsShownToOthers();
  // The number of cards in the other player's hand, as `player` sees it.
  int ShownCardCountOfOther(const ZonePlayer& player);
  void SendChangesToPartner(ZonePlayer& player, std::initializer_list<Place> places);
  template <class Answer, class... More>
  bool AnswerAndCountMove(SERVER_ERROR result, ZonePlayer& player, Place to, Place from, const More&... more);

  Awaited awaited_{};
  std::function<void()> continuation_;  // called at the end of the current wait
  int wait_number_ = 0;                 // changes when a wait begins or ends; timers from before then do nothing
  static constexpr double Never = std::numeric_limits<double>::infinity();
  double wait_ends_at_ = 0;        // Unix seconds
  double fight_began_at_ = Never;  // Unix seconds; infinite until the fight has begun
  // All players have left, and the battle waits for one to return. Meanwhile, the countdown for placing cards stands
  // still.
  bool is_paused_ = false;
  double placing_seconds_left_ = 0;  // after a pause, the countdown for placing cards continues with this number
  int pause_number_ = 0;             // changes when a pause begins or ends; timers from before then do nothing
  int last_unit_id_ = 0, last_trap_id_ = 0;
};

}  // namespace backend
