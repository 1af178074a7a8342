#include "battle_view/hud_text.h"

COMPONENT(HUD_Text, Component) {
  FIELDS(HudText, MyDamageColor, MyDamageSize, MyCriticalColor, MyCriticalDamageSize, EnemyDamageColor, EnemyDamageSize)
  FIELDS(EnemyCriticalColor, EnemyCriticalDamageSize, HealColor, HealSize, AttackBuffColor, AttackBuffSize)
  OPTIONAL(CriticalImage, Flight, DealtFlights, TakenFlights, GainedFlights)
  CALLS(Disable)
}

void HUD_Text::Enable(const std::string& str, HUDTextStyle HudStyle, const Vector3& pos, float scale) {
  struct Look {
    const Color& color;
    float size;
    List<std::string> HUD_Text::* flights;
  };
  const Look looks[] = {{MyDamageColor, MyDamageSize, &HUD_Text::TakenFlights},
      {MyCriticalColor, MyCriticalDamageSize, &HUD_Text::TakenFlights},
      {EnemyDamageColor, EnemyDamageSize, &HUD_Text::DealtFlights},
      {EnemyCriticalColor, EnemyCriticalDamageSize, &HUD_Text::DealtFlights},
      {HealColor, HealSize, &HUD_Text::GainedFlights}, {AttackBuffColor, AttackBuffSize, &HUD_Text::GainedFlights}};
  HudText->text = str;
  if (HudStyle != HUDTextStyle::None) {
    const Look& look = looks[static_cast<size_t>(HudStyle) - 1];
    HudText->color = look.color;
    HudText->fontSize = look.size * scale;
    flights_ = look.flights;
  }
  if (CriticalImage)
    CriticalImage->SetActive(
        HudStyle == HUDTextStyle::MyCriticalDamage || HudStyle == HUDTextStyle::EnemyCriticalDamage);
  object().position = start_ = pos;
  SetShown(true);
  const List<std::string>& flights = this->*flights_;
  if (!Flight || flights.empty()) return;
  constexpr float Line = 36;  // height per number; once all flights are in use, the next numbers start higher
  const auto ways = static_cast<int>(flights.size());
  place_ = FreePlace();
  object().position = pos + Vector3{0, Line * static_cast<float>(place_ - place_ % ways), 0};
  Flight->Play(flights[place_ % ways]);
}

// The first index that no other number of the same kind uses, if it started close by, that is, at the same unit.
int HUD_Text::FreePlace() const {
  constexpr Vector2 Near{80, 90};
  unsigned taken = 0;
  object().parent()->EachInChildren<HUD_Text>([&](HUD_Text& other) {
    const Vector3 way = other.start_ - start_;
    if (&other != this && other.object().active() && other.flights_ == flights_ && std::abs(way.x) < Near.x &&
        std::abs(way.y) < Near.y)
      taken |= 1u << std::min(other.place_, 31);
  });
  return std::countr_one(taken);
}

void HUD_Text::Disable() { SetShown(false); }
