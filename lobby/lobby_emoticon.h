#pragma once
#include "lobby/lobby_card.h"

class EmoticonAni;
struct EmoticonDataInfo;

// An emoticon of the deck editor, either in one of the six slots for battles or in the collection.
class LobbyEmoticon : public DeckItem {
 public:
  Ref<EmoticonAni> emoticonAni;
  bool IsUsedList = false;  // in a slot for battles
  Shared<EmoticonDataInfo> EmoticonData;
  Ref<SceneObject> AniPos;
  Ref<Picture> NewMark;

  void SetEmoticon(Shared<EmoticonDataInfo> emoticonData);
  void DrwaEmoticon();
  void RefreshNewMark();
  void RefreshEmoticon();
  void SetShop();

  void OnEnter(const engine::PointerEvent& event) override;
  void OnExit(const engine::PointerEvent& event) override;

 private:
  void OnDropped() override;
};
