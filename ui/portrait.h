#pragma once
#include "engine/graphics.h"

// How players see each other: a card on the colour of its rating, maybe in the frame of a class. What is not known
// stays as it is.
void ShowPortrait(int card, Picture& background, Picture& face);
void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame);
