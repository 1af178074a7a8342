#include "lobby/lobby_swipe.h"

#include "lobby/panel_holder.h"

COMPONENT(LobbySwipe, Component) { FIELDS(holder) }

void LobbySwipe::OnBeginDrag(const engine::PointerEvent& event) { holder->OnBeginDrag(event); }
void LobbySwipe::OnDrag(const engine::PointerEvent& event) { holder->OnDrag(event); }
void LobbySwipe::OnEndDrag(const engine::PointerEvent& event) { holder->OnEndDrag(event); }
