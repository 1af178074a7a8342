#pragma once
#include "core/singleton_mono.h"
#include "tables/mode_tables.h"

enum class EventModeType { None = 0, AIEventMode = 100, DeathMatchMode = 200, RandomDeckMode = 300, MirrorMode = 400 };

// An event mode of the account.
struct EventModeGameInfo {
  int EventMode_ID = 0;  // EVENTMODEDATA
  EventModeType EventMode_Type{};
  Shared<const TBL::EVENTMODEDATA> EventModeDataTB;
};

namespace NetworkVeltrane {
struct EventModePack;
}

// The event modes that are open.
class EventModeManager : public CSingletonMono<EventModeManager> {
 public:
  void Initialize() {}
  void AddEventModeInfo(const NetworkVeltrane::EventModePack&) {}
  void SortEventModeInfo() {}
};
