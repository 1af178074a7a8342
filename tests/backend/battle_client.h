#pragma once
// Plays battles like a client, but shows nothing, and answers each message of the server at once. The derived class
// `Self` must have uaid() and Send<Message>(fields...).
#include <functional>
#include <map>

#include "protocol/battle_card_generated.h"
#include "protocol/battle_character_generated.h"
#include "protocol/battle_round_generated.h"
#include "protocol/battle_zone_generated.h"
#include "protocol/packet.h"
#include "tables/card_tables.h"

namespace tests {

using namespace NetworkVeltrane;

template <class Self>
struct BattleClient {
  // Called when the player can place cards.
  std::function<void()> on_placing = [this] {
    PlaceCharacters();
    Send<C2S_Battle_Zone_Skip_Waittime>(self().uaid(), true);
  };
  // Called when a fight begins. In a maze, the client runs the fights, so tests of mazes must set a function here that
  // reports the result.
  std::function<void()> on_fight = [] {};
  std::map<int, int> hand;  // Card ids by slot.
  BattleLocationType location{};
  int zone = 0;            // Id of the battle.
  int place_requests = 0;  // Number of cards that PlaceCharacters has tried to place.

  // Asks the server to place each character of the hand in the next column of the front row. After the last column,
  // begins again with the first one.
  void PlaceCharacters() {
    constexpr int Columns = 5;
    const int first_cell_in_front = location == BattleLocationType::South ? 15 : 20;
    for (const auto& [slot, card] : std::map(hand)) {
      if (TBL::CARDDATA_TABLE::FindById(card)->CardType != E_CARDTYPE::Character) continue;
      const int cell = first_cell_in_front + place_requests % Columns;
      ++place_requests;
      Send<C2S_Battle_Zone_Card_Swap>({.UAID = self().uaid(),
          .DestCardSlotType = CardSlotType::Battle,
          .DestCardSlotIndex = cell,
          .SrcCardSlotType = CardSlotType::Deck,
          .SrcCardSlotIndex = slot});
    }
  }

  void Answer(const Packet& packet) {
    if (const auto message = packet.Read<S2C_Battle_Zone_Create>()) {
      zone = message->UniqueMapID();
      Send<C2S_Battle_Zone_Enter>(self().uaid(), zone, message->KeyNumber());
    }
    if (const auto message = packet.Read<S2C_Battle_Zone_Enter>()) {
      location = message->LocationType();
      Send<C2S_Battle_Zone_Load_Complete>(self().uaid());
    }
    if (packet.Read<S2C_Battle_Zone_ReEnter>()) Send<C2S_Battle_Zone_Load_Complete>(self().uaid());
    if (const auto message = packet.Read<S2C_Battle_Zone_Random_CardDeck>()) {
      for (const auto* drawn : message->RandomCardInfos())
        if (drawn->SlotIndex() >= 0) hand[drawn->SlotIndex()] = drawn->DeckCard()->CardID();
      Send<C2S_Battle_Zone_DrawCard_Effect_Complete>(self().uaid());
    }
    if (const auto message = packet.Read<S2C_Battle_Zone_Card_Swap>();
        message && message->SrcCardSlotType() == CardSlotType::Deck)
      if (message->Result() == 0) hand.erase(message->SrcCardSlotIndex());
    if (packet.Read<S2C_Battle_Zone_DrawCard_Effect_Complete>()) on_placing();
    if (const auto message = packet.Read<S2C_Battle_Zone_Create_Character>()) {
      const auto units = message->CreateCharacterInfos();
      // The message contains either only monsters or only units of the players, so the first unit tells which.
      const bool are_monsters = !units.empty() && units[0]->Monster();
      // Clients send CharacterLoad_Complete after they have shown a banner that announces the fight. If the players
      // have placed no units, clients show no banner, and don't send the message.
      if (!units.empty() && !are_monsters) Send<C2S_Battle_Zone_CharacterLoad_Complete>(self().uaid());
      if (!are_monsters) on_fight();
    }
    if (const auto message = packet.Read<S2C_Battle_Zone_Round_Result>();
        message && message->BattleResult() != BattleResultType::None)
      Send<C2S_Battle_Zone_Round_End_Complete>(self().uaid());
    if (const auto message = packet.Read<S2C_Battle_Zone_Change_State>()) ReportClearedBoardOnce(message->State());
    if (const auto message = packet.Read<S2C_Battle_Zone_Round_Info>()) {  // sent only to players who rejoin the battle
      if (message->State() == BattleGameState::Wait) Send<C2S_Battle_Zone_DrawCard_Effect_Complete>(self().uaid());
      ReportClearedBoardOnce(message->State());
    }
    if (packet.Read<S2C_Battle_Zone_PVPBattle_Result>() || packet.Read<S2C_Battle_Zone_Battle_Result>())
      Send<C2S_Battle_Zone_Exit>(self().uaid(), zone);
  }

 private:
  bool has_reported_ = false;

  // Reports after each round that the client has cleared its board. Change_State and Round_Info may both announce the
  // end of the same round, but the client reports only once.
  void ReportClearedBoardOnce(BattleGameState state) {
    const bool is_over = state == BattleGameState::RoundEnd, must_report = is_over && !has_reported_;
    has_reported_ = is_over;
    if (must_report) Send<C2S_Battle_Zone_Round_Result_Complete>(self().uaid());
  }
  Self& self() { return static_cast<Self&>(*this); }
  template <class Message, class First = typename Message::Fields, class... Rest>
  void Send(const First& first = {}, const Rest&... rest) {
    self().template Send<Message>(first, rest...);
  }
};

}  // namespace tests
