#pragma once
// A line or more of text that the player types.
#include "engine/control.h"

namespace engine {

// Changing the text in code notifies as typing does; the quiet form does not.
class TextInput : public Control {
 public:
  Ref<Label> label;        // shows the text, or dots for a secret one
  Ref<Label> placeholder;  // shown while there is no text
  int limit = 0;           // of characters; 0: none
  bool secret = false, multiline = false;
  Operation calls;    // with the text, at each change
  Operation submits;  // with the text
  // Asked for each typed character, with the text so far and the byte at which it would stand: gives the character to
  // take, or 0 to refuse it.
  std::function<char32_t(const std::string& text, size_t at, char32_t typed)> validator;
  Event<std::string> Changed, Submitted;
  Event<std::string> EndEdit;  // the player leaves it, whether it was submitted or not

  const std::string& text() const { return text_; }
  void Set(const std::string& text);
  void SetQuietly(const std::string& text);
  void Type(std::string_view text);  // as from a keyboard

  void OnClick(const PointerEvent& event) override;
  void OnSelected(bool selected) override;
  void OnKey(Key key) override;
  void OnText(const std::string& typed) override { Type(typed); }
  void OnCompose(const std::string& unfinished) override;
  bool TakesText() const override { return interactable; }
  void OnShown() override { Show(); }
  void OnMade(const std::string& field) override;

 private:
  friend void Describe<TextInput>(TextInput&, Description&);
  void Show();
  void ShowCaret();
  void MoveLabel(float x);
  void Tell();
  void Erase(size_t from, size_t to);
  size_t Shown(size_t at) const;  // the byte of the label at which that of the text stands
  Routine Blink();

  std::string text_;
  std::string composed_;  // shown at the caret, and no part of the text yet
  size_t caret_ = 0;      // a byte of the text
  bool edited_ = false;
  float home_ = 0;  // where the label stands when it is not moved aside
  Ref<Picture> caret_mark_;
  Ref<Running> blinking_;
};

}  // namespace engine

using engine::TextInput;
