#pragma once
// Includes all widgets. The headers below also include those of buttons, toggles and sliders.
#include "engine/dropdown.h"
#include "engine/layout.h"
#include "engine/scroll_view.h"
#include "engine/text_input.h"
