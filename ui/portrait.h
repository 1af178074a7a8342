#pragma once
#include "engine/graphics.h"

// Shows a card as a player's portrait. If `card` is unknown, or 0 because the player hasn't chosen one, shows the
// default card.
void ShowPortrait(int card, Picture& background, Picture& face);
// Also shows the frame for the player's class. If the class is unknown, the frame stays unchanged.
void ShowPortrait(int card, int player_class, Picture& background, Picture& face, Picture& frame);

enum class AvatarPictureKind {
  Card,    // in the list of past battles
  Battle,  // on the opening and result screens of a battle
  Panel,   // on the players' panels during a battle
};
// Shows the avatar's picture of this kind. Returns false if the avatar is unknown, or if `kind` is Battle or Panel and
// the avatar has no battle picture.
bool ShowAvatar(Picture& picture, int avatar, AvatarPictureKind kind);
