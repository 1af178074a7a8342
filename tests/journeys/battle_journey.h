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

// In the second player's environment. The room is the one to which he comes, or 0. The port for orders is there when
// his game is to go the same way each time.
constexpr const char *Servers = "SECOND_PLAYER_SERVERS", *Room = "SECOND_PLAYER_ROOM", *Orders = "SECOND_PLAYER_ORDERS";

inline bool PlacesCards() {
  const auto battle = BattleManager::Current();
  return battle && battle->m_eCurrentBattleState == BattleGameState::Wait && battle->m_bDrawCardEffectComplete;
}

// By the window of friendly rooms, as players do it. 0 opens a room.
inline void GoToRoom(int number) {
  UI().SetFriendlyMatchingPopup();
  FriendlyMatchingPopup& window = *UI().friendlyMatchingPopup;
  if (number == 0) return window.OnClickCreateMatchRoom();
  window.inputField->Set(std::to_string(number));
  window.OnClickJoinEnterMatchRoom();
}

// Runs until it holds. False when it does not within so many seconds of the game.
template <class F>
bool Passes(F condition, int seconds, const std::function<void()>& at_each_second) {
  for (int passed = 0; passed < seconds; ++passed, at_each_second())
    for (int frame = 0; frame < 10; ++frame) {
      if (condition()) return true;
      engine::RunFrame(0.1f);
    }
  return false;
}

// A player whose game and whose server share one clock; the other player too, if there is one.
struct BattleJourney : Journey {
  using Journey::Journey;

  std::unique_ptr<SecondProgram> other;

  // Looks for an opponent, or comes to this one's room.
  bool OtherComes(bool invited) {
    if (invited) GoToRoom(0);
    if (invited && !Until([] { return Network().BattleMatchingID != 0; })) return false;
    setenv(Room, std::to_string(invited ? Network().BattleMatchingID : 0).c_str(), 1);
    setenv(Servers, patches.VersionFileAddress().c_str(), 1);
    other = std::make_unique<SecondProgram>("SecondFighter.*");
    return other->Waits();
  }
  void PassSecond() const {
    const bool together = other && other->Waits();
    game.Order("advance 1");
    if (together) other->GoesOn();
  }
  bool OtherEnds() const {
    while (other->Waits()) PassSecond();
    return other->Ends();
  }
  template <class F>
  bool Until(F condition, int seconds = 60) const {
    return Passes(condition, seconds, [this] { PassSecond(); });
  }
  bool InSetUp() const { return Until(PlacesCards); }
  bool MeetsComputer() {
    if (!player->Tap("Battle/Duel") || !Until([this] { return player->program.Shows("Matching_NEW"); })) return false;
    game.Order("match");
    return InSetUp();
  }
  // Where his cards lie.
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
    Carry((*unit)->object(), cell.object());
    EXPECT_TRUE(Until([&] { return cell.m_CardInfo.m_iCardID == card; }, 3));
  }
};

}  // namespace tests
