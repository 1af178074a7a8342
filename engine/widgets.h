#pragma once
// All that screens are made of.
#include "engine/dropdown.h"
#include "engine/layout.h"
#include "engine/scroll_view.h"
#include "engine/text_input.h"
