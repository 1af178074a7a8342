#include "engine/text_input.h"

#include "engine/font.h"
#include "engine/unicode.h"
#include "engine/window.h"

COMPONENT(engine::TextInput, engine::Control) {
  description.Field("text", self.text_);
  FIELDS(label, limit, secret, multiline, calls, submits)
  OPTIONAL(placeholder)
}

namespace engine {

static size_t NextIndex(const std::string& text, size_t index) {
  if (index < text.size()) NextLetter(text, index);  // increases `index`
  return index;
}

// Returns the index of the previous character. Skips its UTF-8 continuation bytes.
static size_t PreviousIndex(const std::string& text, size_t index) {
  const auto is_continuation = [&](size_t i) { return (static_cast<unsigned char>(text[i]) & 0xC0) == 0x80; };
  if (index > 0) --index;
  while (index > 0 && is_continuation(index)) --index;
  return index;
}

static int LetterCount(std::string_view text) {
  int count = 0;
  for (size_t index = 0; index < text.size(); ++count) NextLetter(text, index);  // increases `index`
  return count;
}

// ---- the text ----

void TextInput::Set(const std::string& text) {
  if (text == text_) return;
  SetQuietly(text);
  NotifyChanged();
}

void TextInput::SetQuietly(const std::string& text) {
  text_ = text;
  caret_ = text_.size();
  ShowText();
}

void TextInput::NotifyChanged() {
  ShowText();
  Guarded([&] { calls.Call(object(), {.text = text_}); });
  Changed(text_);
}

void TextInput::OnCompose(const std::string& unfinished) {
  if (!interactable || secret) return;
  composed_ = unfinished;
  ShowText();
}

std::string TextInput::TextWithComposition() const {
  std::string text = text_;
  return text.insert(caret_, composed_);
}

void TextInput::FinishComposition() {
  const std::string unfinished = std::exchange(composed_, "");
  if (unfinished.empty()) return;
  ShowText();
  Type(unfinished);
  Window::ResetComposition(unfinished);
}

void TextInput::Type(std::string_view text) {
  if (!interactable) return;
  const std::string previous = text_;
  for (size_t index = 0; index < text.size();) {
    char32_t letter = NextLetter(text, index);
    if (letter < ' ' && !(multiline && letter == '\n')) continue;
    if (limit > 0 && LetterCount(text_) >= limit) break;
    if (validator) letter = validator(text_, caret_, letter);
    if (!letter) continue;
    const std::string inserted = FromUtf32({&letter, 1});
    text_.insert(caret_, inserted);
    caret_ += inserted.size();
  }
  if (text_ != previous) NotifyChanged();
}

void TextInput::Erase(size_t begin, size_t end) {
  if (begin == end) return;
  text_.erase(begin, end - begin);
  caret_ = begin;
  NotifyChanged();
}

void TextInput::OnKey(Key key) {
  if (!interactable) return;
  switch (key) {
    case Key::Backspace: Erase(PreviousIndex(text_, caret_), caret_); return;
    case Key::Delete: Erase(caret_, NextIndex(text_, caret_)); return;
    case Key::Left: caret_ = PreviousIndex(text_, caret_); break;
    case Key::Right: caret_ = NextIndex(text_, caret_); break;
    case Key::Home: caret_ = 0; break;
    case Key::End: caret_ = text_.size(); break;
    case Key::Escape: Input::Select(nullptr); return;
    case Key::Enter:
      if (multiline) {
        Type("\n");
        return;
      }
      FinishComposition();
      Guarded([&] { submits.Call(object(), {.text = text_}); });
      Submitted(text_);
      Input::Select(nullptr);
      return;
    default: return;
  }
  ShowCaret();
}

// ---- appearance ----

void TextInput::ShowText() {
  if (label) {
    label->rich = false;
    label->text = secret ? std::string(static_cast<size_t>(LetterCount(text_)), '*') : TextWithComposition();
  }
  if (placeholder) placeholder->SetObjectActive(text_.empty() && composed_.empty());
  if (caret_mark_) ShowCaret();
}

size_t TextInput::ToLabelIndex(size_t index) const {
  return secret ? static_cast<size_t>(LetterCount(std::string_view(text_).substr(0, index))) : index;
}

// Moves the caret's picture to its place in the text. If the field isn't `multiline`, also scrolls the text so that the
// caret stays visible.
void TextInput::ShowCaret() {
  if (!caret_mark_) return;
  const Rect area = label->object().rectangle()->rect();
  const bool is_empty = placeholder && placeholder->shown();
  const Vector2 position =
      is_empty ? placeholder->LetterPosition(0) : label->LetterPosition(ToLabelIndex(caret_) + composed_.size());
  caret_mark_->object().rectangle()->SetLocalPosition({position.x, position.y, 0});
  if (!multiline) MoveLabel(label_x_ - std::max(position.x - (area.x + area.width), 0.f));
}

void TextInput::MoveLabel(float x) {
  Vector3 position = label->object().position;
  position.x = x;
  label->object().position = position;
}

void TextInput::OnSelected(bool selected) {
  if (!selected) FinishComposition();
  const bool was_editing = std::exchange(is_editing_, selected && interactable);
  if (is_editing_ && label) {
    label_x_ = label->object().position->x;
    SceneObject& mark = AddPart(label->object(), "Caret", {0.5f, 0.5f}, {0.5f, 0.5f});
    mark.rectangle()->sizeDelta = Vector2{3, *label->fontSize * 1.1f};
    caret_mark_ = &AddPicture(mark, label->color);
    caret_mark_->touchable = false;
    blinking_ = StartRoutine(Blink());
    ShowCaret();
  } else if (caret_mark_) {
    if (blinking_) blinking_->Stop();
    caret_mark_->object().Destroy();
    MoveLabel(label_x_);
  }
  if (was_editing && !is_editing_) EditEnded(text_);
}

// Moves the caret to the place in the text that is nearest to the touched point.
void TextInput::OnClick(const PointerEvent& event) {
  if (!is_editing_ || !label) return;
  FinishComposition();
  const Ref canvas = object().GetInParent<Canvas>();
  const Vector2 touched = canvas ? canvas->ToLocal(label->object(), event.position) : Vector2();
  float nearest = std::numeric_limits<float>::max();
  for (size_t index = 0;; index = NextIndex(text_, index)) {
    const Vector2 offset = label->LetterPosition(ToLabelIndex(index)) - touched;
    // The vertical distance counts more, so that the caret stays in the line that was touched.
    const float distance = std::abs(offset.x) + std::abs(offset.y) * 100;
    if (distance < nearest) {
      nearest = distance;
      caret_ = index;
    }
    if (index == text_.size()) break;
  }
  ShowCaret();
}

Routine TextInput::Blink() {
  while (true) {
    co_await RealSeconds{0.5f};
    caret_mark_->color = Color{0, 0, 0, 0};
    co_await RealSeconds{0.5f};
    caret_mark_->color = label->color;
  }
}

void TextInput::ApplyDefaultLook(const std::string& field_name) {
  AddPicture(object(), {0.1f, 0.12f, 0.16f, 1});
  object().Add<Clip>();
  const auto arrange = [](Label& label) {
    label.object().position = Vector3();
    label.object().rectangle()->FillParent();
    label.object().rectangle()->sizeDelta = Vector2{-24, 0};
    label.align = Align::Left;
    label.wrap = false;
  };
  placeholder = &AddLabel(AddPart(object(), "Placeholder"), field_name);
  placeholder->color = Color{1, 1, 1, 0.4f};
  arrange(*placeholder);
  arrange(*label);
  ShowText();
}

}  // namespace engine
