#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Holds the camera so that the whole board lies between the top bar and the hand, as large as the screen allows. It
// moves and tilts, and leaves the field of view to whoever sets it. Shakes and zooms move the camera itself, within
// this object.
class FieldCamera : public Component {
 public:
  float top = 190, bottom = 310;              // what the bars take, on a screen that is 1080 wide
  float near = -16.2f, far = 18.5f;           // the board along z, with the heads of the last row
  float width = 20.9f;                        // of the board
  float least_tilt = 72, greatest_tilt = 84;  // degrees down
  float zoom = 2.5f;                          // how far the camera goes ahead for the fight, in which the board fits

  void OnFrame() override;
};
