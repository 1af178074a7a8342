#pragma once

// Implemented by parts of screens that show what is renewed each day: quests, tries, adverts.
struct ShowsToday {
  virtual void RefreshToday() = 0;

 protected:
  ~ShowsToday() = default;
};

// Refreshes everything visible that implements ShowsToday. Call this after the account has the new values; screens that
// open later read them by themselves.
void RefreshDailyContent();
