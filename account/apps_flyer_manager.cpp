#include "account/apps_flyer_manager.h"

COMPONENT(AppsFlyerManager, Component) {}
