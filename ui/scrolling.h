#pragma once
#include "engine/engine.h"
#include "engine/scroll_view.h"

// The vertical position at which a part of the content stands in the middle of the view, as far as the ends allow.
float Centered(const ScrollView& scroll, const SceneObject& part);
// As far as is needed to see all of the part.
void ScrollIntoView(ScrollView& scroll, const SceneObject& part);
