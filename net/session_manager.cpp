#include "net/session_manager.h"

COMPONENT(NetworkVeltrane::SessionManager, Component) {}
