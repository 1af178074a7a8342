#pragma once
#include "ui/page_ui.h"

class InviteFriendUI : public PageUI {
 public:
  void SetInviteFriend() {}
};
