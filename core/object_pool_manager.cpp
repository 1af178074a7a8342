#include "core/object_pool_manager.h"

COMPONENT(ObjectPoolManager, Component) {}
