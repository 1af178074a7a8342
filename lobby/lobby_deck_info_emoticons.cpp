// The deck editor's second page: the six emoticons that the player shows in battle, and all others.
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "lobby/collection_packets.h"
#include "lobby/emoticon_ani.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_emoticon.h"

static void Stop(const Ref<LobbyEmoticon>& emoticon) {
  if (emoticon && emoticon->emoticonAni) emoticon->emoticonAni->SetStop();
}

void LobbyDeckInfo::ClickEmoticon() {
  ResetReleaseCard();
  ResetRelaseEmoticon();
  ResetRelaseAvatar();
  SetEmoticonPage();
}

void LobbyDeckInfo::SetEmoticonPage() {
  currentPage = 1;
  if (LobbyEmoticonDic.empty()) CreateLobbyEmoticon();
  ReleaseEmoticon();
  SetLobbyEmoticonPosition();
  ShowPage(1);
}

void LobbyDeckInfo::CreateLobbyEmoticon() {
  const auto make = [this](SceneObject& parent) {
    const Ref<LobbyEmoticon> emoticon = PrefabConstData::Make("LobbyEmoticon", parent)->Get<LobbyEmoticon>();
    emoticon->button->Pressed.Add({this, [this, emoticon] { OnClickEmoticon(emoticon); }});
    return emoticon;
  };
  for (const auto& [id, own] : User().EmoticonDataDic) {
    const Ref<LobbyEmoticon> emoticon = make(*HaveEmoticonList);
    emoticon->SetEmoticon(own);
    LobbyEmoticonDic[id] = emoticon;
  }
  for (size_t i = 0; i < std::min(EmoticonTransforms.size(), User().UsedEmoticonList.size()); ++i) {
    const Ref<LobbyEmoticon> emoticon = make(*EmoticonTransforms[i]);
    emoticon->IsUsedList = true;
    emoticon->SetEmoticon(User().UsedEmoticonList[i]);
    UsedEmoticonList.push_back(emoticon);
  }
  CoroutineEx::StartNextUpdateCallback(*this, {this, [this] { UpdateLobbyEmoticon(); }});
}

void LobbyDeckInfo::SetLobbyEmoticonPosition() {
  int owned = 0;
  for (const auto& entry : LobbyEmoticonDic) {
    const Ref<LobbyEmoticon>& emoticon = entry.second;
    const bool have = emoticon->EmoticonData->IsHaved;
    owned += have;
    emoticon->EmoticonData->IsUsed = false;
    if (emoticon->emoticonAni) emoticon->emoticonAni->SetRegistryWait(false);
    Place(*emoticon, have ? HaveEmoticonList : NoneEmoticonList);
  }
  HaveEmoticonCount->text = CountText(owned, User().EmoticonDataDic.size());
  for (size_t i = 0; i < std::min(UsedEmoticonList.size(), User().UsedEmoticonList.size()); ++i) {
    const Shared<EmoticonDataInfo>& used = User().UsedEmoticonList[i];
    used->IsUsed = true;
    UsedEmoticonList[i]->SetEmoticon(used);
    const auto found = LobbyEmoticonDic.find(used->EmoticonID);
    if (found != LobbyEmoticonDic.end()) found->second->DrwaEmoticon();
  }
}

void LobbyDeckInfo::RefreshEmoticon() {
  for (const auto& entry : LobbyEmoticonDic) entry.second->RefreshEmoticon();
  for (const Ref<LobbyEmoticon>& emoticon : UsedEmoticonList) emoticon->RefreshEmoticon();
}

void LobbyDeckInfo::UpdateLobbyEmoticon() {
  if (currentPage != 1) return;
  SetLobbyEmoticonPosition();
  RefreshEmoticon();
}

void LobbyDeckInfo::OnClickEmoticon(Ref<LobbyEmoticon> emoticon) {
  if (emoticon->IsDragging) {
    ReleaseEmoticon();
  } else if (SwapEmoticonArea->active()) {
    PointingEmoticon = emoticon;
    ResetRelaseEmoticon();
  } else {
    CurSelectEmoticon = emoticon;
    SelectEmotiocn(emoticon->SelectObjPos);
  }
}

void LobbyDeckInfo::SelectEmotiocn(Ref<SceneObject> anchor) {
  CloseMenuButton();
  SelectObj->SetActive(false);
  EmoticonDataInfo& own = *CurSelectEmoticon->EmoticonData;
  Look(own.IsNew);
  CurSelectEmoticon->RefreshNewMark();
  const bool in_collection = !CurSelectEmoticon->IsUsedList;
  if (in_collection && own.IsHaved && own.IsUsed) return;
  if (CurSelectEmoticon->emoticonAni) CurSelectEmoticon->emoticonAni->SetPlay();
  if (!in_collection) return;
  if (own.IsHaved) OpenMenu(anchor, {UseEmoticonBtn});
  SetScrollViewCardSelectContens();
}

void LobbyDeckInfo::OnClickUseEmoticon(Ref<LobbyEmoticon> emoticon) {
  if (emoticon) CurSelectEmoticon = emoticon;
  if (!CurSelectEmoticon) return;
  SwapEmoticonArea->SetActive(true);
  Hold(*CurSelectEmoticon);
  for (const auto& entry : LobbyEmoticonDic) Stop(entry.second);
  for (const Ref<LobbyEmoticon>& used : UsedEmoticonList) Stop(used);
}

void LobbyDeckInfo::ReleaseEmoticon() {
  Stop(CurSelectEmoticon);
  Stop(PointingEmoticon);
  if (CurSelectEmoticon && CurSelectEmoticon->PossibleDrag && PointingEmoticon &&
      CurSelectEmoticon != PointingEmoticon) {
    const int chosen = CurSelectEmoticon->EmoticonData->EmoticonID;
    const int replaced = PointingEmoticon->EmoticonData->EmoticonID;
    if (std::ranges::any_of(
            UsedEmoticonList, [&](const auto& used) { return used->EmoticonData->EmoticonID == replaced; }))
      NetworkVeltrane::SendEmoticonSetUse(chosen, replaced);
  }
  SwapEmoticonArea->SetActive(false);
  LetGo(CurSelectEmoticon);
  CurSelectEmoticon = PointingEmoticon = nullptr;
  UpdateLobbyEmoticon();
}

void LobbyDeckInfo::ResetRelaseEmoticon() {
  ReleaseEmoticon();
  SetLobbyEmoticonPosition();
}
