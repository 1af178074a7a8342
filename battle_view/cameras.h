#pragma once
#include "engine/camera.h"
#include "engine/engine.h"
#include "engine/motion.h"

enum class ShakeModeType { None, AddSupport, MyEnergyAttacked, RoundDefeat, SoulChargeAttackHit };
enum class ShakeType { None, LookAtMove, AxisXMove, AxisYMove, RandomShake };
enum class CameraZoomType { None, BattleWait, BattlePlay };

// Restricts the camera's viewport to the aspect ratio 9:16, in the centre of the screen.
class CameraResolution : public Component {
 public:
  void OnCreated() override;
};

// One way in which CameraShake can move the camera.
struct CameraShakeMode {
  ::ShakeModeType ShakeModeType{};  // the event that causes the shake
  ::ShakeType ShakeType{};
  bool IsBack = true;  // true: the camera moves back gradually; false: it jumps back. RandomShake ignores this
  float PlayTime = 0;  // seconds
  float Strength = 0;  // how far the camera moves; for AxisXMove and AxisYMove: the local x or y to which it moves
  // The easing of the movement. RandomShake ignores it. For all other types, the curve must have keys. Without keys,
  // the camera would stay where the movement ends.
  Curve ShakeAnimationCurve;
};

// Shakes the camera by changing its local position.
class CameraShake : public Component {
 public:
  Ref<Camera> MainCamera;
  Vector3 OriginPosition;
  bool IsPlayCameraShake = false;
  Ref<Motion> CurrentShakeTweener;
  List<CameraShakeMode> CameraShakeList;

  void PlayCameraShake(ShakeModeType cause);  // does nothing while CameraZoom moves the camera
  void Stop();

  void OnStart() override;
  void OnFrame() override;
};

// Moves the camera closer to the field for a fight, and back afterwards.
class CameraZoom : public Component {
 public:
  Ref<Camera> MainCamera;
  Vector3 OriginPosition;
  CameraZoomType CurrentZoomType{};
  Ref<Motion> CameraZoomSequence;

  CameraZoomType ZoomType() const { return CurrentZoomType; }
  void PlayCameraZoom(CameraZoomType type);

  void OnStart() override;
};
