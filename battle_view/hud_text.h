#pragma once
#include "engine/animator.h"
#include "engine/engine.h"
#include "engine/graphics.h"

enum class HUDTextStyle { None, MyDamage, MyCriticalDamage, EnemyDamage, EnemyCriticalDamage, Heal, AttackBuff };

// A number that flies up from a unit, such as damage or healing.
class HUD_Text : public Component {
 public:
  Ref<Label> HudText;
  Ref<SceneObject> CriticalImage;
  Ref<Animator> Flight;
  // States of the animator `Flight`, for damage to enemies, damage to other units, and gains. Each state moves the
  // number along a different path. Numbers that start together use different states.
  List<std::string> DealtFlights, TakenFlights, GainedFlights;
  Color MyDamageColor{1, 0, 0, 1}, MyCriticalColor{0, 1, 1, 1}, EnemyDamageColor{1, 1, 1, 1},
      EnemyCriticalColor{1, 0.92f, 0.016f, 1}, HealColor{0, 1, 0, 1}, AttackBuffColor{1, 0, 1, 1};
  float MyDamageSize = 60, MyCriticalDamageSize = 80, EnemyDamageSize = 60, EnemyCriticalDamageSize = 80, HealSize = 54,
        AttackBuffSize = 54;

  void Enable(const std::string& text, HUDTextStyle style, const Vector3& position, float scale = 1);
  void Disable();

 private:
  void StartFlight();
  int FindFreeIndex() const;

  List<std::string> HUD_Text::* flights_ = &HUD_Text::TakenFlights;
  Vector3 start_;
  int index_ = 0;  // index among the numbers of the same kind that started at the same unit
};
