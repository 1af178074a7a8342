#pragma once
#include "engine/camera.h"
#include "engine/engine.h"
#include "engine/motion.h"

enum class ShakeModeType { None, AddSupport, MyEnergyAttacked, RoundDefeat, SoulChargeAttackHit };
enum class ShakeType { None, LookAtMove, AxisXMove, AxisYMove, RandomShake };
enum class CameraZoomType { None, BattleWait, BattlePlay };

// Keeps the camera's picture at 9:16, with empty bars around it.
class CameraResolution : public Component {
 public:
  void OnCreated() override;
};

struct CameraShakeMode {
  ::ShakeModeType ShakeModeType{};  // the event that causes the shake
  ::ShakeType ShakeType{};
  bool IsBack = true;  // the camera moves back afterwards
  float PlayTime = 0;  // seconds
  float Strength = 0;  // distance; for AxisXMove and AxisYMove, the coordinate to which the camera moves
  Curve ShakeAnimationCurve;
};

// Shakes the camera, by moving it within its parent. There, the camera looks in the direction (0, 0, 1).
class CameraShake : public Component {
 public:
  Ref<Camera> MainCamera;
  Vector3 OriginPosition;
  bool IsPlayCameraShake = false;
  Ref<Motion> CurrentShakeTweener;
  List<CameraShakeMode> CameraShakeList;

  void PlayCameraShake(ShakeModeType eShakeModeType);

  void OnStart() override;
  void OnFrame() override;
};

// Moves the camera within its parent: towards the field for a fight, and back afterwards.
class CameraZoom : public Component {
 public:
  Ref<Camera> MainCamera;
  Vector3 OriginPosition;
  CameraZoomType CurrentZoomType{};
  Ref<Motion> CameraZoomSequence;

  CameraZoomType ZoomType() const { return CurrentZoomType; }
  void PlayCameraZoom(CameraZoomType ZoomType);

  void OnStart() override;
};
