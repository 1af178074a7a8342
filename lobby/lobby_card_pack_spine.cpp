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

void LobbyCardPackSpine::SetCardPackInfo(int ID, LobbyCardPackState State) {
  if (std::exchange(CardPackItemID, ID) != ID) RefreshSkin(ID);
  if (std::exchange(CardPackState, State) != State) RefreshAnimation(State);
}

void LobbyCardPackSpine::RefreshSkin(int ID) {
  if (!skeleton) return;
  skeleton->SetSkin(TBL::LobbyPackSkin(ID));
  skeleton->SetToSetupPose();
}

void LobbyCardPackSpine::RefreshAnimation(LobbyCardPackState State) {
  if (!skeleton) return;
  switch (State) {
    case LobbyCardPackState::None:
    case LobbyCardPackState::Wait: skeleton->SetAnimation(CardPackWaitAnimationName, /*loop=*/true); break;
    case LobbyCardPackState::Open: skeleton->SetAnimation(CardPackOpenAnimationName, /*loop=*/true); break;
    case LobbyCardPackState::OpenComplete:
      skeleton->SetAnimation(CardPackOpenCompleteAnimationName, /*loop=*/true);
      break;
  }
}
