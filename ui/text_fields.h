#pragma once
#include "engine/engine.h"
#include "engine/text_input.h"

// Makes a text field accept only digits and the letters A to Z, and capitalizes the letters. For coupon codes.
class InputFieldControl : public Component {
 public:
  Ref<TextInput> field;
  void OnStart() override;
};

// Lets an operator type commands, and sends them to the server.
class CommandMessage : public Component {
 public:
  Ref<TextInput> _inputField;

  void OnClickInputButton();

  void OnStart() override;
  void OnFrame() override;

 private:
  // True if the current touch has already sent the command. A touch outside the text field ends the typing and sends
  // the command. If this touch is on the send button, OnClickInputButton must not send the command again.
  bool sent_during_touch_ = false;
};

// Shows a message in a label for two seconds.
class TemporaryMessage {
 public:
  static void Show(Label& label, const std::string& message);
};

class ClipboardExtension {
 public:
  static void CopyToClipboard(const std::string& str);
};
