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

using engine::Distance, engine::Dot, engine::Normalized, engine::Quaternion, engine::WorldPosition;

// Returns the position of `anchor`, a place on the unit such as its centre. If `anchor` is empty, returns the position
// of the unit.
static Vector3 PositionOf(const Ref<SceneObject>& anchor, const BattleFigure& unit) {
  return WorldPosition(anchor ? *anchor : unit.object());
}

void Bullet::LoadPools(bool preload) {
  for (const std::string& name : {Hit, Flash})
    if (!name.empty()) ObjectPoolManager::Instance().AddEffectPool(PrefabConstData::GetPrefab(name), preload);
}

Vector3 Bullet::TargetPoint() const {
  return PositionOf(targetPos == TargetPos::Center ? Target->Center : Target->FX_Bottom, *Target);
}

// Returns the distance from the shot to the place where it will hit the target's body. The body is treated as a sphere.
// A shot at the target's feet may miss this sphere. In this case, returns the distance to TargetPoint().
float Bullet::DistanceToImpact(const Vector3& direction) const {
  const Vector3 to_centre = PositionOf(Target->Center, *Target) - WorldPosition(object());
  const float distance_along = Dot(to_centre, direction),
              squared_offset = Dot(to_centre, to_centre) - distance_along * distance_along;
  if (distance_along < 0 || squared_offset > TargetRadius * TargetRadius)
    return Distance(WorldPosition(object()), TargetPoint());
  return std::max(distance_along - std::sqrt(TargetRadius * TargetRadius - squared_offset), 0.f);
}

// Starts the flight. If the client shows the shot too late, the bullet begins at the place that it would have reached
// by now, or hits at once.
void Bullet::SetFire(float seconds_since_shot) {
  for (const Ref<SceneObject>& part : {BulletEffect, AfterEffect})
    if (part) part->SetActive(true);
  IsMove = true;
  if (SoundID != 0) Sounds().PlaySound(SoundID);
  if (seconds_since_shot > 0) {
    const Vector3 start = WorldPosition(object()), direction = engine::Normalized(TargetPoint() - start);
    engine::LookAt(object(), TargetPoint());
    const float impact_distance = DistanceToImpact(direction), distance = Speed * seconds_since_shot;
    if (distance >= impact_distance) {
      ShowHit(start + direction * impact_distance, direction);
      ReturnToPool();
      return;
    }
    engine::SetWorldPosition(object(), start + direction * distance);
  } else if (!Flash.empty()) {
    if (const auto flash = ObjectPoolManager::Instance().GetEffectObj(Flash)) {
      engine::SetWorldPosition(flash->object(), WorldPosition(object()));
      engine::SetWorldRotation(flash->object(), engine::WorldRotation(object()));
    }
  }
}

void Bullet::OnFrame() {
  if (!Target || !Target->Live || !Target->object().active()) {
    ReturnToPool();
    return;
  }
  if (!IsMove || Speed == 0) return;
  const Vector3 start = WorldPosition(object()), direction = engine::Normalized(TargetPoint() - start);
  engine::LookAt(object(), TargetPoint());
  const float impact_distance = DistanceToImpact(direction), distance = Speed * engine::Clock::delta;
  engine::SetWorldPosition(object(), start + direction * std::min(distance, impact_distance));
  if (distance >= impact_distance) Arrive();
}

// Shows the effect of the hit, and turns it so that its upper side points back to the shooter.
void Bullet::ShowHit(const Vector3& position, const Vector3& direction) {
  const Ref<ManagedPrefab> effect = Hit.empty() ? nullptr : ObjectPoolManager::Instance().GetEffectObj(Hit);
  if (!effect) return;
  engine::SetWorldPosition(effect->object(), position);
  engine::SetWorldRotation(
      effect->object(), Quaternion::LookRotation(direction) * Quaternion::FromDegrees({-90, 0, 0}));
}

void Bullet::Arrive() {
  if (hitPos == HitPos::Collider)
    ShowHit(WorldPosition(object()), engine::Forward(object()));
  else if (const auto effect = Hit.empty() ? nullptr : ObjectPoolManager::Instance().GetEffectObj(Hit))
    engine::SetWorldPosition(
        effect->object(), PositionOf(hitPos == HitPos::Center ? Target->Center : Target->FX_Bottom, *Target));
  const Ref<Particles> trail = AfterEffect ? AfterEffect->GetInChildren<Particles>() : nullptr;
  if (!trail) {
    ReturnToPool();
    return;
  }
  IsMove = false;
  if (BulletEffect) BulletEffect->SetActive(false);
  AfterEffect->EachInChildren<Particles>([](Particles& part) { part.Stop(); });
  StartRoutine(ReturnAfter(trail->duration));
}

Routine Bullet::ReturnAfter(float seconds) {
  co_await Seconds{seconds};
  ReturnToPool();
}

void Bullet::ReturnToPool() {
  Target = nullptr;
  IsMove = false;
  ReturnObj();
}
