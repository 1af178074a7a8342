#pragma once
#include "engine/engine.h"
#include "engine/text_input.h"

// Restricts a text field to A-Z and digits, and capitalizes small letters; for coupon codes.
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
  bool sent_by_press_ = false;  // the current press ended the input, which sent the command already
};

// A message in a label, which disappears after two seconds.
class PassingMessage {
 public:
  static void Show(Label& label, const std::string& message);
};

class ClipboardExtension {
 public:
  static void CopyToClipboard(const std::string& str);
};
