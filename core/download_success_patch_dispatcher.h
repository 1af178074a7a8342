#pragma once
#include <deque>

#include "core/patch_header.h"

// Opens the bundles that are already downloaded, while others are still being downloaded. A Patch describes one bundle.
class Download_Success_Patch_Dispatcher : public engine::Object {
 public:
  // Called with the first bundle that can't be opened. After this, no more bundles are opened.
  Action<Patch> OnUnusableBundle;

  void Run(Component& host);
  void Enqueue(const Patch& patch) { SuccessPatchQueue.push_back(patch); }
  void Stop();
  bool IsComplete() const { return HasError || SuccessPatchQueue.empty(); }
  bool GetHasError() const { return HasError; }
  void SetError();

 private:
  Routine OpenBundles();

  bool HasError = false;
  std::deque<Patch> SuccessPatchQueue;
  Ref<Component> MonoTarget;
  Ref<RunningRoutine> Dispatcher;
};
