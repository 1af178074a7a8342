#pragma once
#include "engine/graphics.h"

// Shows a player's portrait: a card on the background of its rating, optionally in the frame of a class. If the card or
// the class is unknown, its pictures stay unchanged.
void ShowPortrait(int card, Picture& background, Picture& face);
void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame);

// An avatar has different pictures for its card, for the opening and result screens of a battle, and for the players'
// panels during a battle.
enum class AvatarPictureKind { Card, Battle, Panel };
// Returns false if the avatar is unknown. Also returns false for Battle and Panel if the avatar has no battle picture.
bool ShowAvatar(Picture& picture, int avatar, AvatarPictureKind look);
