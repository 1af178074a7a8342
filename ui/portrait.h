#pragma once
#include "engine/graphics.h"

// Shows a player's portrait: a card on the background of its rating, optionally in the frame of a class. Pictures for
// an unknown card or class stay unchanged.
void ShowPortrait(int card, Picture& background, Picture& face);
void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame);

// Shows an avatar on its card, on a battle's opening and result screens, or on the panels during a battle. Returns
// false if the avatar is unknown or, except on its card, if it has no battle picture.
enum class AvatarLook { Card, Battle, Panel };
bool ShowAvatar(Picture& picture, int avatar, AvatarLook look);
