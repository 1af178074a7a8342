#pragma once
// What tests of all folders share.
#include <gtest/gtest.h>

#include "engine/engine.h"

namespace tests {

// Announces a fault that the engine will catch, once or more, before the test ends; `part` is a piece of its text.
void ExpectFault(const std::string& part = "");
void Faulted(const std::string& fault);
void CheckFaults();

// As if the program had just started: no scene, no managers, no tables. Runs behind each test.
void EndGame();

inline void Frames(int count, float elapsed = 0.1f) {
  for (int i = 0; i < count; ++i) engine::RunFrame(elapsed);
}

// A tree of its own, gone when the test ends.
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
