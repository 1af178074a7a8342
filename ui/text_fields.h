#pragma once
#include "engine/engine.h"
#include "engine/text_input.h"

// Takes only letters and digits without accents, and turns them into capitals: for codes.
class InputFieldControl : public Component {
 public:
  Ref<TextInput> field;
  void OnStart() override;
};

// Sends what an operator types to the server as a command.
class CommandMessage : public Component {
 public:
  Ref<TextInput> _inputField;

  void OnClickInputButton();

  void OnStart() override;
  void OnFrame() override;

 private:
  bool sent_by_press_ = false;  // the press that ended the typing may be one on the button
};

// A line in a window that goes by itself.
class PassingMessage {
 public:
  static void Show(Label& label, const std::string& message);
};

class ClipboardExtension {
 public:
  static void CopyToClipboard(const std::string& str);
};
