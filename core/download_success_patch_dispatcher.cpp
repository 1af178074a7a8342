#include "core/download_success_patch_dispatcher.h"

#include "core/asset_bundle_manager.h"

void Download_Success_Patch_Dispatcher::Run(Component& host) {
  Stop();
  HasError = false;
  SuccessPatchQueue.clear();
  MonoTarget = &host;
  Dispatcher = host.StartRoutine(OpenBundles());
}

void Download_Success_Patch_Dispatcher::Stop() {
  if (Dispatcher) Dispatcher->Stop();
}

void Download_Success_Patch_Dispatcher::SetError() {
  HasError = true;
  SuccessPatchQueue.clear();
}

Routine Download_Success_Patch_Dispatcher::OpenBundles() {
  while (!HasError) {
    if (!SuccessPatchQueue.empty()) {
      const Patch patch = SuccessPatchQueue.front();
      const Shared<engine::BundleLoad> load = engine::Bundle::OpenOverFrames(patch.GetBundleWriteFilePath());
      while (!load->done) co_await NextFrame{};
      if (load->bundle) {
        AssetBundleManager::Instance().Core.AddToLoadedAssetBundle(patch.GetBundleName(), load->bundle);
        SuccessPatchQueue.pop_front();
      } else {
        SetError();
        engine::Resources::UnloadUnused();
        OnUnusableBundle(patch);
      }
    }
    co_await NextFrame{};
  }
}
