#pragma once
#include "battle/managed_prefab.h"

class BattleFigure;

// A visible shot that flies to its target. It deals no damage.
class Bullet : public ManagedPrefab {
 public:
  enum class TargetPos { Center, Bottom };
  enum class HitPos { Collider, Center, Bottom };  // place of the hit effect; Collider: the surface of the body

  static constexpr float TargetRadius = 0.8f;  // of the target's body, in world units

  float Speed = 30;  // world units per second
  Ref<BattleFigure> Target;
  std::string Hit, Flash;                      // names of the effects at the hit and at the start of the shot
  Ref<SceneObject> BulletEffect, AfterEffect;  // the shot, and a trail that fades behind it
  TargetPos targetPos{};
  HitPos hitPos{};
  int SoundID = 0;
  bool IsMove = false;  // false once the shot has arrived; its trail may still be visible

  void SetFire(float elapsed);  // elapsed: seconds since the shot was fired
  void PreLoad() override { LoadPools(true); }
  void TestLoad() { LoadPools(false); }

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
