#pragma once
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/graphics.h"

// MyDamage is damage that the player's side takes. EnemyDamage is damage that enemies take.
enum class HUDTextStyle { None, MyDamage, MyCriticalDamage, EnemyDamage, EnemyCriticalDamage, Heal, AttackBuff };

// A text that flies up from a unit, such as the number of health points that it loses.
class HUD_Text : public Component {
 public:
  Ref<Label> HudText;
  Ref<SceneObject> CriticalImage;
  Ref<Animator> Flight;  // moves the text
  // Names of animations of `Flight`, in one list for each kind of text. The animations of a list use different paths,
  // so that the texts don't cover each other.
  List<std::string> DealtFlights;   // for damage to enemies
  List<std::string> TakenFlights;   // for damage to units of the player's side
  List<std::string> GainedFlights;  // for healing and attack buffs
  Color MyDamageColor{1, 0, 0, 1}, MyCriticalColor{0, 1, 1, 1}, EnemyDamageColor{1, 1, 1, 1},
      EnemyCriticalColor{1, 0.92f, 0.016f, 1}, HealColor{0, 1, 0, 1}, AttackBuffColor{1, 0, 1, 1};
  float MyDamageSize = 60, MyCriticalDamageSize = 80, EnemyDamageSize = 60, EnemyCriticalDamageSize = 80, HealSize = 54,
        AttackBuffSize = 54;

  void Enable(const std::string& text, HUDTextStyle style, const Vector3& position, float scale = 1);
  void Disable();

 private:
  void StartFlight();
  int FindFreeIndex() const;

  List<std::string> HUD_Text::* flights_ = &HUD_Text::TakenFlights;  // the list that the current text uses
  Vector3 start_;
  // Texts of the same kind that fly from a unit at the same time have different indexes: 0, 1, and so on. The index
  // determines the text's animation and starting height.
  int index_at_unit_ = 0;
};
