#include "ui/server_notice_msg.h"

COMPONENT(ServerNoticeMSG, Component) {}
