#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// Shows how far the download of the content is.
class DownloadUI : public Component {
 public:
  Ref<Picture> ProgressBar, BG;
  Ref<Label> ProgressText, ProgressPointText;
};
