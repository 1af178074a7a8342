#pragma once
// Includes all widgets. Buttons, toggles and sliders are included by the headers below.
#include "engine/dropdown.h"
#include "engine/layout.h"
#include "engine/scroll_view.h"
#include "engine/text_input.h"
