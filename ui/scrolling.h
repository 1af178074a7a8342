#pragma once
#include "engine/engine.h"
#include "engine/scroll_view.h"

// The vertical scroll position that centers a part of the content in the view, as far as the ends of the content allow.
float CenteredScrollPosition(const ScrollView& scroll, const SceneObject& part);
// Scrolls vertically, just far enough to show the whole part.
void ScrollIntoView(ScrollView& scroll, const SceneObject& part);
