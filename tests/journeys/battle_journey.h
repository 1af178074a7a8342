#pragma once
#include <set>

#include <fmt/format.h>

#include "engine/text_input.h"
#include "lobby/friendly_matching_popup.h"
#include "net/network_manager.h"
#include "tests/battle_view/battle_entry.h"
#include "tests/journeys/journey.h"
#include "tests/journeys/second_process.h"
#include "ui/ui_manager.h"

namespace tests {

// Environment variable for the second player's program: the number of the room in which a friendly duel takes place, or
// 0 for a normal duel.
constexpr const char* RoomVariable = "FRIENDLY_ROOM";
// Environment variable for the second player's program. If it is set, the program uses a ReproducibleRun, so that the
// battle is the same in each run of the test. The value is the port at which the game server takes orders from tests.
constexpr const char* ControlPortVariable = "CONTROL_PORT";

inline bool CanPlaceCards() {
  const auto battle = BattleManager::Current();
  return battle && battle->m_eCurrentBattleState == BattleGameState::Wait && battle->m_bDrawCardEffectComplete;
}

inline void OpenFriendlyRoom() {
  UI().SetFriendlyMatchingPopup();
  UI().friendlyMatchingPopup->OnClickCreateMatchRoom();
}
inline void JoinFriendlyRoom(int number) {
  UI().SetFriendlyMatchingPopup();
  FriendlyMatchingPopup& popup = *UI().friendlyMatchingPopup;
  popup.inputField->Set(std::to_string(number));
  popup.OnClickJoinEnterMatchRoom();
}

// Runs frames until `condition` holds, and calls `at_each_second` after each second of game time. Returns false if the
// condition doesn't hold within `seconds` of game time.
template <class F>
bool RunUntil(F condition, int seconds, const std::function<void()>& at_each_second) {
  for (int second = 0; second < seconds; ++second) {
    for (int frame = 0; frame < 10; ++frame) {
      if (condition()) return true;
      engine::RunFrame(0.1f);
    }
    at_each_second();
  }
  return false;
}

// A test that plays battles. It can start a second program, in which another player plays. Each time the test's own
// game has advanced by one second, the second program also runs for one second. The functions that return a bool return
// whether they have succeeded.
struct BattleJourneyFixture : Journey {
  using Journey::Journey;

  std::unique_ptr<SecondProcess> second_player;

  // Starts the second player's program. If `invited`, the test's own player first opens a friendly room, which the
  // second player then joins. Otherwise, the second player waits for an opponent.
  bool StartSecondPlayer(bool invited) {
    int room = 0;
    if (invited) {
      OpenFriendlyRoom();
      if (!WaitUntil([] { return Network().BattleMatchingID != 0; })) return false;
      room = Network().BattleMatchingID;
    }
    setenv(RoomVariable, std::to_string(room).c_str(), 1);
    setenv(VersionFileVariable, patch_server.VersionFileAddress().c_str(), 1);
    second_player = std::make_unique<SecondProcess>("SecondFighter.*");
    return second_player->WaitForPause();
  }
  // Lets the game server and the second player's game run for a second. Must be called after each second of this
  // player's game.
  void AdvanceServerAndSecondPlayer() const {
    const bool is_second_player_paused = second_player && second_player->WaitForPause();
    game_server.Order("advance 1");
    if (is_second_player_paused) second_player->Continue();
  }
  bool RunSecondPlayerToEnd() const {
    while (second_player->WaitForPause()) AdvanceServerAndSecondPlayer();
    return second_player->RunToEnd();
  }
  template <class F>
  bool WaitUntil(F condition, int seconds = 60) const {
    return RunUntil(condition, seconds, [this] { AdvanceServerAndSecondPlayer(); });
  }
  bool WaitForCardPlacement() const { return WaitUntil(CanPlaceCards); }
  // Presses a button that starts matchmaking, and has a computer play as the opponent or partner.
  bool GetMatchedWithComputer(const std::string& button) {
    if (!player->Tap(button) || !WaitUntil([this] { return player->program.Shows("Matching_NEW"); })) return false;
    game_server.Order("match");
    return true;
  }
  bool StartDuelWithComputer() { return GetMatchedWithComputer("Battle/Duel") && WaitForCardPlacement(); }
  // Describes the player's cards in the hand and on the field, each with its slot.
  static std::set<std::string> PlayerCards() {
    std::set<std::string> cards;
    for (const auto* slots : {&Battle().battleUI->UISlotList, &Battle().battleUI->UIWorldSlotList})
      for (const Ref<Slot>& slot : *slots)
        if (slot->m_CardInfo.IsValid() && !slot->IsEnemyBattleSlot())
          cards.insert(fmt::format(
              "{}: {}, {} stars", slot->object().name, slot->m_CardInfo.m_iCardID, slot->m_CardInfo.m_iCardGrade));
    return cards;
  }
  // Drags a unit from the hand to a free cell.
  void PlaceUnit() const {
    const auto& hand = Battle().battleUI->UISlotList;
    const auto unit = std::ranges::find_if(hand, [](const auto& slot) {
      return slot->m_CardInfo.IsValid() && slot->m_CardInfo.m_eCardType == E_CARDTYPE::Character;
    });
    ASSERT_NE(unit, hand.end());
    const int card = (*unit)->m_CardInfo.m_iCardID;
    const bool is_north = Network().BattleLocationType == BattleLocationType::North;
    const auto& field = Battle().battleUI->UIWorldSlotList;
    // The field has 8 rows of 5 cells, from cell 0 in the south to cell 39 in the north. The search for a free cell
    // begins in the middle of the player's second row.
    int cell_index = is_north ? 39 - 7 : 7;
    while (field[cell_index]->m_CardInfo.IsValid()) cell_index += is_north ? -1 : 1;
    const Slot& cell = *field[cell_index];
    DragAndDrop((*unit)->object(), cell.object());
    EXPECT_TRUE(WaitUntil([&] { return cell.m_CardInfo.m_iCardID == card; }, 3));
  }
};

}  // namespace tests
