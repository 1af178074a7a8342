#include "account/mobile_ads_manager.h"

COMPONENT(MobileAdsManager, Component) {}
