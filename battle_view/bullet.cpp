#include "battle_view/bullet.h"

#include "battle/object_pool_manager.h"
#include "battle_view/battle_figure.h"
#include "core/prefab_const_data.h"
#include "core/sound_manager.h"
#include "engine/particles.h"

COMPONENT(Bullet, ManagedPrefab) {
  FIELDS(Speed, Hit, Flash, targetPos, hitPos, SoundID)
  OPTIONAL(BulletEffect, AfterEffect)
}

using engine::Distance, engine::Dot, engine::Normal, engine::Quaternion, engine::WorldPosition;

static Vector3 PlaceOf(const Ref<SceneObject>& anchor, const BattleFigure& unit) {
  return WorldPosition(anchor ? *anchor : unit.object());
}

void Bullet::LoadPools(bool preload) {
  for (const std::string& name : {Hit, Flash})
    if (!name.empty()) ObjectPoolManager::Instance().AddEffectPool(PrefabConstData::GetPrefab(name), preload);
}

Vector3 Bullet::Aim() const {
  return PlaceOf(targetPos == TargetPos::Center ? Target->Center : Target->FX_Bottom, *Target);
}

// The distance to the target's body along the way to the aim. If the way misses the body, the distance to the aim.
float Bullet::DistanceToImpact(const Vector3& direction) const {
  const Vector3 middle = PlaceOf(Target->Center, *Target) - WorldPosition(object());
  const float along = Dot(middle, direction), aside = Dot(middle, middle) - along * along;
  if (along < 0 || aside > Reach * Reach) return Distance(WorldPosition(object()), Aim());
  return std::max(along - std::sqrt(Reach * Reach - aside), 0.f);
}

void Bullet::SetFire(float time) {
  for (const Ref<SceneObject>& part : {BulletEffect, AfterEffect})
    if (part) part->SetActive(true);
  IsMove = true;
  if (SoundID != 0) Sounds().PlaySound(SoundID);
  if (time > 0) {
    const Vector3 start = WorldPosition(object()), direction = Normal(Aim() - start);
    engine::LookAt(object(), Aim());
    const float impact = DistanceToImpact(direction), way = Speed * time;
    if (way >= impact) {
      ShowHit(start + direction * impact, direction);
      return Return();
    }
    engine::SetWorldPosition(object(), start + direction * way);
  } else if (!Flash.empty()) {
    if (const auto flash = ObjectPoolManager::Instance().GetEffectObj(Flash)) {
      engine::SetWorldPosition(flash->object(), WorldPosition(object()));
      engine::SetWorldTurn(flash->object(), engine::WorldTurn(object()));
    }
  }
}

void Bullet::OnFrame() {
  if (!Target || !Target->Live || !Target->object().active()) return Return();
  if (!IsMove || Speed == 0) return;
  const Vector3 start = WorldPosition(object()), direction = Normal(Aim() - start);
  engine::LookAt(object(), Aim());
  const float impact = DistanceToImpact(direction), way = Speed * engine::Clock::delta;
  engine::SetWorldPosition(object(), start + direction * std::min(way, impact));
  if (way >= impact) Arrive();
}

// The upper side of the hit effect faces against the direction of flight.
void Bullet::ShowHit(const Vector3& at, const Vector3& direction) {
  const Ref<ManagedPrefab> effect = Hit.empty() ? nullptr : ObjectPoolManager::Instance().GetEffectObj(Hit);
  if (!effect) return;
  engine::SetWorldPosition(effect->object(), at);
  engine::SetWorldTurn(effect->object(), Quaternion::Looking(direction) * Quaternion::Degrees({-90, 0, 0}));
}

void Bullet::Arrive() {
  if (hitPos == HitPos::Collider)
    ShowHit(WorldPosition(object()), engine::Forward(object()));
  else if (const auto effect = Hit.empty() ? nullptr : ObjectPoolManager::Instance().GetEffectObj(Hit))
    engine::SetWorldPosition(
        effect->object(), PlaceOf(hitPos == HitPos::Center ? Target->Center : Target->FX_Bottom, *Target));
  const Ref<Particles> trail = AfterEffect ? AfterEffect->GetInChildren<Particles>() : nullptr;
  if (!trail) return Return();
  IsMove = false;
  if (BulletEffect) BulletEffect->SetActive(false);
  AfterEffect->EachInChildren<Particles>([](Particles& part) { part.Stop(); });
  StartRoutine(Fade(trail->duration));
}

Routine Bullet::Fade(float seconds) {
  co_await Seconds{seconds};
  Return();
}

void Bullet::Return() {
  Target = nullptr;
  IsMove = false;
  ReturnObj();
}
