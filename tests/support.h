#pragma once
#include <gtest/gtest.h>

#include "engine/engine.h"

namespace tests {

// Call this before the test causes an error on purpose; `part` is a part of the error's text. The test fails if this
// error is missing, or if the engine reports any other error.
void ExpectFault(const std::string& part = "");

// tests/main.cpp calls RecordFault for each error that the engine reports, and CheckFaults after each test.
void RecordFault(const std::string& fault);
void CheckFaults();

// Resets the program to its state right after the start: no scene, no managers, no tables. tests/main.cpp calls this
// after each test.
void ResetProgram();

inline void RunFrames(int count, float seconds_each = 0.1f) {
  for (int i = 0; i < count; ++i) engine::RunFrame(seconds_each);
}

// Creates a tree of scene objects for one test. The destructor destroys the tree.
class Scene {
 public:
  explicit Scene(std::string_view json) : root_(&engine::Instantiate(json, SceneObject::Root())) {}
  Scene() : root_(&SceneObject::Root().AddChild("test")) {}
  ~Scene() {
    if (root_) root_->Destroy();
    engine::RunFrame(0);  // frees the destroyed objects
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
