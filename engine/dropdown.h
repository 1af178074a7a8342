#pragma once
// A widget for choosing one of several texts, from a list that opens.
#include "engine/toggle.h"

namespace engine {

// When the dropdown opens, it shows a copy of the hidden `list`, with a copy of the hidden `item` for each option.
class Dropdown : public Control {
 public:
  Ref<Label> caption;     // shows the chosen option
  Ref<SceneObject> list;  // the hidden original of the open list; if the template has none, Open makes a plain one
  Ref<Toggle> item;       // the hidden entry in `list` that is copied for each option; its Label shows the option
  List<std::string> options;
  // When another option is chosen, `calls` and `Changed` get the index of that option. Templates set `calls`, and code
  // can add callbacks to `Changed`.
  Operation calls;
  Event<int> Changed;

  // The value is the index of the chosen option.
  int value() const { return value_; }
  void Set(int value);         // if the value changes, notifies `calls` and `Changed`
  void SetQuietly(int value);  // notifies neither `calls` nor `Changed`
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
  Ref<SceneObject> cover_;  // lies behind the open list, over everything else; a touch on it closes the list
};

}  // namespace engine

using engine::Dropdown;
