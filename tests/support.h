#pragma once
// Helpers for the tests of all folders.
#include <gtest/gtest.h>

#include "engine/engine.h"

namespace tests {

// Expects that the engine reports one or more errors whose text contains `part` before the test ends.
void ExpectFault(const std::string& part = "");
void ReportFault(const std::string& fault);  // receives each error that the engine reports
void CheckFaults();  // fails the test if an expected error is missing, or if there was another one

// Resets the program to its state right after the start: no scene, no managers, no tables. Called after
// each test, and when a test quits the game.
void ResetProgram();

inline void Frames(int count, float seconds_each = 0.1f) {
  for (int i = 0; i < count; ++i) engine::RunFrame(seconds_each);
}

// A tree of objects for one test, destroyed with this object.
class Scene {
 public:
  explicit Scene(std::string_view json) : root_(&engine::Instantiate(json, SceneObject::Root())) {}
  Scene() : root_(&SceneObject::Root().AddChild("test")) {}
  ~Scene() {
    if (root_) root_->Destroy();
    engine::RunFrame(0);
  }
  SceneObject& operator*() const { return *root_; }
  SceneObject* operator->() const { return &*root_; }
  SceneObject& At(std::string_view path) const {
    const Ref found = root_->Find(path);
    return found ? *found : throw std::runtime_error("no " + std::string(path));
  }

 private:
  Ref<SceneObject> root_;
};

}  // namespace tests
