#pragma once
// A widget for choosing one of several texts, from a list that opens.
#include "engine/toggle.h"

namespace engine {

// When the dropdown opens, it shows a copy of the hidden `list`, with a copy of the hidden `item` for each option.
// Set notifies `calls` and Changed, as a choice by the player does; SetQuietly doesn't.
class Dropdown : public Control {
 public:
  Ref<Label> caption;     // shows the chosen option
  Ref<SceneObject> list;  // hidden; if the template has none, a plain list is made
  Ref<Toggle> item;       // hidden, in `list`; its label shows the option
  List<std::string> options;
  Operation calls;  // with the index of the chosen option
  Event<int> Changed;

  // The value is the index of the chosen option.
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
  void MakePlainList();
  void AddItems(SceneObject& new_list);
  void UpdateCaption();

  int value_ = 0;
  Ref<SceneObject> open_list_;
  Ref<SceneObject> cover_;  // covers everything but the open list, which a touch of the cover closes
};

}  // namespace engine

using engine::Dropdown;
