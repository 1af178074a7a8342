#include "ui/ticker.h"

#include "core/coroutine_ex.h"

COMPONENT(Ticker, UIPopupBase) { FIELDS(text) }

void Ticker::SetText(const std::string& str) {
  object().rotation = Vector3();
  text->text = str;
  SetObjectActive(true);
  object().position = Vector3();
}

void Ticker::OnShown() {
  constexpr float ShownTime = 2;  // seconds
  CoroutineEx::StartWaitThenCallback(*this, ShownTime, {this, [this] { Disable(); }});
}
