#include "battle_view/hud.h"

#include "battle_view/battle_figure.h"
#include "battle_view/game_manager.h"
#include "engine/camera.h"
#include "engine/clamped_int.h"
#include "engine/format.h"

COMPONENT(HUD, Component) {
  OPTIONAL(HP_Image, Enemy_HP_Image, Alliance_HP_Image, HP_ShieldImage, HP_DamageImage, SP_Image, Grade, SupportEffects)
  OPTIONAL(rule, CharacterIDText, HP_Text)
}

Ref<HUD> HUD::Of(const Ref<BattleCharacter>& unit) {
  const auto figure = unit.As<BattleFigure>();
  return figure ? figure->CharacterHUD : nullptr;
}

// ---- position ----

void HUD::OnShown() {
  object().scale = Vector3{1, 1, 1};
  TargetPrevPosition = Vector3();
  HUD_UpdateTime = 0;
}

void HUD::OnFixedStep() {
  // While the unit stands still, the bar's position is updated at this interval, since the camera may have moved.
  constexpr float UpdateInterval = 0.05f;  // seconds
  constexpr float DrainSpeed = 0.5f;       // fraction of the bar per second
  if (!Target) return;
  const Vector3 position = WorldPosition(*Target);
  if (position == TargetPrevPosition) HUD_UpdateTime += engine::Clock::delta;
  if (position != TargetPrevPosition || HUD_UpdateTime >= UpdateInterval) MoveAbove(position);
  const float fill = HP_ShieldImage->fill, old_fill = HP_DamageImage->fill;
  HP_DamageImage->fill = fill < old_fill ? old_fill - DrainSpeed * engine::Clock::delta : fill;
}

void HUD::MoveAbove(const Vector3& target) {
  constexpr float Distance = 50;  // canvas units between the target and the bar
  const GameManager& scene = GameManager::Instance();
  const Camera* camera = Camera::Main();
  if (!camera || !scene.UICanvas || !scene.HUD_root) return;
  const Vector2 position = scene.UICanvas->ToLocal(*scene.HUD_root, camera->ToScreen(target));
  object().position = Vector3{position.x, position.y + Distance, 0};
  TargetPrevPosition = target;
  HUD_UpdateTime = 0;
}

// ---- content ----

void HUD::HP_Type(AllianceType alliance_type) {
  const std::pair<AllianceType, Ref<Picture>> bars[] = {{AllianceType::Mine, HP_Image},
      {AllianceType::Enemy, Enemy_HP_Image}, {AllianceType::Alience, Alliance_HP_Image}};
  for (const auto& [side, bar] : bars) {
    if (alliance_type != AllianceType::None) bar->SetObjectActive(side == alliance_type);
    if (side == alliance_type) CurrentHPImage = bar;
  }
  HP_DamageImage->SetObjectActive(true);
  HP_ShieldImage->SetObjectActive(true);
  HP_ShieldImage->fill = 0.f;
  MaxShieldHP = 0;
}

void HUD::SetStar(int star_count) {
  for (int i = 0; i < std::ssize(Grade); ++i) Grade[i]->SetActive(i + 1 == star_count);
  SetObjectActive(true);
}

void HUD::SetHP(int hp, int max_hp, int shield_hp) {
  CurHP = hp;
  MaxHP = max_hp;
  MaxShieldHP = shield_hp > 0 ? std::max(MaxShieldHP, shield_hp) : 0;
  const auto total = static_cast<float>(ClampedSum(max_hp, MaxShieldHP));
  const auto share = [total](int part) { return total > 0 ? static_cast<float>(part) / total : 0; };
  if (CurrentHPImage) CurrentHPImage->fill = share(hp);
  HP_ShieldImage->fill = share(ClampedSum(hp, shield_hp));
  // HP_DamageImage shows the health that the unit has just lost. It must not be shorter than the bar of the health and
  // the shield that are left.
  if (*HP_ShieldImage->fill >= 1 || *HP_ShieldImage->fill > *HP_DamageImage->fill)
    HP_DamageImage->fill = *HP_ShieldImage->fill;
  if (HP_Text && object().active() && HP_Text->object().active()) ShowCharacterHPText(true);
}

void HUD::SetSP(float fraction) { SP_Image->fill = fraction; }

void HUD::Setrule(float max_health) {
  if (!rule || !CurrentHPImage) return;
  // RuleIndex is the amount of health between two tick marks. It is 400 at first, and only changes for units with at
  // least 10000 health.
  if (RuleIndex <= 0) RuleIndex = 400;
  RuleIndex = max_health >= 40000 ? 1000 : max_health >= 20000 ? 800 : max_health >= 10000 ? 600 : RuleIndex;
  SceneObject& bar = CurrentHPImage->object();
  constexpr float MaxTicks = 100;  // more would not fit, since the bar is hardly wider than 100 pixels
  const int tick_count = static_cast<int>(std::min(max_health / static_cast<float>(RuleIndex), MaxTicks));
  while (std::ssize(ruleList) < tick_count) ruleList.push_back(engine::Instantiate(rule->object(), bar).Get<Picture>());
  for (const Ref<Picture>& tick : ruleList) tick->SetObjectActive(false);
  const float width = bar.rectangle()->rect().width, step = width * static_cast<float>(RuleIndex) / max_health;
  if (!(step < width)) return;  // no tick fits, or `step` is NaN
  float x = step - width / 2;
  for (const Ref<Picture>& tick : ruleList) {
    if (x >= width / 2 - 1) break;
    tick->object().position = Vector3{x, tick->object().position->y, tick->object().position->z};
    tick->SetObjectActive(true);
    x += step;
  }
}

void HUD::AddSupportEffectIcon(const std::string& icon_path) {
  const auto used = static_cast<size_t>(SupportEffectCount());
  if (icon_path.empty() || used >= SupportEffects.size() || std::ranges::count(SupportEffectIconList, icon_path))
    return;
  SupportEffects[used]->sprite = icon_path;
  SupportEffects[used]->SetObjectActive(true);
  SupportEffectIconList.push_back(icon_path);
}

void HUD::ShowCharacterHUD() {
  SetObjectActive(true);
  HP_DamageImage->fill = *HP_ShieldImage->fill >= 1 ? *HP_ShieldImage->fill : *CurrentHPImage->fill;
}

void HUD::ShowCharacterIDText(bool is_visible, int character_id) {
  if (!CharacterIDText) return;
  CharacterIDText->SetObjectActive(is_visible);
  CharacterIDText->text = std::to_string(character_id);
}

void HUD::ShowCharacterHPText(bool is_visible) {
  if (!HP_Text) return;
  HP_Text->SetObjectActive(is_visible);
  if (is_visible) HP_Text->text = engine::Format("[{0}/{1}]", CurHP, ClampedSum(MaxHP, MaxShieldHP));
}
