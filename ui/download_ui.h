#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// The panel in front of all pages while content is downloaded.
class DownloadUI : public Component {
 public:
  Ref<Picture> ProgressBar, BG;
  Ref<Label> ProgressText;
  Ref<Label> ProgressPointText;  // dots that keep changing, to show that the game has not stopped
  Ref<SceneObject> NoRoom;       // asks the player to free storage space, if a file could not be saved
  float UpdateTime = 0;          // seconds since the panel was shown

  void OnShown() override;
  void OnFrame() override;
};
