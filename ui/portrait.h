#pragma once
#include "engine/graphics.h"

// How players see each other: a card on the colour of its rating, maybe in the frame of a class. What is not known
// stays as it is.
void ShowPortrait(int card, Picture& background, Picture& face);
void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame);

// An avatar on its card, in what is told of a battle, or on the battle's panels. False for one without that picture.
enum class AvatarLook { Card, Battle, Panel };
bool ShowAvatar(Picture& picture, int avatar, AvatarLook look);
