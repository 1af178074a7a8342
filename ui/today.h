#pragma once

// Part of a screen that shows some of what each day brings: quests, tries, adverts.
struct ShowsToday {
  virtual void RefreshToday() = 0;

 protected:
  ~ShowsToday() = default;
};

// Tells whatever stands open, once the account has what is new. Whatever opens later looks by itself.
void TellTodayChanged();
