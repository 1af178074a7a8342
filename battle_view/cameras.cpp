#include "battle_view/cameras.h"

#include "battle_view/battle_manager.h"
#include "engine/device.h"

RECORD(CameraShakeMode, ShakeModeType, ShakeType, IsBack, PlayTime, Strength, ShakeAnimationCurve)
COMPONENT(CameraResolution, Component) {}
COMPONENT(CameraShake, Component) { FIELDS(CameraShakeList) }
COMPONENT(CameraZoom, Component) {}

static constexpr float Aspect = 9 / 16.f;  // width / height
static constexpr float ZoomTime = 0.5f;    // seconds
// How far the camera moves forwards for a fight, in world units. FieldCamera::zoom must have the same value, so that
// the whole board stays visible.
static constexpr float ZoomDistance = 2.5f;
static const Vector3 Forward{0, 0, 1};  // the camera's direction, in its parent's coordinates

void CameraResolution::OnCreated() {
  const Vector2 screen = engine::Device::screen;
  const float relative_width = screen.x / screen.y / Aspect;  // below 1: the screen is narrower than 9:16
  const Ref<Camera> camera = object().Get<Camera>();
  engine::Rect viewport = camera->viewport;
  if (relative_width < 1) {
    viewport.height = relative_width;
    viewport.y = (1 - relative_width) / 2;
  } else {
    viewport.width = 1 / relative_width;
    viewport.x = (1 - 1 / relative_width) / 2;
  }
  camera->viewport = viewport;
}

void CameraShake::OnStart() {
  MainCamera = object().Get<Camera>();
  Battle().CameraShaker = this;
}

void CameraShake::PlayCameraShake(ShakeModeType cause) {
  if (cause == ShakeModeType::None || !MainCamera || IsPlayCameraShake) return;
  const Ref zoom = object().Get<CameraZoom>();
  // At its end, a shake puts the camera back to where the shake began. During a zoom, this would undo the zoom.
  if (zoom && zoom->CameraZoomSequence) return;
  const auto mode = std::ranges::find(CameraShakeList, cause, &CameraShakeMode::ShakeModeType);
  if (mode == CameraShakeList.end()) return;
  OriginPosition = object().position;
  Motion* move = nullptr;
  switch (mode->ShakeType) {
    case ShakeType::None: return;
    case ShakeType::RandomShake:
      CurrentShakeTweener = &Motion::Shake(object(), mode->PlayTime, mode->Strength);
      IsPlayCameraShake = true;
      return;
    case ShakeType::LookAtMove:
      move = &Motion::To(object(), &SceneObject::position, OriginPosition + Forward * mode->Strength, mode->PlayTime);
      break;
    case ShakeType::AxisXMove: move = &Motion::X(object(), mode->Strength, mode->PlayTime); break;
    case ShakeType::AxisYMove: move = &Motion::Y(object(), mode->Strength, mode->PlayTime); break;
  }
  CurrentShakeTweener = move;
  if (mode->ShakeAnimationCurve.keys.empty()) return;  // without a curve, the camera does not move back
  IsPlayCameraShake = true;
  move->Eased(mode->ShakeAnimationCurve);
  if (mode->IsBack) move->Loops(2, LoopType::Yoyo);
}

void CameraShake::OnFrame() {
  if (!CurrentShakeTweener || !CurrentShakeTweener->IsPlaying()) Stop();
}

void CameraShake::Stop() {
  if (!std::exchange(IsPlayCameraShake, false)) return;
  if (CurrentShakeTweener) CurrentShakeTweener->Kill();
  object().position = OriginPosition;
}

void CameraZoom::OnStart() {
  MainCamera = object().Get<Camera>();
  OriginPosition = object().position;
  CurrentZoomType = CameraZoomType::BattleWait;
  Battle().CameraZoomComponent = this;
}

void CameraZoom::PlayCameraZoom(CameraZoomType type) {
  if (type == CameraZoomType::None || !MainCamera || type == CurrentZoomType) return;
  if (CameraZoomSequence) CameraZoomSequence->Complete();
  if (const Ref shake = object().Get<CameraShake>()) shake->Stop();
  CurrentZoomType = type;
  const Vector3 end = type == CameraZoomType::BattlePlay ? object().position + Forward * ZoomDistance : OriginPosition;
  CameraZoomSequence = &Motion::To(object(), &SceneObject::position, end, ZoomTime);
}
