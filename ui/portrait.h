#pragma once
#include "engine/graphics.h"

// Shows a player's portrait: the picture of a card on the background for the card's rating, and in the second function
// also the frame for the player's class. In place of an unknown card, such as 0 for players who have not chosen one,
// shows the default card. If the class is unknown, the frame stays unchanged.
void ShowPortrait(int card, Picture& background, Picture& face);
void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame);

enum class AvatarPictureKind {
  Card,    // on the avatar's card
  Battle,  // on the opening and result screens of a battle
  Panel,   // on the players' panels during a battle
};
// Returns false if the avatar is unknown. Also returns false for Battle and Panel if the avatar has no battle picture.
bool ShowAvatar(Picture& picture, int avatar, AvatarPictureKind kind);
