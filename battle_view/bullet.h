#pragma once
#include "battle/managed_prefab.h"

class BattleFigure;

// A shot on its way to its target. It decides nothing.
class Bullet : public ManagedPrefab {
 public:
  enum class TargetPos { Center, Bottom };
  enum class HitPos { Collider, Center, Bottom };  // Collider: where it is when it hits

  static constexpr float Reach = 0.8f;  // around the target's middle, in the world's units

  float Speed = 30;  // of the world's units a second
  Ref<BattleFigure> Target;
  std::string Hit, Flash;                      // template names
  Ref<SceneObject> BulletEffect, AfterEffect;  // the shot, and a trail that fades behind it
  TargetPos targetPos{};
  HitPos hitPos{};
  int SoundID = 0;
  bool IsMove = false;

  void SetFire(float time);  // so many seconds ago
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
