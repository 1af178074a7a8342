#pragma once
// Includes all widgets. Buttons, toggles and sliders need no line here, since the headers below include them.
#include "engine/dropdown.h"
#include "engine/layout.h"
#include "engine/scroll_view.h"
#include "engine/text_input.h"
