#pragma once
// A widget for choosing one of several texts, from a list that opens.
#include "engine/toggle.h"

namespace engine {

// Each time it opens, it makes a copy of the hidden `list`, with a copy of the hidden `item` for each option. Set
// notifies `calls` and Changed, as a choice by the player does; SetQuietly doesn't.
class Dropdown : public Control {
 public:
  Ref<Label> caption;     // shows the chosen option
  Ref<SceneObject> list;  // a plain one is made when the template has none
  Ref<Toggle> item;       // lies in `list`; its label shows the option
  List<std::string> options;
  Operation calls;  // with the new value
  Event<int> Changed;

  int value() const { return value_; }
  void Set(int value);
  void SetQuietly(int value);
  void SetOptions(List<std::string> texts);
  void Open();
  void Close();
  SceneObject* open_list() const { return open_list_.get(); }

  void OnClick(const PointerEvent&) override;
  void OnShown() override;
  void OnHidden() override { Close(); }
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<Dropdown>(Dropdown&, Description&);
  void MakeList();
  void Show();

  int value_ = 0;
  Ref<SceneObject> open_list_;
  Ref<SceneObject> cover_;  // lies below the open list, over everything else: a touch on it closes the list
};

}  // namespace engine

using engine::Dropdown;
