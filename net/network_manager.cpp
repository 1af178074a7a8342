#include "net/network_manager.h"

COMPONENT(NetworkVeltrane::NetworkManager, Component) {}
