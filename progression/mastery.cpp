#include "progression/mastery.h"

COMPONENT(Mastery, PageUI) {}
