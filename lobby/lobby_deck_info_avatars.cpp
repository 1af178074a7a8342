// The deck editor's third tab: avatars.
#include "account/avatar_data_info.h"
#include "account/user_info_manager.h"
#include "core/coroutine_ex.h"
#include "core/prefab_const_data.h"
#include "core/resource_manager.h"
#include "lobby/avatar_slot.h"
#include "lobby/collection_packets.h"
#include "lobby/lobby_deck_info.h"
#include "lobby/panel_holder.h"
#include "tables/avatar_tables.h"
#include "ui/ui_manager.h"

void LobbyDeckInfo::ClickNollo() {
  ResetReleaseCard();
  ResetRelaseEmoticon();
  currentPage = AvatarTab;
  if (LobbyAvatarDic.empty()) CreateLobbyAvatar();
  ResetRelaseAvatar();
  ShowTab(AvatarTab);
}

void LobbyDeckInfo::CreateLobbyAvatar() {
  for (const auto& [id, avatar] : User().AvatarInfoDic) {
    const Ref<AvatarSlot> slot = PrefabConstData::Make("AvatarCardSlot", *HaveAvatarList)->Get<AvatarSlot>();
    slot->button->Clicked.Add({this, [this, slot] { OnClickAvatar(slot); }});
    slot->SetCard(avatar);
    LobbyAvatarDic[id] = slot;
    if (avatar->IsUsed) CurAvatar = slot;
  }
  if (CurAvatar) AvatarChange(CurAvatar->info->AvatarID);
  CoroutineEx::StartNextUpdateCallback(*this, {this, [this] { UpdateLobbyAvatar(); }});
}

void LobbyDeckInfo::AvatarChange(int id) {
  const auto found = LobbyAvatarDic.find(id);
  if (!CurAvatar || found == LobbyAvatarDic.end()) return;
  const Ref<AvatarSlot> old_avatar = std::exchange(CurAvatar, found->second);
  User().UseAvatar(id);
  old_avatar->Refresh();
  CurAvatar->Refresh();

  if (AvatarInstPrefab) AvatarInstPrefab->Destroy();
  if (const auto frame = TBL::AVATARCARDRATINGFRAMEDATA_TABLE::FindById(CurAvatar->info->RatingID))
    AvatarBG->sprite = frame->AVTImageBG;
  if (const auto avatar = TBL::AVATARINFODATA_TABLE::FindById(id))
    AvatarInstPrefab = ResourceManager::Instance().InstantiateAtCenter(avatar->AVTpagePrefab, *AvatarPrefabPos);

  if (const Ref<PanelHolder> lobby = UI().LobbyUIPanelHolder) lobby->SetLobbyAvatar(id);
}

void LobbyDeckInfo::SetLobbyAvatarPosition() {
  int owned_count = 0;
  for (const auto& entry : LobbyAvatarDic) {
    const Ref<AvatarSlot>& slot = entry.second;
    const bool is_owned = slot->info->IsHaved;
    owned_count += is_owned;
    if (!is_owned) slot->info->IsUsed = false;
    slot->object().SetParent(is_owned ? *HaveAvatarList : *NoneAvatarList);
    slot->object().scale = Vector3{1, 1, 1};
  }
  NoneAvatarTitle->SetActive(!NoneAvatarList->children().empty());
  HaveAvatarCount->text = CountText(owned_count, User().AvatarInfoDic.size());
}

void LobbyDeckInfo::RefreshAvatar() {
  for (const auto& entry : LobbyAvatarDic) entry.second->Refresh();
}

void LobbyDeckInfo::UpdateLobbyAvatar() {
  if (currentPage != AvatarTab) return;
  SetLobbyAvatarPosition();
  RefreshAvatar();
}

void LobbyDeckInfo::OnClickAvatar(Ref<AvatarSlot> avatar) {
  CurSelectAvatar = avatar;
  SelectAvatar(avatar->SelectObjPos);
}

void LobbyDeckInfo::SelectAvatar(Ref<SceneObject> anchor) {
  CloseMenuButton();
  AvatarDataInfo& avatar = *CurSelectAvatar->info;
  PlaySelectSound();
  ClearNewFlag(avatar.IsNew);
  CurSelectAvatar->RefreshNewMark();
  OpenMenu(anchor, {InfoAvatarBtn});
  UseAvatarBtn->SetObjectActive(avatar.IsHaved && !avatar.IsUsed);
  SetScrollViewCardSelectContens();
}

void LobbyDeckInfo::OnClickAvatarinfo() {
  if (CurSelectAvatar) UI().SetAvatarInfoUI(CurSelectAvatar->info);
  ReleaseCard();  // hides the menu of the selected avatar
}

// Only sends a request. The avatar changes when the server has answered.
void LobbyDeckInfo::OnClickAvatarUse() {
  if (CurSelectAvatar && CurSelectAvatar != CurAvatar)
    NetworkVeltrane::SendChangeAvatar(CurSelectAvatar->info->AvatarID);
  ReleaseAvatar();
}

void LobbyDeckInfo::ReleaseAvatar() {
  StopPlacing(nullptr);
  CurSelectAvatar = nullptr;
  UpdateLobbyAvatar();
}

void LobbyDeckInfo::ResetRelaseAvatar() {
  ReleaseAvatar();
  SetLobbyAvatarPosition();
}
