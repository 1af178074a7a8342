#include "account/user_info_manager.h"

COMPONENT(UserInfoManager, Component) {}
