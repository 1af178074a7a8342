#pragma once
#include <map>

#include "engine/engine.h"
#include "engine/widgets.h"

class LobbyCard;

// The deck editor.
class LobbyDeckInfo : public Component {
 public:
  std::map<int, Ref<LobbyCard>> LobbyCardDic;
  Ref<SceneObject> SelectObj;  // what can be done with the picked card
  Ref<Button> MasteryBtn;

  void UpdateLobbyCard() {}
  void UpdateLobbyEmoticon() {}
  void UpdateLobbyAvatar() {}
  void UpdateToggle() {}
  void ResetReleaseCard() {}  // puts back what was picked
  void ResetRelaseEmoticon() {}
  void SetScrollRefresh() {}
  void SetMasteryIcon() {}
};
