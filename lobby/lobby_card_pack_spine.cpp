#include "lobby/lobby_card_pack_spine.h"

#include "tables/item_tables.h"

COMPONENT(LobbyCardPackSpine, Component) {
  FIELDS(CardPackWaitAnimationName, CardPackOpenAnimationName, CardPackOpenCompleteAnimationName)
}
COMPONENT(LobbyCardPackIcon, Component) {}

void LobbyCardPackSpine::OnStart() {
  skeleton = object().Get<Skeleton>();
  RefreshSkin(CardPackItemID);
  RefreshAnimation(CardPackState);
}

void LobbyCardPackSpine::SetCardPackInfo(int id, LobbyCardPackState state) {
  if (std::exchange(CardPackItemID, id) != id) RefreshSkin(id);
  if (std::exchange(CardPackState, state) != state) RefreshAnimation(state);
}

void LobbyCardPackSpine::RefreshSkin(int id) {
  if (!skeleton) return;
  skeleton->SetSkin(TBL::LobbyPackSkin(id));
  skeleton->SetToSetupPose();
}

void LobbyCardPackSpine::RefreshAnimation(LobbyCardPackState state) {
  if (!skeleton) return;
  switch (state) {
    case LobbyCardPackState::None:
    case LobbyCardPackState::Wait: skeleton->SetAnimation(CardPackWaitAnimationName, /*loop=*/true); break;
    case LobbyCardPackState::Open: skeleton->SetAnimation(CardPackOpenAnimationName, /*loop=*/true); break;
    case LobbyCardPackState::OpenComplete:
      skeleton->SetAnimation(CardPackOpenCompleteAnimationName, /*loop=*/true);
      break;
  }
}
