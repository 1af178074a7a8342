#include "lobby/lobby_emoticon.h"

#include "core/prefab_const_data.h"
#include "lobby/emoticon_ani.h"
#include "lobby/lobby_deck_info.h"
#include "tables/avatar_tables.h"
#include "ui/ui_manager.h"

COMPONENT(LobbyEmoticon, DeckItem) {
  FIELDS(AniPos)
  OPTIONAL(NewMark)
}

static LobbyDeckInfo& DeckEditor() { return *UI().lobbyDeckInfo; }

void LobbyEmoticon::SetEmoticon(Shared<EmoticonDataInfo> emoticon) {
  if (!emoticon || emoticon->EmoticonID == 0) return;
  const auto row = TBL::EMOTICONDATA_TABLE::FindById(emoticon->EmoticonID);
  if (!row) return;
  if (EmoticonData != emoticon) {
    EmoticonData = emoticon;
    if (emoticonAni) emoticonAni->object().Destroy();
    const Ref<SceneObject> object = PrefabConstData::Make(row->PrefabPath, *AniPos);
    emoticonAni = object ? object->GetInChildren<EmoticonAni>() : nullptr;
    if (emoticonAni) {
      emoticonAni->CurEmoticonPlayType = EmoticonPlayType::Lobby;
      emoticonAni->info = emoticon;
    }
  }
  RefreshEmoticon();
}

void LobbyEmoticon::DrwaEmoticon() {
  if (emoticonAni) emoticonAni->SetRegistryWait(EmoticonData->IsHaved && EmoticonData->IsUsed && !IsUsedList);
  RefreshNewMark();
}

void LobbyEmoticon::RefreshNewMark() {
  if (NewMark) NewMark->SetObjectActive(EmoticonData->IsNew);
}

void LobbyEmoticon::RefreshEmoticon() {
  if (emoticonAni) emoticonAni->Refresh();
  DrwaEmoticon();
}

void LobbyEmoticon::SetShop() { object().scale = Vector3{0.8f, 0.8f, 0.8f}; }

void LobbyEmoticon::OnEnter(const engine::PointerEvent&) {
  if (!PossibleDrag && EmoticonData && EmoticonData->IsUsed) DeckEditor().PointingEmoticon = this;
}

void LobbyEmoticon::OnExit(const engine::PointerEvent&) {
  if (DeckEditor().PointingEmoticon == Ref<LobbyEmoticon>(this)) DeckEditor().PointingEmoticon = nullptr;
}

void LobbyEmoticon::OnDropped() { DeckEditor().ResetRelaseEmoticon(); }
