#pragma once

// Implemented by parts of screens that show things which are renewed each day, such as quests, tickets for battles, and
// adverts that can be watched for a reward.
struct ShowsDailyContent {
  virtual void RefreshDailyContent() = 0;

 protected:
  ~ShowsDailyContent() = default;
};

// Refreshes all visible parts of screens that implement ShowsDailyContent. Call this after the account has received
// the new daily values.
void RefreshDailyContent();
