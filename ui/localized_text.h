#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// A label that shows the text with the key TableID from the string table. If the table has no such key, the label keeps
// the text of its template.
class UIText : public Label {
 public:
  std::string TableID;
  void OnShown() override;
};

// Shows the text with the key TableID in the Label of the same object. For labels that are not a UIText.
class StringLocalization : public Component {
 public:
  Ref<Label> text;
  std::string TableID;

  void OnCreated() override { text = object().Get<Label>(); }
  void OnShown() override;
};

// Like StringLocalization, but loads the string table first. Not used at present.
class TextChanger : public Component {
 public:
  std::string ID;

  void OnCreated() override;
  void OnShown() override;
};
