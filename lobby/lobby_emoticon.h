#pragma once
#include "lobby/lobby_card.h"

class EmoticonAni;
struct EmoticonDataInfo;

// An emoticon of the deck editor: one of the six in use, or one of the collection.
class LobbyEmoticon : public DeckItem {
 public:
  Ref<EmoticonAni> emoticonAni;
  bool IsUsedList = false;  // one of the six in use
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
