#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// A label that shows a row of the string table. If there is no such row, it keeps the text of its template.
class UIText : public Label {
 public:
  std::string TableID;
  void OnShown() override;
};

// Does the same for a plain label on the same object.
class StringLocalization : public Component {
 public:
  Ref<Label> text;
  std::string TableID;

  void OnCreated() override { text = object().Get<Label>(); }
  void OnShown() override;
};

// Shows a text before the game's tables are loaded, from a table that is not encrypted.
class TextChanger : public Component {
 public:
  std::string ID;

  void OnCreated() override;
  void OnShown() override;
};
