#include "battle_view/hud.h"

#include "battle_view/battle_figure.h"
#include "battle_view/game_manager.h"
#include "engine/amount.h"
#include "engine/camera.h"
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
  constexpr float Patience = 0.05f, Drains = 0.5f;  // seconds; share of the bar per second
  if (!Target) return;
  const Vector3 at = WorldPosition(*Target);
  if (at == TargetPrevPosition) HUD_UpdateTime += engine::Clock::delta;
  if (at != TargetPrevPosition || HUD_UpdateTime >= Patience) Follow(at);
  const float filled = HP_ShieldImage->fill, trail = HP_DamageImage->fill;
  HP_DamageImage->fill = filled < trail ? trail - Drains * engine::Clock::delta : filled;
}

void HUD::Follow(const Vector3& at) {
  constexpr float Above = 50;
  const GameManager& scene = GameManager::Instance();
  const Camera* camera = Camera::Main();
  if (!camera || !scene.UICanvas || !scene.HUD_root) return;
  const Vector2 place = scene.UICanvas->ToLocal(*scene.HUD_root, camera->ToScreen(at));
  object().position = Vector3{place.x, place.y + Above, 0};
  TargetPrevPosition = at;
  HUD_UpdateTime = 0;
}

// ---- content ----

void HUD::HP_Type(AllianceType eAllianceType) {
  const std::pair<AllianceType, Ref<Picture>> bars[] = {{AllianceType::Mine, HP_Image},
      {AllianceType::Enemy, Enemy_HP_Image}, {AllianceType::Alience, Alliance_HP_Image}};
  for (const auto& [side, bar] : bars) {
    if (eAllianceType != AllianceType::None) bar->SetShown(side == eAllianceType);
    if (side == eAllianceType) CurrentHPImage = bar;
  }
  HP_DamageImage->SetShown(true);
  HP_ShieldImage->SetShown(true);
  HP_ShieldImage->fill = 0.f;
  MaxShieldHP = 0;
}

void HUD::SetStar(int StartCount) {
  for (int i = 0; i < std::ssize(Grade); ++i) Grade[i]->SetActive(i + 1 == StartCount);
  SetShown(true);
}

void HUD::SetHP(int iHP, int iMaxHP, int iShieldHP) {
  CurHP = iHP;
  MaxHP = iMaxHP;
  MaxShieldHP = iShieldHP > 0 ? std::max(MaxShieldHP, iShieldHP) : 0;
  const auto total = static_cast<float>(Sum(iMaxHP, MaxShieldHP));
  const auto share = [total](int part) { return total > 0 ? static_cast<float>(part) / total : 0; };
  if (CurrentHPImage) CurrentHPImage->fill = share(iHP);
  HP_ShieldImage->fill = share(Sum(iHP, iShieldHP));
  if (*HP_ShieldImage->fill >= 1 || *HP_ShieldImage->fill > *HP_DamageImage->fill)
    HP_DamageImage->fill = *HP_ShieldImage->fill;
  if (HP_Text && object().active() && HP_Text->object().active()) ShowCharacterHPText(true);
}

void HUD::SetSP(float FillSpAmount) { SP_Image->fill = FillSpAmount; }

void HUD::Setrule(float maxHP) {
  if (!rule || !CurrentHPImage) return;
  if (RuleIndex <= 0) RuleIndex = 400;
  RuleIndex = maxHP >= 40000 ? 1000 : maxHP >= 20000 ? 800 : maxHP >= 10000 ? 600 : RuleIndex;
  SceneObject& bar = CurrentHPImage->object();
  constexpr float MostTicks = 100;  // the bar has hardly more pixels
  const int ticks = static_cast<int>(std::min(maxHP / static_cast<float>(RuleIndex), MostTicks));
  while (std::ssize(ruleList) < ticks) ruleList.push_back(engine::Instantiate(rule->object(), bar).Get<Picture>());
  for (const Ref<Picture>& tick : ruleList) tick->SetShown(false);
  const float width = bar.rectangle()->rect().width, step = width * static_cast<float>(RuleIndex) / maxHP;
  if (!(step < width)) return;
  float at = step - width / 2;
  for (const Ref<Picture>& tick : ruleList) {
    if (at >= width / 2 - 1) break;
    tick->object().position = Vector3{at, tick->object().position->y, tick->object().position->z};
    tick->SetShown(true);
    at += step;
  }
}

void HUD::AddSupportEffectIcon(const std::string& IconPath) {
  const auto used = static_cast<size_t>(SupportEffectCount());
  if (IconPath.empty() || used >= SupportEffects.size() || std::ranges::count(SupportEffectIconList, IconPath)) return;
  SupportEffects[used]->sprite = IconPath;
  SupportEffects[used]->SetShown(true);
  SupportEffectIconList.push_back(IconPath);
}

void HUD::ShowCharacterHUD() {
  SetShown(true);
  HP_DamageImage->fill = *HP_ShieldImage->fill >= 1 ? *HP_ShieldImage->fill : *CurrentHPImage->fill;
}

void HUD::ShowCharacterIDText(bool Visible, int iCharacterID) {
  if (!CharacterIDText) return;
  CharacterIDText->SetShown(Visible);
  CharacterIDText->text = std::to_string(iCharacterID);
}

void HUD::ShowCharacterHPText(bool Visible) {
  if (!HP_Text) return;
  HP_Text->SetShown(Visible);
  if (Visible) HP_Text->text = engine::Format("[{0}/{1}]", CurHP, Sum(MaxHP, MaxShieldHP));
}
