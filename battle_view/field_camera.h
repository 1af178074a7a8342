#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Places the camera so that the whole board lies between the top bar and the hand, as large as the screen allows. It
// moves and tilts this object, and does not change the camera's field of view. CameraShake and CameraZoom move the
// camera within this object.
class FieldCamera : public Component {
 public:
  float top = 190, bottom = 310;              // heights of the bars, in pixels of a screen that is 1080 wide
  float near = -16.2f, far = 18.5f;           // the board's range along z, with the heads of the last row
  float width = 20.9f;                        // of the board
  float least_tilt = 72, greatest_tilt = 84;  // degrees down
  float zoom = 2.5f;                          // how far CameraZoom moves ahead for a fight; the board still fits then

  void OnFrame() override;
};
