#include "battle_view/hud_text.h"

COMPONENT(HUD_Text, Component) {
  FIELDS(HudText, MyDamageColor, MyDamageSize, MyCriticalColor, MyCriticalDamageSize, EnemyDamageColor, EnemyDamageSize)
  FIELDS(EnemyCriticalColor, EnemyCriticalDamageSize, HealColor, HealSize, AttackBuffColor, AttackBuffSize)
  OPTIONAL(CriticalImage, Flight, DealtFlights, TakenFlights, GainedFlights)
  CALLS(Disable)
}

void HUD_Text::Enable(const std::string& text, HUDTextStyle style, const Vector3& position, float scale) {
  struct TextStyle {
    const Color& color;
    float size;
    List<std::string> HUD_Text::* flights;  // names of animations, which move the text along different paths
  };
  // In the order of HUDTextStyle, without None.
  const TextStyle text_styles[] = {{MyDamageColor, MyDamageSize, &HUD_Text::TakenFlights},
      {MyCriticalColor, MyCriticalDamageSize, &HUD_Text::TakenFlights},
      {EnemyDamageColor, EnemyDamageSize, &HUD_Text::DealtFlights},
      {EnemyCriticalColor, EnemyCriticalDamageSize, &HUD_Text::DealtFlights},
      {HealColor, HealSize, &HUD_Text::GainedFlights}, {AttackBuffColor, AttackBuffSize, &HUD_Text::GainedFlights}};
  HudText->text = text;
  if (style != HUDTextStyle::None) {
    const TextStyle& text_style = text_styles[static_cast<size_t>(style) - 1];
    HudText->color = text_style.color;
    HudText->fontSize = text_style.size * scale;
    flights_ = text_style.flights;
  }
  if (CriticalImage)
    CriticalImage->SetActive(style == HUDTextStyle::MyCriticalDamage || style == HUDTextStyle::EnemyCriticalDamage);
  object().position = start_ = position;
  SetObjectActive(true);
  StartFlight();
}

void HUD_Text::StartFlight() {
  const List<std::string>& flights = this->*flights_;
  if (!Flight || flights.empty()) return;
  constexpr float LineHeight = 36;  // canvas units
  const auto flight_count = static_cast<int>(flights.size());
  index_at_unit_ = FindFreeIndex();
  // If a unit has more texts than there are animations, animations are used again, but the later texts start higher.
  object().position =
      start_ + Vector3{0, LineHeight * static_cast<float>(index_at_unit_ - index_at_unit_ % flight_count), 0};
  Flight->Play(flights[index_at_unit_ % flight_count]);
}

// Returns the lowest index that no other visible text with the same animations has at this unit.
int HUD_Text::FindFreeIndex() const {
  // In canvas units. Texts that start closer to each other than this are treated as texts of the same unit.
  constexpr Vector2 UnitSize{80, 90};
  unsigned used_indexes = 0;
  object().parent()->EachInChildren<HUD_Text>([&](HUD_Text& other) {
    const Vector3 distance = other.start_ - start_;
    if (&other != this && other.object().active() && other.flights_ == flights_ && std::abs(distance.x) < UnitSize.x &&
        std::abs(distance.y) < UnitSize.y)
      used_indexes |= 1u << std::min(other.index_at_unit_, 31);
  });
  return std::countr_one(used_indexes);
}

void HUD_Text::Disable() { SetObjectActive(false); }
