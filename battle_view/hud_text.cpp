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
  static size_t shown = 0;
  if (Flight && !Flight->states.empty()) Flight->Play(Flight->states[shown++ % Flight->states.size()].first);
}

void HUD_Text::Disable() { object().SetActive(false); }
