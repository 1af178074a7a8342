#include "battle_view/hud_text.h"

COMPONENT(HUD_Text, Component) {
  FIELDS(HudText, MyDamageColor, MyDamageSize, MyCriticalColor, MyCriticalDamageSize, EnemyDamageColor, EnemyDamageSize)
  FIELDS(EnemyCriticalColor, EnemyCriticalDamageSize, HealColor, HealSize, AttackBuffColor, AttackBuffSize)
  OPTIONAL(CriticalImage, Flight)
  CALLS(Disable)
}

void HUD_Text::Enable(const std::string& str, HUDTextStyle HudStyle, const Vector3& pos) {
  const std::pair<Color, float> looks[] = {{MyDamageColor, MyDamageSize}, {MyCriticalColor, MyCriticalDamageSize},
      {EnemyDamageColor, EnemyDamageSize}, {EnemyCriticalColor, EnemyCriticalDamageSize}, {HealColor, HealSize},
      {AttackBuffColor, AttackBuffSize}};
  HudText->text = str;
  if (HudStyle != HUDTextStyle::None)
    std::tie(HudText->color, HudText->fontSize) = looks[static_cast<size_t>(HudStyle) - 1];
  if (CriticalImage)
    CriticalImage->SetActive(
        HudStyle == HUDTextStyle::MyCriticalDamage || HudStyle == HUDTextStyle::EnemyCriticalDamage);
  object().position = pos;
  object().SetActive(true);
  if (!Flight || Flight->states.empty()) return;
  constexpr float Line = 50;
  const auto ways = static_cast<int>(Flight->states.size());
  place_ = FreePlace();
  object().position = pos + Vector3{0, Line * static_cast<float>(place_ / ways), 0};
  Flight->Play(Flight->states[place_ % ways].first);
}

// The first that no other number takes which started near here.
int HUD_Text::FreePlace() const {
  constexpr Vector2 Near{120, 110};
  unsigned taken = 0;
  object().parent()->EachInChildren<HUD_Text>([&](HUD_Text& other) {
    const Vector3 way = *other.object().position - *object().position;
    if (&other != this && other.object().active() && std::abs(way.x) < Near.x && std::abs(way.y) < Near.y)
      taken |= 1u << std::min(other.place_, 31);
  });
  return std::countr_one(taken);
}

void HUD_Text::Disable() { object().SetActive(false); }
