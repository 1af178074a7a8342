#pragma once
// A text field.
#include "engine/control.h"

namespace engine {

// Set notifies `calls` and Changed, as typing does; SetQuietly doesn't.
class TextInput : public Control {
 public:
  Ref<Label> label;        // shows the text, or dots for a secret one
  Ref<Label> placeholder;  // shown while there is no text
  int limit = 0;           // most characters; 0: no limit
  bool secret = false, multiline = false;
  Operation calls;    // called with the text at each change
  Operation submits;  // called with the text when the player presses Enter
  // Called for each typed character, with the text so far and the byte at which the character will be inserted. Returns
  // the character to insert, or 0 to refuse it.
  std::function<char32_t(const std::string& text, size_t at, char32_t typed)> validator;
  Event<std::string> Changed, Submitted;
  Event<std::string> EndEdit;  // called when the player leaves the field, submitted or not

  const std::string& text() const { return text_; }
  void Set(const std::string& text);
  void SetQuietly(const std::string& text);
  void Type(std::string_view text);  // as if it came from the keyboard

  void OnClick(const PointerEvent& event) override;
  void OnSelected(bool selected) override;
  void OnKey(Key key) override;
  void OnText(const std::string& typed) override { Type(typed); }
  void OnCompose(const std::string& unfinished) override;
  bool TakesText() const override { return interactable; }
  void OnShown() override { Show(); }
  void ApplyDefaultLook(const std::string& field) override;

 private:
  friend void Describe<TextInput>(TextInput&, Description&);
  void Show();
  void ShowCaret();
  void MoveLabel(float x);
  void NotifyChanged();
  void Erase(size_t from, size_t to);
  size_t LabelIndex(size_t at) const;  // converts a byte of the text to the byte of the label
  Routine Blink();

  std::string text_;
  std::string composed_;  // unfinished letters, which are shown at the caret but not part of the text yet
  size_t caret_ = 0;      // as a byte of the text
  bool edited_ = false;
  float label_x_ = 0;  // the label's x position when it is not scrolled
  Ref<Picture> caret_mark_;
  Ref<Running> blinking_;
};

}  // namespace engine

using engine::TextInput;
