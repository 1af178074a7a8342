#include "ui/download_ui.h"

COMPONENT(DownloadUI, Component) {
  FIELDS(ProgressBar, ProgressText)
  OPTIONAL(BG, ProgressPointText)
}
