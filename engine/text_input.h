#pragma once
#include "engine/control.h"

namespace engine {

// A field for typing text.
class TextInput : public Control {
 public:
  Ref<Label> label;        // shows the text
  Ref<Label> placeholder;  // shown while there is no text
  int limit = 0;           // the maximal number of characters; 0: no limit
  bool secret = false;     // true: shows an asterisk for each character
  bool multiline = false;  // true: Enter begins a new line instead of submitting the text
  // Functions that are named in the field's JSON template:
  Operation calls;    // called with the text after each change
  Operation submits;  // called with the text when the player submits it with Enter
  // Called for each typed character, with the text so far and the byte index at which the character will be inserted.
  // Returns the character to insert, or 0 to refuse it.
  std::function<char32_t(const std::string& text, size_t index, char32_t typed)> validator;
  Event<std::string> Changed, Submitted;  // raised after `calls` or `submits` was called
  Event<std::string> EditEnded;  // called when the player leaves the field, whether the text was submitted or not

  const std::string& text() const { return text_; }
  std::string TextWithComposition() const;   // includes unfinished letters, such as an incomplete Hangul syllable
  void Set(const std::string& text);         // notifies `calls` and Changed, as typing does
  void SetQuietly(const std::string& text);  // notifies nobody
  void Type(std::string_view text);          // inserts the text as if the player had typed it

  void OnClick(const PointerEvent& event) override;
  void OnSelected(bool selected) override;
  void OnKey(Key key) override;
  void OnText(const std::string& typed) override { Type(typed); }
  void OnCompose(const std::string& unfinished) override;
  bool TakesText() const override { return interactable; }
  void OnShown() override { ShowText(); }
  void ApplyDefaultLook(const std::string& field_name) override;

 private:
  friend void Describe<TextInput>(TextInput&, Description&);
  void ShowText();
  void FinishComposition();  // inserts the unfinished letters as they are
  void ShowCaret();
  void MoveLabel(float x);
  void NotifyChanged();
  void Erase(size_t begin, size_t end);
  // Converts a byte index in text_ to a byte index in the label, which shows asterisks if `secret` is true.
  size_t ToLabelIndex(size_t index) const;
  Routine Blink();

  std::string text_;
  std::string composed_;  // unfinished letters, which are shown at the caret but not part of the text yet
  size_t caret_ = 0;      // byte index in text_
  bool is_editing_ = false;
  float label_x_ = 0;  // the label's x position while the text is not scrolled
  Ref<Picture> caret_mark_;
  Ref<RunningRoutine> blinking_;
};

}  // namespace engine

using engine::TextInput;
