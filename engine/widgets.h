#pragma once
// Includes all widgets.
#include "engine/dropdown.h"
#include "engine/layout.h"
#include "engine/scroll_view.h"
#include "engine/text_input.h"
