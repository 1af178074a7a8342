#pragma once
#include "battle/managed_prefab.h"

class BattleFigure;

// Shows a shot on its way to the target. It deals no damage.
class Bullet : public ManagedPrefab {
 public:
  enum class TargetPos { Center, Bottom };
  enum class HitPos { Collider, Center, Bottom };  // place of the hit effect; Collider: where the shot is

  static constexpr float Reach = 0.8f;  // radius around the target's centre, in world units

  float Speed = 30;  // world units per second
  Ref<BattleFigure> Target;
  std::string Hit, Flash;                      // template names
  Ref<SceneObject> BulletEffect, AfterEffect;  // the shot, and a trail that fades behind it
  TargetPos targetPos{};
  HitPos hitPos{};
  int SoundID = 0;
  bool IsMove = false;

  void SetFire(float time);  // time: seconds since the shot was fired
  void PreLoad() override { LoadPools(true); }
  void TestLoad() { LoadPools(false); }

  void OnFrame() override;

 private:
  void LoadPools(bool preload);
  Vector3 Aim() const;
  float DistanceToImpact(const Vector3& direction) const;
  void ShowHit(const Vector3& at, const Vector3& direction);
  void Arrive();
  Routine Fade(float seconds);
  void Return();
};
