#pragma once
// Helpers for the tests of all folders.
#include <gtest/gtest.h>

#include "engine/engine.h"

namespace tests {

// Expects that the engine catches a fault whose text contains `part`, once or more, before the test ends.
void ExpectFault(const std::string& part = "");
void ReportFault(const std::string& fault);
void CheckFaults();

// Resets the program to its state right after the start: no scene, no managers, no tables. Runs after each test.
void EndGame();

inline void Frames(int count, float elapsed = 0.1f) {
  for (int i = 0; i < count; ++i) engine::RunFrame(elapsed);
}

// A tree of objects for one test, destroyed with this object.
class Scene {
 public:
  explicit Scene(std::string_view text) : top_(&engine::Instantiate(text, SceneObject::Root())) {}
  Scene() : top_(&SceneObject::Root().AddChild("test")) {}
  ~Scene() {
    if (top_) top_->Destroy();
    engine::RunFrame(0);
  }
  SceneObject& operator*() const { return *top_; }
  SceneObject* operator->() const { return &*top_; }
  SceneObject& At(std::string_view path) const {
    const Ref found = top_->Find(path);
    return found ? *found : throw std::runtime_error("no " + std::string(path));
  }

 private:
  Ref<SceneObject> top_;
};

}  // namespace tests
