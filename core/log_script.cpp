#include "core/log_script.h"

#include "core/date_time.h"
#include "engine/format.h"

COMPONENT(LogScript, Component) {
  FIELDS(scrollLog, logView)
  CALLS(ShowHideLog, ClearLog, AddEnter)
}

void LogScript::OnStart() {
  logText = logView->Get<Label>();
  isShowing = scrollLog->active();
}

void LogScript::Log(const std::string& tag, const std::string& message) {
  if (!logText) return;
  const std::string tagged = tag.empty() ? message : engine::Format("[{0}]: {1}", tag, message);
  logText->text = engine::Format("{0}\n[{1}]::{2}", *logText->text, DateTime::Now().ToString("hh:mm:ss"), tagged);
}

void LogScript::ShowHideLog() {
  isShowing = !isShowing;
  scrollLog->SetActive(isShowing);
}

void LogScript::ClearLog() { logText->text = std::string(); }

void LogScript::AddEnter() {
  logText->text = *logText->text + "\n";
  if (const Ref scroll = scrollLog->GetInChildren<ScrollView>()) scroll->SetPosition({scroll->position().x, 0});
}
