#pragma once
// Answers the server's messages in a battle as a client does, but at once, since it shows nothing. The derived class
// `Self` must have uaid(), and Send<Message>(fields...), which sends a message.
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
struct BattleAnswers {
  std::function<void()> on_placing = [this] {
    PlaceAll();
    Send<C2S_Battle_Zone_Skip_Waittime>(self().uaid(), true);
  };
  std::function<void()> on_fight = [] {};  // Called when a fight begins. In a maze it must report the result.
  std::map<int, int> hand;                 // Cards by slot.
  BattleLocationType location{};
  int zone = 0;    // id of the battle
  int placed = 0;  // number of cards that were placed on the board

  void PlaceAll() {
    for (const auto& [slot, card] : std::map(hand))
      if (TBL::CARDDATA_TABLE::FindById(card)->CardType == E_CARDTYPE::Character)
        Send<C2S_Battle_Zone_Card_Swap>(self().uaid(), CardSlotType::Battle,
            (location == BattleLocationType::South ? 15 : 20) + placed++ % 5, CardSlotType::Deck, slot);
  }

  void Answer(const Packet& packet) {
    if (const auto it = packet.Read<S2C_Battle_Zone_Create>())
      Send<C2S_Battle_Zone_Enter>(self().uaid(), zone = it->UniqueMapID(), it->KeyNumber());
    if (const auto it = packet.Read<S2C_Battle_Zone_Enter>()) {
      location = it->LocationType();
      Send<C2S_Battle_Zone_Load_Complete>(self().uaid());
    }
    if (packet.Read<S2C_Battle_Zone_ReEnter>()) Send<C2S_Battle_Zone_Load_Complete>(self().uaid());
    if (const auto it = packet.Read<S2C_Battle_Zone_Random_CardDeck>()) {
      for (const auto* drawn : it->RandomCardInfos())
        if (drawn->SlotIndex() >= 0) hand[drawn->SlotIndex()] = drawn->DeckCard()->CardID();
      Send<C2S_Battle_Zone_DrawCard_Effect_Complete>(self().uaid());
    }
    if (const auto it = packet.Read<S2C_Battle_Zone_Card_Swap>(); it && it->SrcCardSlotType() == CardSlotType::Deck)
      if (it->Result() == 0) hand.erase(it->SrcCardSlotIndex());
    if (packet.Read<S2C_Battle_Zone_DrawCard_Effect_Complete>()) on_placing();
    if (const auto it = packet.Read<S2C_Battle_Zone_Create_Character>()) {
      const auto units = it->CreateCharacterInfos();
      const bool empty = units.empty();  // then clients show no banner, and don't report its end
      if (!empty && !units[0]->Monster()) Send<C2S_Battle_Zone_CharacterLoad_Complete>(self().uaid());
      if (empty || !units[0]->Monster()) on_fight();
    }
    if (const auto it = packet.Read<S2C_Battle_Zone_Round_Result>(); it && it->BattleResult() != BattleResultType::None)
      Send<C2S_Battle_Zone_Round_End_Complete>(self().uaid());
    if (const auto it = packet.Read<S2C_Battle_Zone_Change_State>()) ClearBoard(it->State());
    if (const auto it = packet.Read<S2C_Battle_Zone_Round_Info>()) {
      if (it->State() == BattleGameState::Wait) Send<C2S_Battle_Zone_DrawCard_Effect_Complete>(self().uaid());
      ClearBoard(it->State());
    }
    if (packet.Read<S2C_Battle_Zone_PVPBattle_Result>() || packet.Read<S2C_Battle_Zone_Battle_Result>())
      Send<C2S_Battle_Zone_Exit>(self().uaid(), zone);
  }

 private:
  bool cleared_ = false;

  // Answers once in each round, though two messages may tell that the round is over.
  void ClearBoard(BattleGameState state) {
    const bool over = state == BattleGameState::RoundEnd;
    if (!std::exchange(cleared_, over) && over) Send<C2S_Battle_Zone_Round_Result_Complete>(self().uaid());
  }
  Self& self() { return static_cast<Self&>(*this); }
  template <class Message, class... Fields>
  void Send(const Fields&... fields) {
    self().template Send<Message>(fields...);
  }
};

}  // namespace tests
