#include "tests/journeys/battle_screen.h"

#include <fmt/format.h>

#include "battle/battle_character.h"
#include "battle_view/battle_manager.h"
#include "battle_view/battle_ui.h"
#include "battle_view/step_gauge.h"
#include "engine/graphics.h"
#include "tests/journeys/player.h"
#include "tests/journeys/touchable_widgets.h"

namespace tests {

bool LooksSameAfterReturn() {
  const BattleManager& battle = Battle();
  if (battle.m_eCurrentBattleState == BattleGameState::Wait) return battle.m_bDrawCardEffectComplete;
  const auto [living_allies, living_enemies] = battle.GetLiveCharacterCount();
  const bool is_fighting = battle.m_eCurrentBattleState == BattleGameState::Play &&
                           !battle.battleUI->IsPlayRoundFightEffect() && living_allies > 0 && living_enemies > 0;
  const bool is_anyone_stunned = std::ranges::any_of(battle.m_listCharacterInfo, &BattleCharacter::onStun);
  return is_fighting && !battle.RoundBattleEnd && !is_anyone_stunned && !BattleManager::IsMaze();
}

Snapshot ReadBattleScreen(Player& player) {
  constexpr const char* changing_parts[] = {
      "Time",          // the clocks, and the button that skips the remaining time
      "Counter",       // the countdown at the end of a long fight
      "Waiting",       // the hand's unused slots, which the player can't see
      "Production",    // drawn cards for which the hand had no room; the player can't see them any more
      "AutoButton",    // auto-play is off when the player has returned
      "RecordButton",  // its hint after a lost round is gone when the player has returned
      // The tick marks on health bars. A shield shifts them, and they stay shifted until the player leaves the battle
      // and returns.
      "Tick",
  };
  EXPECT_TRUE(player.WaitForAnswers());
  RunFrames(50);
  // The boss's gauge needs several seconds to show the loss of many bars.
  if (const auto gauge = Battle().battleUI->BossHPGauge; gauge && gauge->GaugeUpdateSequence)
    gauge->GaugeUpdateSequence->Complete();
  Snapshot snapshot{{"camera", {std::to_string(static_cast<int>(Battle().GetCurrentCameraZoomType()))}}};
  const auto add = [&](const Graphic& graphic, const std::string& description) {
    const std::string path = PathOf(graphic.object());
    if (graphic.shown() && graphic.color->a > 0 && path.starts_with("BattleScene/") &&
        std::ranges::none_of(changing_parts, [&](const char* name) { return path.find(name) != path.npos; }))
      snapshot[path].insert(description);
  };
  SceneObject::Root().EachInChildren<Label>([&](const Label& label) { add(label, label.text); });
  SceneObject::Root().EachInChildren<Picture>([&](const Picture& picture) {
    add(picture, fmt::format("{} {:.2f}", *picture.sprite, std::min(*picture.fill, 1.f)));
  });
  for (const Ref<BattleCharacter>& unit : Battle().m_listCharacterInfo)
    if (const Vector3 position = WorldPosition(unit->object()); unit->Live)
      snapshot[fmt::format("unit {}", unit->CharacterID)].insert(
          fmt::format("at {:.0f}, {:.0f}", position.x, position.z));
  return snapshot;
}

}  // namespace tests
