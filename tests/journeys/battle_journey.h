#pragma once
// Battles of the whole program, against the real server.
#include <set>

#include <fmt/format.h>

#include "engine/text_input.h"
#include "lobby/friendly_matching_popup.h"
#include "net/network_manager.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/journeys/journey.h"
#include "tests/journeys/second_program.h"
#include "ui/ui_manager.h"

namespace tests {

// Environment variables of the second player's program: the address of the version file, the number of the friendly
// room to join (0 for a normal duel), and the game server's port for orders, set only when a run must be repeatable.
constexpr const char *Servers = "SECOND_PLAYER_SERVERS", *Room = "SECOND_PLAYER_ROOM", *Orders = "SECOND_PLAYER_ORDERS";

inline bool PlacesCards() {
  const auto battle = BattleManager::Current();
  return battle && battle->m_eCurrentBattleState == BattleGameState::Wait && battle->m_bDrawCardEffectComplete;
}

// Joins a friendly room through its popup, as players do. 0 opens a new room.
inline void GoToRoom(int number) {
  UI().SetFriendlyMatchingPopup();
  FriendlyMatchingPopup& window = *UI().friendlyMatchingPopup;
  if (number == 0) return window.OnClickCreateMatchRoom();
  window.inputField->Set(std::to_string(number));
  window.OnClickJoinEnterMatchRoom();
}

// Runs frames until `condition` holds. False when it does not within that many seconds of game time.
template <class F>
bool Passes(F condition, int seconds, const std::function<void()>& at_each_second) {
  for (int passed = 0; passed < seconds; ++passed, at_each_second())
    for (int frame = 0; frame < 10; ++frame) {
      if (condition()) return true;
      engine::RunFrame(0.1f);
    }
  return false;
}

// A journey in which one clock drives the game, the server and the second player's game, if there is one.
struct BattleJourney : Journey {
  using Journey::Journey;

  std::unique_ptr<SecondProgram> other;

  // Starts the second player's program. It looks for an opponent or, if invited, joins a room that this player opens.
  bool OtherComes(bool invited) {
    if (invited) GoToRoom(0);
    if (invited && !Until([] { return Network().BattleMatchingID != 0; })) return false;
    setenv(Room, std::to_string(invited ? Network().BattleMatchingID : 0).c_str(), 1);
    setenv(Servers, patches.VersionFileAddress().c_str(), 1);
    other = std::make_unique<SecondProgram>("SecondFighter.*");
    return other->Waits();
  }
  void AwaitNextSecond() const {
    const bool together = other && other->Waits();
    game.Order("advance 1");
    if (together) other->Continue();
  }
  bool OtherEnds() const {
    while (other->Waits()) AwaitNextSecond();
    return other->Ends();
  }
  template <class F>
  bool Until(F condition, int seconds = 60) const {
    return Passes(condition, seconds, [this] { AwaitNextSecond(); });
  }
  bool InSetUp() const { return Until(PlacesCards); }
  bool MeetsComputer() {
    if (!player->Tap("Battle/Duel") || !Until([this] { return player->program.Shows("Matching_NEW"); })) return false;
    game.Order("match");
    return InSetUp();
  }
  // The player's cards, each with the slot where it lies.
  static std::set<std::string> Cards() {
    std::set<std::string> cards;
    for (const auto* slots : {&Battle().battleUI->UISlotList, &Battle().battleUI->UIWorldSlotList})
      for (const Ref<Slot>& slot : *slots)
        if (slot->m_CardInfo.IsValid() && !slot->IsEnemyBattleSlot())
          cards.insert(fmt::format(
              "{}: {}, {} stars", slot->object().name, slot->m_CardInfo.m_iCardID, slot->m_CardInfo.m_iCardGrade));
    return cards;
  }
  void PlacesUnit() const {
    const auto& hand = Battle().battleUI->UISlotList;
    const auto unit = std::ranges::find_if(hand, [](const auto& slot) {
      return slot->m_CardInfo.IsValid() && slot->m_CardInfo.m_eCardType == E_CARDTYPE::Character;
    });
    ASSERT_NE(unit, hand.end());
    const int card = (*unit)->m_CardInfo.m_iCardID;
    const bool north = Network().BattleLocationType == BattleLocationType::North;
    const auto& field = Battle().battleUI->UIWorldSlotList;
    int place = north ? 32 : 7;
    while (field[place]->m_CardInfo.IsValid()) place += north ? -1 : 1;
    const Slot& cell = *field[place];
    DragAndDrop((*unit)->object(), cell.object());
    EXPECT_TRUE(Until([&] { return cell.m_CardInfo.m_iCardID == card; }, 3));
  }
};

}  // namespace tests
