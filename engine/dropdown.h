#pragma once
// A choice among texts, from a list that opens.
#include "engine/toggle.h"

namespace engine {

// The list is made anew at each opening, as a copy of a hidden one, in which each entry is a copy of the hidden item.
// Changing the value in code notifies as a touch does; the quiet form does not.
class Dropdown : public Control {
 public:
  Ref<Label> caption;     // shows the chosen option
  Ref<SceneObject> list;  // a plain one is made when the template has none
  Ref<Toggle> item;       // in the list; its label shows the option
  List<std::string> options;
  Operation calls;  // with the new value
  Event<int> Changed;

  int value() const { return value_; }
  void Set(int value);
  void SetQuietly(int value);
  void SetOptions(List<std::string> texts);
  void Open();
  void Close();
  SceneObject* opened() const { return opened_.get(); }

  void OnClick(const PointerEvent&) override;
  void OnShown() override;
  void OnHidden() override { Close(); }
  void OnMade(const std::string& field) override;

 private:
  friend void Describe<Dropdown>(Dropdown&, Description&);
  void MakeList();
  void Show();

  int value_ = 0;
  Ref<SceneObject> opened_;
  Ref<SceneObject> cover_;  // over all else while it is open: a touch beside the list closes it
};

}  // namespace engine

using engine::Dropdown;
