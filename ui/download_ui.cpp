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
  if (!PatchManager::current) return;
  const PatchProgressInfo& info = PatchManager::current->ProgressInfo();
  const float progress = info.totalProgress;
  ProgressBar->fill = progress;
  ProgressText->text = engine::Format("{0}%", static_cast<int>(progress * 100));
  if (NoRoom) NoRoom->SetActive(info.writeFailed);
  if (!ProgressPointText) return;
  UpdateTime += engine::Clock::delta;
  ProgressPointText->text = std::string(static_cast<size_t>(UpdateTime) % 4, '.');
}
