#include "engine/text_input.h"

#include "engine/font.h"
#include "engine/letters.h"

COMPONENT(engine::TextInput, engine::Control) {
  description.Field("text", self.text_);
  FIELDS(label, limit, secret, multiline, calls, submits)
  OPTIONAL(placeholder)
}

namespace engine {

static size_t After(const std::string& text, size_t at) {
  if (at < text.size()) NextLetter(text, at);
  return at;
}

static size_t Before(const std::string& text, size_t at) {
  while (at > 0 && (static_cast<unsigned char>(text[--at]) & 0xC0) == 0x80) {
  }
  return at;
}

static int LetterCount(std::string_view text) {
  int count = 0;
  for (size_t at = 0; at < text.size(); ++count) NextLetter(text, at);
  return count;
}

// ---- the text ----

void TextInput::Set(const std::string& text) {
  if (text == text_) return;
  SetQuietly(text);
  Tell();
}

void TextInput::SetQuietly(const std::string& text) {
  text_ = text;
  caret_ = text_.size();
  Show();
}

void TextInput::Tell() {
  Show();
  Guarded([&] { calls.Call(object(), {.text = text_}); });
  Changed(text_);
}

void TextInput::OnCompose(const std::string& unfinished) {
  if (!interactable || secret) return;
  composed_ = unfinished;
  Show();
}

void TextInput::Type(std::string_view text) {
  if (!interactable) return;
  const std::string before = text_;
  for (size_t at = 0; at < text.size();) {
    char32_t letter = NextLetter(text, at);
    if (letter < ' ' && !(multiline && letter == '\n')) continue;
    if (limit > 0 && LetterCount(text_) >= limit) break;
    if (validator) letter = validator(text_, caret_, letter);
    if (!letter) continue;
    const std::string taken = FromLetters({&letter, 1});
    text_.insert(caret_, taken);
    caret_ += taken.size();
  }
  if (text_ != before) Tell();
}

void TextInput::Erase(size_t from, size_t to) {
  if (from == to) return;
  text_.erase(from, to - from);
  caret_ = from;
  Tell();
}

void TextInput::OnKey(Key key) {
  if (!interactable) return;
  switch (key) {
    case Key::Backspace: return Erase(Before(text_, caret_), caret_);
    case Key::Delete: return Erase(caret_, After(text_, caret_));
    case Key::Left: caret_ = Before(text_, caret_); break;
    case Key::Right: caret_ = After(text_, caret_); break;
    case Key::Home: caret_ = 0; break;
    case Key::End: caret_ = text_.size(); break;
    case Key::Escape: return Input::Select(nullptr);
    case Key::Enter:
      if (multiline) return Type("\n");
      Guarded([&] { submits.Call(object(), {.text = text_}); });
      Submitted(text_);
      return Input::Select(nullptr);
    default: return;
  }
  ShowCaret();
}

// ---- how it looks ----

void TextInput::Show() {
  if (label) {
    std::string shown = text_;
    if (secret)
      shown.assign(static_cast<size_t>(LetterCount(text_)), '*');
    else
      shown.insert(caret_, composed_);
    label->rich = false;
    label->text = shown;
  }
  if (placeholder) placeholder->SetShown(text_.empty() && composed_.empty());
  if (caret_mark_) ShowCaret();
}

size_t TextInput::Shown(size_t at) const {
  return secret ? static_cast<size_t>(LetterCount(std::string_view(text_).substr(0, at))) : at;
}

// The caret stands before the placeholder while that is shown. The label scrolls when the caret would leave its area.
void TextInput::ShowCaret() {
  if (!caret_mark_) return;
  const Rect area = label->object().rectangle()->rect();
  const bool empty = placeholder && placeholder->shown();
  const Vector2 place = empty ? placeholder->Place(0) : label->Place(Shown(caret_) + composed_.size());
  caret_mark_->object().rectangle()->SetLocalPosition({place.x, place.y, 0});
  if (!multiline) MoveLabel(home_ - std::max(place.x - (area.x + area.width), 0.f));
}

void TextInput::MoveLabel(float x) {
  Vector3 place = label->object().position;
  place.x = x;
  label->object().position = place;
}

void TextInput::OnSelected(bool selected) {
  const bool was_edited = std::exchange(edited_, selected && interactable);
  if (edited_ && label) {
    home_ = label->object().position->x;
    SceneObject& mark = AddPart(label->object(), "Caret", {0.5f, 0.5f}, {0.5f, 0.5f});
    mark.rectangle()->sizeDelta = Vector2{3, *label->fontSize * 1.1f};
    caret_mark_ = &Paint(mark, label->color);
    caret_mark_->touchable = false;
    blinking_ = StartRoutine(Blink());
    ShowCaret();
  } else if (caret_mark_) {
    if (blinking_) blinking_->Stop();
    caret_mark_->object().Destroy();
    MoveLabel(home_);
  }
  if (!std::exchange(composed_, "").empty()) Show();
  if (was_edited && !edited_) EndEdit(text_);
}

// Moves the caret to the place between two letters that is nearest to the touch.
void TextInput::OnClick(const PointerEvent& event) {
  if (!edited_ || !label) return;
  const Ref canvas = object().GetInParent<Canvas>();
  const Vector2 touched = canvas ? canvas->ToLocal(label->object(), event.position) : Vector2();
  float nearest = std::numeric_limits<float>::max();
  for (size_t at = 0;; at = After(text_, at)) {
    const Vector2 away = label->Place(Shown(at)) - touched;
    const float distance = std::abs(away.x) + std::abs(away.y) * 100;  // first the line, then the letter
    if (distance < nearest) {
      nearest = distance;
      caret_ = at;
    }
    if (at == text_.size()) break;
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

void TextInput::OnMade(const std::string& field) {
  Paint(object(), {0.1f, 0.12f, 0.16f, 1});
  object().Add<Clip>();
  const auto arrange = [](Label& one) {
    one.object().position = Vector3();
    one.object().rectangle()->Fill();
    one.object().rectangle()->sizeDelta = Vector2{-24, 0};
    one.align = Align::Left;
    one.wrap = false;
  };
  placeholder = &Write(AddPart(object(), "Placeholder"), field);
  placeholder->color = Color{1, 1, 1, 0.4f};
  arrange(*placeholder);
  arrange(*label);
  Show();
}

}  // namespace engine
