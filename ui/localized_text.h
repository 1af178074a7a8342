#pragma once
#include "engine/engine.h"
#include "engine/graphics.h"

// A label whose text is a row of the string table. Without that row it keeps what its template says.
class UIText : public Label {
 public:
  std::string TableID;
  void OnShown() override;
};

// The same for the label of its own object.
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
