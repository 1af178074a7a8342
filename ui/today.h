#pragma once

// Implemented by parts of screens that show things which are renewed each day, such as quests, tickets for battles, and
// adverts that can be watched for a reward.
struct ShowsToday {
  virtual void RefreshToday() = 0;

 protected:
  ~ShowsToday() = default;
};

// Refreshes all visible parts of screens that implement ShowsToday. Call this when the account contains the new values.
// Screens that open later show these values anyway.
void RefreshDailyContent();
