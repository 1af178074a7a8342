#pragma once
#include "battle/managed_prefab.h"

class BattleFigure;

// The visible part of a shot. It flies to the target, but deals no damage.
class Bullet : public ManagedPrefab {
 public:
  enum class TargetPos { Center, Bottom };
  enum class HitPos { Collider, Center, Bottom };  // where the hit effect appears; Collider: at the body's surface

  static constexpr float TargetRadius = 0.8f;  // radius of the target's body, in world units

  float Speed = 30;  // world units per second
  Ref<BattleFigure> Target;
  std::string Hit;                // name of the effect that is shown when the shot hits
  std::string Flash;              // name of the effect that is shown when the shot starts
  Ref<SceneObject> BulletEffect;  // the projectile, without its trail
  Ref<SceneObject> AfterEffect;   // the trail behind the projectile
  TargetPos targetPos{};
  HitPos hitPos{};
  int SoundID = 0;
  bool IsMove = false;  // true while the projectile flies, but not while only its trail is visible

  void SetFire(float seconds_since_shot);
  void PreLoad() override { LoadPools(true); }
  void TestLoad() { LoadPools(false); }  // not used at present

  void OnFrame() override;

 private:
  void LoadPools(bool preload);
  Vector3 TargetPoint() const;
  float DistanceToImpact(const Vector3& direction) const;
  void ShowHit(const Vector3& position, const Vector3& direction);
  void Arrive();
  Routine ReturnAfter(float seconds);
  void ReturnToPool();
};
