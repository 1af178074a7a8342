#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Places the camera so that the whole board is visible between the bar at the top and the hand at the bottom, as large
// as the screen allows. For that, it moves and tilts its own object, which is the camera's parent. It doesn't change
// the camera's field of view. CameraShake and CameraZoom move the camera within this object.
class FieldCamera : public Component {
 public:
  float top = 190, bottom = 310;     // heights of the bar and the hand, in pixels of a screen that is 1080 wide
  float near = -16.2f, far = 18.5f;  // z of the board's edges, including the heads of the units in the last row
  float width = 20.9f;               // width of the board
  float least_tilt = 72, greatest_tilt = 84;  // in degrees; 90 looks straight down
  float zoom = 2.5f;  // distance by which CameraZoom approaches for a fight; the board must still fit then

  void OnFrame() override;
};
