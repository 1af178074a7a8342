#pragma once
#include "engine/camera.h"
#include "engine/engine.h"
#include "engine/motion.h"

enum class ShakeModeType { None, AddSupport, MyEnergyAttacked, RoundDefeat, SoulChargeAttackHit };
enum class ShakeType { None, LookAtMove, AxisXMove, AxisYMove, RandomShake };
enum class CameraZoomType { None, BattleWait, BattlePlay };

// Keeps the picture at 9:16, with bars beside it.
class CameraResolution : public Component {
 public:
  void OnCreated() override;
};

struct CameraShakeMode {
  ::ShakeModeType ShakeModeType{};  // the reason that it answers
  ::ShakeType ShakeType{};
  bool IsBack = true;  // it goes there and back
  float PlayTime = 0;  // seconds
  float Strength = 0;  // how far, or the coordinate to which an axis moves
  Curve ShakeAnimationCurve;
};

// Moves the camera within its parent, where ahead is (0, 0, 1).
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

// The same, towards the fight and back.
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
