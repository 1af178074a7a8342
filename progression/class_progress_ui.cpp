#include "progression/class_progress_ui.h"

COMPONENT(ClassProgressUI, PageUI) {}
