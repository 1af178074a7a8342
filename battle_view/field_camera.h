#pragma once
#include "engine/camera.h"
#include "engine/engine.h"

// Makes the board as large as possible between the bar at the top of the screen and the hand of cards at the bottom.
// Add this component to the parent of the camera's object, since CameraShake and CameraZoom move the camera's object
// itself.
class FieldCamera : public Component {
 public:
  float top = 190, bottom = 310;  // heights of the bar and the hand, in canvas units
  float near = -16.2f;            // z of the board's near edge
  float far = 18.5f;              // z of the board's far edge, plus space for the heads of the units in the last row
  float width = 20.9f;            // width of the board
  float least_tilt = 72, greatest_tilt = 84;  // in degrees; 90 looks straight down
  // The distance by which CameraZoom moves the camera forwards during a fight. Keep it equal to ZoomDistance in
  // cameras.cpp, so that the whole board stays visible.
  float zoom = 2.5f;

  void OnFrame() override;
};
