// The deck editor's second tab: the six emoticons that the player can use in battles, and the collection of all
// emoticons.
#include "account/emoticon_data_info.h"
#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "lobby/collection_packets.h"
#include "lobby/emoticon_ani.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/lobby_emoticon.h"

static void StopAnimation(const Ref<LobbyEmoticon>& emoticon) {
  if (emoticon && emoticon->emoticonAni) emoticon->emoticonAni->SetStop();
}

void LobbyDeckInfo::ClickEmoticon() {
  ResetReleaseCard();
  ResetRelaseEmoticon();
  ResetRelaseAvatar();
  SetEmoticonPage();
}

void LobbyDeckInfo::SetEmoticonPage() {
  currentPage = EmoticonTab;
  if (LobbyEmoticonDic.empty()) CreateLobbyEmoticon();
  ReleaseEmoticon();
  SetLobbyEmoticonPosition();
  ShowTab(EmoticonTab);
}

void LobbyDeckInfo::CreateLobbyEmoticon() {
  const auto create_emoticon = [this](SceneObject& parent) {
    const Ref<LobbyEmoticon> emoticon = PrefabConstData::Make("LobbyEmoticon", parent)->Get<LobbyEmoticon>();
    emoticon->button->Clicked.Add({this, [this, emoticon] { OnClickEmoticon(emoticon); }});
    return emoticon;
  };
  for (const auto& [id, data] : User().EmoticonDataDic) {
    const Ref<LobbyEmoticon> emoticon = create_emoticon(*HaveEmoticonList);
    emoticon->SetEmoticon(data);
    LobbyEmoticonDic[id] = emoticon;
  }
  for (size_t i = 0; i < std::min(EmoticonTransforms.size(), User().UsedEmoticonList.size()); ++i) {
    const Ref<LobbyEmoticon> emoticon = create_emoticon(*EmoticonTransforms[i]);
    emoticon->IsUsedList = true;
    emoticon->SetEmoticon(User().UsedEmoticonList[i]);
    UsedEmoticonList.push_back(emoticon);
  }
  CoroutineEx::StartNextUpdateCallback(*this, {this, [this] { UpdateLobbyEmoticon(); }});
}

void LobbyDeckInfo::SetLobbyEmoticonPosition() {
  int owned_count = 0;
  for (const auto& entry : LobbyEmoticonDic) {
    const Ref<LobbyEmoticon>& emoticon = entry.second;
    const bool is_owned = emoticon->EmoticonData->IsHaved;
    owned_count += is_owned;
    emoticon->EmoticonData->IsUsed = false;  // the loop below sets it again for emoticons in use
    if (emoticon->emoticonAni) emoticon->emoticonAni->SetRegistryWait(/*shown_as_used=*/false);
    MoveToList(*emoticon, is_owned ? HaveEmoticonList : NoneEmoticonList);
  }
  NoneEmoticonTitle->SetActive(!NoneEmoticonList->children().empty());
  HaveEmoticonCount->text = CountText(owned_count, User().EmoticonDataDic.size());
  for (size_t i = 0; i < std::min(UsedEmoticonList.size(), User().UsedEmoticonList.size()); ++i) {
    const Shared<EmoticonDataInfo>& used = User().UsedEmoticonList[i];
    used->IsUsed = true;
    UsedEmoticonList[i]->SetEmoticon(used);
    const auto entry_in_use = LobbyEmoticonDic.find(used->EmoticonID);
    if (entry_in_use != LobbyEmoticonDic.end()) entry_in_use->second->DrwaEmoticon();
  }
}

void LobbyDeckInfo::RefreshEmoticon() {
  for (const auto& entry : LobbyEmoticonDic) entry.second->RefreshEmoticon();
  for (const Ref<LobbyEmoticon>& emoticon : UsedEmoticonList) emoticon->RefreshEmoticon();
}

void LobbyDeckInfo::UpdateLobbyEmoticon() {
  if (currentPage != EmoticonTab) return;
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
  EmoticonDataInfo& data = *CurSelectEmoticon->EmoticonData;
  PlaySelectSound();
  ClearNewFlag(data.IsNew);
  CurSelectEmoticon->RefreshNewMark();
  const bool in_collection = !CurSelectEmoticon->IsUsedList;
  if (in_collection && data.IsHaved && data.IsUsed) return;
  if (CurSelectEmoticon->emoticonAni) CurSelectEmoticon->emoticonAni->SetPlay();
  if (!in_collection) return;
  if (data.IsHaved) OpenMenu(anchor, {UseEmoticonBtn});
  SetScrollViewCardSelectContens();
}

void LobbyDeckInfo::OnClickUseEmoticon(Ref<LobbyEmoticon> emoticon) {
  if (emoticon) CurSelectEmoticon = emoticon;
  if (!CurSelectEmoticon) return;
  SwapEmoticonArea->SetActive(true);
  StartPlacing(*CurSelectEmoticon);
  for (const auto& entry : LobbyEmoticonDic) StopAnimation(entry.second);
  for (const Ref<LobbyEmoticon>& used : UsedEmoticonList) StopAnimation(used);
}

// Asks the server to use the emoticon `chosen` in place of `replaced`. Does nothing if `replaced` isn't in use.
void LobbyDeckInfo::RequestEmoticonExchange(int chosen, int replaced) const {
  const auto is_replaced = [&](const Ref<LobbyEmoticon>& used) { return used->EmoticonData->EmoticonID == replaced; };
  if (std::ranges::any_of(UsedEmoticonList, is_replaced)) NetworkVeltrane::SendEmoticonSetUse(chosen, replaced);
}

// Ends the selection. If the player has also chosen the emoticon to be replaced (PointingEmoticon), asks the server for
// the exchange.
void LobbyDeckInfo::ReleaseEmoticon() {
  StopAnimation(CurSelectEmoticon);
  StopAnimation(PointingEmoticon);
  const bool is_placing = CurSelectEmoticon && CurSelectEmoticon->PossibleDrag;
  if (is_placing && PointingEmoticon && PointingEmoticon != CurSelectEmoticon)
    RequestEmoticonExchange(CurSelectEmoticon->EmoticonData->EmoticonID, PointingEmoticon->EmoticonData->EmoticonID);
  SwapEmoticonArea->SetActive(false);
  StopPlacing(CurSelectEmoticon);
  CurSelectEmoticon = PointingEmoticon = nullptr;
  UpdateLobbyEmoticon();
}

void LobbyDeckInfo::ResetRelaseEmoticon() {
  ReleaseEmoticon();
  SetLobbyEmoticonPosition();
}
