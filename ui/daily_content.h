#pragma once

// Implemented by components that show things which are renewed each day, such as quests and battle tickets.
struct ShowsDailyContent {
  virtual void RefreshDailyContent() = 0;

 protected:
  ~ShowsDailyContent() = default;
};

// Refreshes all visible components that implement ShowsDailyContent. Call this after the account has received the new
// daily values.
void RefreshDailyContent();
