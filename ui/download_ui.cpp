#include "ui/download_ui.h"

#include "core/patch_manager.h"
#include "engine/format.h"

COMPONENT(DownloadUI, Component) {
  FIELDS(ProgressBar, ProgressText)
  OPTIONAL(BG, ProgressPointText, NoRoom)
}

void DownloadUI::OnShown() {
  ProgressBar->fill = 0;
  UpdateTime = 0;
}

void DownloadUI::OnFrame() {
  // As large as the same picture on the screen that this covers, which is always 1080 wide.
  if (BG) BG->object().scale = Vector3{1, 1, 1} * (object().rectangle()->rect().width / 1080);
  if (!PatchManager::current) return;
  const PatchProgressInfo& info = PatchManager::current->ProgressInfo();
  const float progress = info.totalProgress;
  ProgressBar->fill = progress;
  ProgressText->text = engine::Format("{0}%", static_cast<int>(progress * 100));
  if (NoRoom) NoRoom->SetActive(info.diskRefused);
  if (!ProgressPointText) return;
  UpdateTime += engine::Clock::delta;
  ProgressPointText->text = std::string(static_cast<size_t>(UpdateTime) % 4, '.');
}
