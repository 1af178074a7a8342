#include "battle_view/skill_effects.h"

#include "app/scene_change_manager.h"
#include "battle/battle_character.h"
#include "core/coroutine_ex.h"
#include "engine/audio.h"

COMPONENT(SkillChecker, Component) { FIELDS(image) }
COMPONENT(AttackRangeChecker, Component) { FIELDS(AttackRangeSlotImage) }
COMPONENT(SkillEvent, Component) {
  FIELDS(SkillAttack)
  CALLS(SkillSound, TaviSkill, DresaSkill, KavoSkill, UlmeSkill, SkillEffect, TargetEffect, OurTeamEffect)
  CALLS(EnemyTeamEffect, SkillEffectCheck)
}
COMPONENT(SkillLaser, ManagedPrefab) { OPTIONAL(Character) }
COMPONENT(SkillTornado, ManagedPrefab) {
  OPTIONAL(Character)
  CALLS(TornadoActive, DestroyTornado)
}

// ---- marks of cells ----

void SkillChecker::SetChecker(bool is_brief, const Color& color) {
  constexpr float ShownTime = 0.5f;  // seconds
  image->color = Color{color.r, color.g, color.b, image->color->a};
  image->SetEnabled(true);
  if (!is_brief) return;
  if (hide_) hide_->Stop();
  hide_ = CoroutineEx::StartWaitThenCallback(*this, ShownTime, {this, [this] { image->SetEnabled(false); }});
}

void AttackRangeChecker::SetAttackRangeChecker(bool is_shown) {
  if (AttackRangeSlotImage) AttackRangeSlotImage->SetEnabled(is_shown);
}

// ---- sounds of skills ----

void SkillEvent::OnStart() {
  Character = object().GetInParent<BattleCharacter>();
  audioSource = object().Get<engine::AudioSource>();
}

// Ignores the name, because each unit has only one sound for its skill.
void SkillEvent::SkillSound(const std::string& /*soundName*/) {
  if (!audioSource || SkillAttack.empty()) return;
  audioSource->clip = engine::FindAsset(SkillAttack, engine::AssetKind::Audio);
  audioSource->Play();
}

// ---- effects that end when their unit dies ----

static bool HasLeftFight(const Ref<BattleCharacter>& unit) { return unit && (!unit->Live || !unit->object().active()); }

// While a scene is loading, shows the effect behind the loading screen, so that its assets are loaded now and not
// during the fight. The object pool hides the effect when the scene has been loaded.
void SkillLaser::PreLoad() {
  PS = object().children().front()->Get<Particles>();
  SetObjectActive(SceneChangeManager::Instance().loading);
}

void SkillLaser::SetActive(float t) {
  if (!PS) return;
  if (t > 0) {
    PS->Advance(t);
    PS->Play();
  }
  CoroutineEx::StartWaitThenCallback(*this, PS->duration - t, {this, [this] { ReturnObj(); }});
}

float SkillLaser::GetEffectTime() { return PS ? PS->time() : 0; }

void SkillLaser::OnFixedStep() {
  if (HasLeftFight(Character)) ReturnObj();
}

// Loads the effect's assets in the same way as SkillLaser::PreLoad.
void SkillTornado::PreLoad() { SetObjectActive(SceneChangeManager::Instance().loading); }

void SkillTornado::TornadoActive() {
  if (HasLeftFight(Character)) ReturnObj();
}
