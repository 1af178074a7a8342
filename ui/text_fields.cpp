#include "ui/text_fields.h"

#include "account/account_requests.h"
#include "core/coroutine_ex.h"
#include "engine/device.h"

COMPONENT(InputFieldControl, Component) { OPTIONAL(field) }
COMPONENT(CommandMessage, Component) {
  OPTIONAL(_inputField)
  CALLS(OnClickInputButton)
}

void InputFieldControl::OnStart() {
  if (!field) return;
  field->validator = [](const std::string&, size_t, char32_t typed) -> char32_t {
    if (typed >= 'a' && typed <= 'z') return typed - 'a' + 'A';
    return (typed >= 'A' && typed <= 'Z') || (typed >= '0' && typed <= '9') ? typed : 0;
  };
}

static void Send(const std::string& command) { NetworkVeltrane::ReqSendCommand(command); }

void CommandMessage::OnStart() {
  if (!_inputField) return;
  _inputField->EditEnded.Add({this, [this](std::string command) {
    Send(command);
    sent_during_touch_ = engine::Input::IsDown();
  }});
}

void CommandMessage::OnFrame() {
  if (!engine::Input::IsDown()) sent_during_touch_ = false;
}

void CommandMessage::OnClickInputButton() {
  if (_inputField && !sent_during_touch_) Send(_inputField->text());
}

void TemporaryMessage::Show(Label& label, const std::string& message) {
  static constexpr float ShownTime = 2;  // seconds
  label.text = message;
  label.StopRoutines();  // stops the timer of the previous message, which would clear this message too early
  CoroutineEx::StartWaitThenCallback(label, ShownTime, {&label, [&label] { label.text = ""; }});
}

void ClipboardExtension::CopyToClipboard(const std::string& str) { engine::Device::SetClipboard(str); }
