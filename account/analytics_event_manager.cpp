#include "account/analytics_event_manager.h"

COMPONENT(AnalyticsEventManager, Component) {}
