#pragma once
#include "lobby/lobby_card.h"

class EmoticonAni;
struct EmoticonDataInfo;

// An emoticon of the deck editor, either in the collection or in one of the six slots with the emoticons for battles.
class LobbyEmoticon : public DeckItem {
 public:
  Ref<EmoticonAni> emoticonAni;
  bool IsUsedList = false;  // true in one of the six slots, false in the collection
  Shared<EmoticonDataInfo> EmoticonData;
  Ref<SceneObject> AniPos;  // parent of emoticonAni
  Ref<Picture> NewMark;

  void SetEmoticon(Shared<EmoticonDataInfo> emoticon);
  void DrwaEmoticon();  // shows whether the emoticon is new, and whether the player uses it in battles
  void RefreshNewMark();
  void RefreshEmoticon();
  void SetShop();  // makes the emoticon smaller, for the shop; not used at present

  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;

 private:
  void OnDropped() override;
};
