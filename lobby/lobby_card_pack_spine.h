#pragma once
#include "engine/engine.h"
#include "engine/skeleton.h"

// The animated picture of the pack in a LobbyCardPackSlot.
class LobbyCardPackSpine : public Component {
 public:
  enum class LobbyCardPackState {
    None,
    Wait,         // the pack waits to be unlocked
    Open,         // the pack is being unlocked
    OpenComplete  // the pack is unlocked
  };

  std::string CardPackWaitAnimationName, CardPackOpenAnimationName, CardPackOpenCompleteAnimationName;
  Ref<Skeleton> skeleton;
  int CardPackItemID = 0;  // 0 for none
  LobbyCardPackState CardPackState{};

  void SetCardPackInfo(int id, LobbyCardPackState state);

  void OnStart() override;

 private:
  void RefreshSkin(int id);
  void RefreshAnimation(LobbyCardPackState state);
};

// Does nothing. Not used at present: no JSON template contains this component.
class LobbyCardPackIcon : public Component {};
