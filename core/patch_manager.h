#pragma once
#include "core/patch_header.h"

// Keeps the content on the device in step with the patch server. The application has one.
class PatchManager : public engine::Object {
 public:
  PatchManager() { current = this; }

  Ref<Component> MonoTarget;           // hosts its routines
  Shared<PatchHeader> OldPatchHeader;  // what the device has
  Shared<PatchHeader> NewPatchHeader;  // what the server lists; none until it was asked

  void Prepare_Patch() { NewPatchHeader = nullptr; }
  void ClearForRestart() { OldPatchHeader = NewPatchHeader = nullptr; }
  bool IsValid_PatchHeader() const { return OldPatchHeader && NewPatchHeader; }
  const Patch* FindPatch_InNewPatchHeader(std::string_view bundle_name) const {
    return IsValid_PatchHeader() ? NewPatchHeader->FindPatch(bundle_name) : nullptr;
  }

  static inline Ref<PatchManager> current;
};
