#pragma once
#include "core/singleton_mono.h"

// The client's copy of the account.
class UserInfoManager : public CSingletonMono<UserInfoManager> {
 public:

};
