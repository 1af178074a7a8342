#pragma once
#include "core/prefab_const_data.h"
#include "tables/text_tables.h"
#include "ui/popup_manager.h"
#include "ui/ui_popup_base.h"

// A window by the name of its template. Until the content has it, the player hears that it is not ready.
template <class Window>
Ref<Window> ShowWindow(const std::string& name) {
  if (PrefabConstData::IsExistPrefabInfo(name))
    return UIPopupBase::ShowPopup<Window>(PrefabConstData::Find(name), POPUP_TYPE::Normal);
  engine::Log("there is no " + name + " yet");
  PopupManager::Instance().ShowTicker(TBL::Text("Lobby_PageSoon", "아직 준비 중이에요."));
  return nullptr;
}
