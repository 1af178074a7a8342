#pragma once
#include "engine/engine.h"
#include "engine/skeleton.h"

// The animated picture of the pack in a LobbyCardPackSlot.
class LobbyCardPackSpine : public Component {
 public:
  enum class LobbyCardPackState { None, Wait, Open, OpenComplete };

  std::string CardPackWaitAnimationName, CardPackOpenAnimationName, CardPackOpenCompleteAnimationName;
  Ref<Skeleton> skeleton;
  int CardPackItemID = 0;  // 0 for none
  LobbyCardPackState CardPackState{};

  void SetCardPackInfo(int ID, LobbyCardPackState State);

  void OnStart() override;

 private:
  void RefreshSkin(int ID);
  void RefreshAnimation(LobbyCardPackState State);
};

// Does nothing, but templates may contain it, to mark the picture of a card pack.
class LobbyCardPackIcon : public Component {};
