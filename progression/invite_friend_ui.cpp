#include "progression/invite_friend_ui.h"

COMPONENT(InviteFriendUI, PageUI) {}
